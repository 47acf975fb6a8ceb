import { useEffect, useRef, useState } from 'react'
import { type Answer, failed as failure } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { warn } from '@/ui/haptics'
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

/**
 * Ticks habits, wherever they are shown: one write a day of a habit at a time, and until it is answered `waiting` holds what a
 * screen may show ahead. `refused` tells which habit's write failed, for a word beside that habit. `DidIt` takes the answer
 * of `set`, and lets it be felt.
 */
export function useTicks(uid: string, { written, failed, ready = true }: Options) {
  const [waiting, setWaiting] = useState<Waiting>({})
  const [refused, setRefused] = useState<{ habitId: string; text: string } | null>(null)
  const running = useRef(new Set<string>())
  const early = useRef<(() => void)[]>([])

  useEffect(() => {
    if (ready) for (const begin of early.current.splice(0)) begin()
  }, [ready])

  const write = (habitId: string, day: string, status: DayStatus): Promise<Answer<unknown>> => {
    if (status === null) return untick(uid, habitId, day)
    return (status === 'done' ? tickToday : skipToday)(uid, habitId, day)
  }

  /** Answers whether it was written. `save` is for a write with more to it than the day's status. */
  async function set(habitId: string, day: string, status: DayStatus, save?: () => Promise<Answer<unknown>>) {
    // After midnight a habit can be ticked again while yesterday's tick is still on its way.
    const key = `${habitId} ${day}`
    if (running.current.has(key)) return false
    running.current.add(key)
    setRefused(null)
    setWaiting((now) => ({ ...now, [habitId]: { day, status } }))
    if (!ready) await new Promise<void>((begin) => early.current.push(begin))
    const answer = await (save ? save() : write(habitId, day, status)).catch(() => failure('refused'))
    const saved = answer.state === 'ready'
    if (saved) written(habitId, day, status)
    else setRefused({ habitId, text: failureWords(answer, { ...UNTICK_WORDS, otherwise: failed }) })
    setWaiting((now) => Object.fromEntries(Object.entries(now).filter(([id, to]) => id !== habitId || to.day !== day)))
    running.current.delete(key)
    if (!saved) warn()
    return saved
  }

  return { waiting, refused, set }
}
