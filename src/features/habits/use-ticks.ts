import { useEffect, useRef, useState } from 'react'
import type { Answer } from '@/core/data/answer'
import { useLastPress } from '@/ui/screen/use-last-press'
import { UNTICK_WORDS, untick } from './rule-ticks'
import { type DayStatus, skipToday, tickToday } from './ticks-store'

/** What was pressed and isn't answered yet, by habit. */
export type Waiting = Readonly<Record<string, { day: string; status: DayStatus }>>

type Options = {
  /** Puts what was written into what the screen has loaded. */
  written: (habitId: string, day: string, status: DayStatus) => void
  /** What to say of a write that failed without words of its own. */
  failed: string
  /** False while the phone's own copy is on the screen: what is pressed then waits for the server's rows. */
  ready?: boolean
}

type Press = { status: DayStatus; save: () => Promise<Answer<unknown>> }

const keyOf = (habitId: string, day: string) => `${habitId} ${day}`

/**
 * Ticks habits, wherever they are shown. Of several presses on a day of a habit the last one counts, and until it is answered
 * `waiting` holds what a screen may show ahead. `errorOf` tells why a habit's own last press wasn't saved. `DidIt` takes the
 * answer of `set`, and lets it be felt.
 */
export function useTicks(uid: string, { written, failed, ready = true }: Options) {
  const [waiting, setWaiting] = useState<Waiting>({})
  const { press, errorOf } = useLastPress<Press | null>('habit ticks', {
    failed: { ...UNTICK_WORDS, otherwise: failed },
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
    setWaiting((now) => ({ ...now, [habitId]: { day, status } }))
    if (!ready) await new Promise<void>((begin) => early.current.push(begin))
    // After midnight a habit can be ticked again while yesterday's tick is still on its way.
    const key = keyOf(habitId, day)
    const pressed: Press = { status, save: save ?? (() => write(habitId, day, status)) }
    const end = press(key, null, pressed, async (next) => {
      const { status, save } = next ?? pressed
      const answer = await save()
      if (answer.state === 'ready') written(habitId, day, status)
      return answer
    })
    const underWay = running.current.get(key)
    if (underWay) return (await underWay) === pressed
    running.current.set(key, end)
    const stored = await end
    running.current.delete(key)
    setWaiting((now) => Object.fromEntries(Object.entries(now).filter(([id, to]) => id !== habitId || to.day !== day)))
    return stored === pressed
  }

  return { waiting, errorOf: (habitId: string, day: string) => errorOf(keyOf(habitId, day)), set }
}
