import { useState } from 'react'
import type { Answer } from '@/core/data/answer'
import type { OwnWords } from '@/core/data/failure-words'
import { makeLastPress } from '@/core/data/last-press'
import { warn } from '../haptics'
import { problemOf } from './problem-of'
import { useLeftNote } from './use-left-note'

/**
 * Rows that are ticked and unticked one right after another. Of several presses on one the last counts, also while it is being
 * written, and each keeps its own sentence until it is pressed again.
 *
 *   const rows = useLastPress<boolean>()
 *   const stored = await rows.press(task.id, task.done, !task.done, (done) => tickTask(task.id, done))
 *   <RowError text={rows.errorOf(task.id)} />
 *
 * What fails after they were left, a note says. Rows in a sheet that is always drawn give whether it is open (`shown`).
 */
export function useLastPress<T>(failed?: OwnWords, shown = true) {
  const [last] = useState(() => makeLastPress<T>())
  const [problems, setProblems] = useState<Readonly<Record<string, string | null>>>({})
  const [ahead, setAhead] = useState<ReadonlyMap<string, T>>(new Map())
  const noteIfLeft = useLeftNote(shown)
  const say = (id: string, text: string | null) => {
    if (text !== null) {
      warn()
      noteIfLeft(text)
    }
    setProblems((all) => ((all[id] ?? null) === text ? all : { ...all, [id]: text }))
  }

  /** Answers what is stored in the end; undefined where a write was under way, which takes this press along. */
  const press = async (
    id: string,
    from: T,
    to: T,
    write: (to: T) => Promise<Answer<unknown> | boolean | string>,
  ): Promise<T | undefined> => {
    say(id, null)
    setAhead((now) => new Map(now).set(id, to))
    let problem: string | null = null
    const stored = await last(id, from, to, async (next) => {
      problem = problemOf(await write(next).catch(() => false), failed)
      return problem === null
    })
    if (problem !== null) say(id, problem)
    if (stored !== undefined) setAhead((now) => new Map([...now].filter(([other]) => other !== id)))
    return stored
  }

  return {
    press,
    /** What a row shows: its last press until that is written, whatever a list says that was read in between. */
    shown: (id: string, stored: T): T => (ahead.has(id) ? (ahead.get(id) as T) : stored),
    errorOf: (id: string) => problems[id] ?? null,
    /** Why another write about a row failed; null takes the sentence away. */
    say,
  }
}
