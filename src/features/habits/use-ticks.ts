import { useEffect, useRef } from 'react'
import type { Answer } from '@/core/data/answer'
import { toast } from '@/ui/motion/toast'
import { useLastPress } from '@/ui/screen/use-last-press'
import { UNTICK_WORDS, untick } from './rule-ticks'
import { type DayStatus, skipToday, tickToday, wordsOn, writeDay } from './ticks-store'

type Options = {
  /** Puts what was written into what the screen has loaded. */
  written: (habitId: string, day: string, status: DayStatus) => void
  /** What to say of a write that failed without words of its own. */
  failed: string
  /** False while the phone's own copy is on the screen: what is pressed then waits for the server's rows. */
  ready?: boolean
}

type Press = { habitId: string; day: string; status: DayStatus; save: () => Promise<Answer<unknown>> }

const keyOf = (habitId: string, day: string) => `${habitId} ${day}`

/**
 * Ticks habits, wherever they are shown. Of several presses on a day of a habit the last one counts, and until it is answered
 * `waiting` holds what a screen may show ahead, also one that was opened since. `errorOf` tells why a habit's own last press
 * wasn't saved. `DidIt` takes the answer of `set`, and lets it be felt.
 */
export function useTicks(uid: string, { written, failed, ready = true }: Options) {
  const { press, errorOf, ahead, shown } = useLastPress<Press | null>('habit ticks', {
    failed: { ...UNTICK_WORDS, otherwise: failed },
    stored: (_key, last) => last && written(last.habitId, last.day, last.status),
  })
  const running = useRef(new Map<string, Promise<Press | null | undefined>>())
  const early = useRef<(() => void)[]>([])

  useEffect(() => {
    if (ready) for (const begin of early.current.splice(0)) begin()
  }, [ready])

  const write = (habitId: string, day: string, status: DayStatus): Promise<Answer<unknown>> => {
    if (status === null) return untick(uid, habitId, day)
    return (status === 'done' ? tickToday : skipToday)(uid, habitId, day)
  }

  /** Answers whether this is how it stands in the end. `save` is for a write with more to it than the day's status. */
  async function set(habitId: string, day: string, status: DayStatus, save?: Press['save']) {
    if (!ready) await new Promise<void>((begin) => early.current.push(begin))
    // After midnight a habit can be ticked again while yesterday's tick is still on its way.
    const key = keyOf(habitId, day)
    const pressed: Press = { habitId, day, status, save: save ?? (() => write(habitId, day, status)) }
    const end = press(key, null, pressed, (next) => (next ?? pressed).save())
    const underWay = running.current.get(key)
    if (underWay) return (await underWay) === pressed
    running.current.set(key, end)
    const stored = await end
    running.current.delete(key)
    return stored === pressed
  }

  /** Ticks a day. A tap beside one that was skipped is enough, and why it was skipped stands nowhere else. */
  async function tick(habitId: string, day: string, wasSkipped: boolean, save?: Press['save']) {
    if (!wasSkipped) return set(habitId, day, 'done', save)
    let note: string | null = null
    const tell = toast.later()
    const saved = await set(habitId, day, 'done', async () => {
      note = note ?? (await wordsOn(habitId, day))
      return save ? save() : tickToday(uid, habitId, day)
    })
    const skip = () => writeDay({ habit_id: habitId, user_id: uid, date: day, status: 'skipped', note })
    const undo = async () => {
      if (!(await set(habitId, day, 'skipped', skip))) throw new Error('It was not taken back')
    }
    if (saved && note) tell({ text: 'Ticked. What you wrote about skipping it is gone.', undo })
    return saved
  }

  const waiting = [...ahead.values()].filter((last) => last !== null)
  /** What lies over a screen's habits: also what was pressed elsewhere since they were read, on an earlier visit. */
  const pressed = (habits: readonly { id: string }[], day: string, readBefore: string | null) => [
    ...habits.flatMap(({ id }) => shown(keyOf(id, day), null, readBefore) ?? []),
    ...waiting,
  ]
  return { waiting, pressed, errorOf: (habitId: string, day: string) => errorOf(keyOf(habitId, day)), set, tick }
}
