import { useEffect, useEffectEvent } from 'react'
import { useLastPress } from '@/ui/screen-kit'
import { onTickedByLog, setHabitDone } from './circle-today'

/**
 * Ticks circles' habits for oneself, or takes that back. It shows at once. `stored` hears how a habit of the day stands in the
 * end, also where it was ticked elsewhere: what was read before that doesn't know.
 */
export function useHabitTick(uid: string, date: string, stored?: (habitId: string, done: boolean) => unknown) {
  const { press, shown, errorOf } = useLastPress<boolean>('circle habits', {
    stored: (key, done) => {
      const [habitId = '', day] = key.split(' ')
      if (day === date) stored?.(habitId, done)
    },
  })
  const hear = useEffectEvent((habitId: string, day: string, done: boolean) => day === date && stored?.(habitId, done))
  useEffect(() => onTickedByLog((...tick) => hear(...tick)), [])
  // After midnight a habit can be ticked again while yesterday's tick is still on its way.
  const keyOf = (habitId: string) => `${habitId} ${date}`

  /** Answers whether this is how it stands in the end. */
  const tick = async (habitId: string, done: boolean, show?: (done: boolean) => void): Promise<boolean> => {
    show?.(done)
    const stored = await press(keyOf(habitId), !done, done, async (next) => {
      const saved = await setHabitDone(habitId, uid, date, next)
      return saved.ok || saved.message
    })
    // Once more, for a list that was read before the write.
    if (stored !== undefined) show?.(stored)
    return stored === done
  }
  return {
    tick,
    /** Whether it shows as done. What is `stored` may be of an earlier visit, and older than the last press. */
    isDone: (habitId: string, stored: boolean, readBefore: string | null) => shown(keyOf(habitId), stored, readBefore),
    errorOf: (habitId: string) => errorOf(keyOf(habitId)),
  }
}
