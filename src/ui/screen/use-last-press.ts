import { useNavigation } from 'expo-router'
import { useEffectEvent, useInsertionEffect, useState, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import type { OwnWords } from '@/core/data/failure-words'
import { makeLastPress } from '@/core/data/last-press'
import { warn } from '../haptics'
import { toast } from '../motion/toast'
import { problemOf } from './problem-of'

type Options<T> = {
  /** What to say when a write fails, by what went wrong where that matters. */
  failed?: OwnWords
  /** Whether rows in a sheet that is always drawn are open: nobody reads their sentences before. */
  shown?: boolean
  /**
   * What is stored in the end, told to each place that shows the rows: also to one that was opened since the press, and to the one
   * on which it was pressed, though that was left. What isn't a list has its id in the name, or it would hear of others.
   */
  stored?: (id: string, value: T) => void
}

type Place<T> = {
  /** Later ones were opened later. */
  turn: number
  isInView: () => boolean
  say: (id: string, text: string | null) => unknown
  tell: (id: string, value: T) => void
}
let turns = 0

/** What is pressed and isn't stored yet, apart from the screens that show it. */
function openPresses<T>() {
  let ahead: ReadonlyMap<string, T> = new Map()
  const listeners = new Set<() => void>()
  const put = (next: typeof ahead) => {
    ahead = next
    for (const listener of listeners) listener()
  }
  return {
    last: makeLastPress<T>(),
    /** Why the last write about a row failed. */
    problems: new Map<string, string | null>(),
    places: new Set<Place<T>>(),
    /** How each row was stored last, and when. */
    known: new Map<string, { value: T; at: string }>(),
    ahead: () => ahead,
    begin: (id: string, to: T) => put(new Map(ahead).set(id, to)),
    end: (id: string) => put(new Map([...ahead].filter(([other]) => other !== id))),
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

const known = new Map<string, unknown>()

/** Lists that are drawn at once, or one after another, share what is pressed under a name. So does an "Undo" that outlives its list. */
function pressesOf<T>(name: string) {
  const presses = (known.get(name) ?? openPresses<T>()) as ReturnType<typeof openPresses<T>>
  known.set(name, presses)
  return presses
}

/**
 * Rows that are ticked and unticked one right after another. Of several presses on one the last counts, also while it is being
 * written, and each keeps its own sentence until it is pressed again.
 *
 *   const rows = useLastPress<boolean>('plan tasks')
 *   const stored = await rows.press(task.id, task.done, !task.done, (done) => tickTask(task.id, done))
 *   <RowError text={rows.errorOf(task.id)} />
 *
 * The name says what the ids are and what is pressed of them. Whoever leaves and comes back, or opens another list of the same
 * rows, finds there what was pressed last, and goes on from that. What fails once its place was left, a note says, unless another
 * was opened since.
 */
export function useLastPress<T>(name: string, { failed, shown = true, stored: onStored }: Options<T> = {}) {
  const presses = pressesOf<T>(name)
  const screen = useNavigation()
  const ahead = useSyncExternalStore(presses.subscribe, presses.ahead, presses.ahead)
  const [turn] = useState(() => {
    turns += 1
    return turns
  })
  const [problems, setProblems] = useState<Readonly<Record<string, string | null>>>({})
  const tell = useEffectEvent((id: string, value: T) => onStored?.(id, value))
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    const place: Place<T> = {
      turn,
      isInView: () => shown && screen.isFocused(),
      say: (id, text) => shown && setProblems((all) => ((all[id] ?? null) === text ? all : { ...all, [id]: text })),
      tell: (id, value) => tell(id, value),
    }
    presses.places.add(place)
    return () => void presses.places.delete(place)
  }, [presses, shown, turn, screen])

  const say = (id: string, text: string | null, tell?: typeof toast.show) => {
    if (text !== null) {
      warn()
      // What lies below all along, such as Today, may not even have that row.
      if (![...presses.places].some((place) => place.turn >= turn && place.isInView())) (tell ?? toast.show)({ text })
    }
    for (const place of presses.places) place.say(id, text)
  }

  /** Answers what is stored in the end; undefined where a write was under way here, which takes this press along. */
  const press = async (
    id: string,
    from: T,
    to: T,
    write: (to: T) => Promise<Answer<unknown> | boolean | string>,
  ): Promise<T | undefined> => {
    const send = async (next: T) => {
      const problem = problemOf(await write(next).catch(() => false), failed)
      presses.problems.set(id, problem)
      return problem === null
    }
    const isFirst = !presses.ahead().has(id)
    const tellLater = toast.later()
    say(id, null)
    presses.begin(id, to)
    const stored = await presses.last(id, from, to, send, turn)
    if (stored === undefined || !isFirst) return stored
    const problem = presses.problems.get(id) ?? null
    presses.problems.delete(id)
    if (problem !== null) say(id, problem, tellLater)
    // Left meanwhile, it begins with that when it is opened again.
    if (![...presses.places].some((place) => place.turn === turn)) onStored?.(id, stored)
    for (const place of presses.places) place.tell(id, stored)
    presses.known.set(id, { value: stored, at: new Date().toISOString() })
    presses.end(id)
    return stored
  }

  return {
    press,
    /** What is pressed and isn't stored yet, by row. */
    ahead,
    /**
     * What a row shows: its last press until that is written, whatever a list says that was read in between. A page that begins
     * with what it showed on an earlier visit says when that was read (`load.readBefore`): a press since then is newer.
     */
    shown: (id: string, stored: T, readBefore: string | null = null): T => {
      if (ahead.has(id)) return ahead.get(id) as T
      const last = presses.known.get(id)
      return last && readBefore && last.at > readBefore ? last.value : stored
    },
    isWriting: (id: string) => ahead.has(id),
    errorOf: (id: string) => problems[id] ?? null,
    /** Why another write about a row failed; null takes the sentence away. */
    say,
  }
}
