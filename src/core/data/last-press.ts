import { isSameSignIn, keptSession } from '../session/kept-session'
import type { Answer } from './answer'
import { inTurnOf } from './one-at-a-time'

/** By then a line that broke for a moment is back. */
const PAUSE_MS = 500
/** After a longer silence nobody is left waiting for another one. */
const LONG_MS = 8000

const whoIsIn = () => keptSession().catch(() => null)

/**
 * Sends once more what got no answer: one that arrived, and only its answer got lost, isn't said to have failed then. Not where
 * its person has left meanwhile: it would go out as whoever is signed in by now, and a letter to oneself would be theirs.
 */
export async function sentAgain<T>(write: () => Promise<Answer<T>>): Promise<Answer<T>> {
  const [began, sender] = [Date.now(), whoIsIn()]
  const answer = await write()
  if (answer.state !== 'failed' || answer.why !== 'offline' || Date.now() - began > LONG_MS) return answer
  await new Promise((done) => setTimeout(done, PAUSE_MS))
  return isSameSignIn(await sender, await whoIsIn()) ? write() : answer
}

/**
 * For a write that says the same when it is sent twice, as a tick does: without an answer it goes once more. Whatever else is
 * written `about` the same thing waits, or the second time would lie over that.
 *
 *   surely(`follow ${post}`, () => ask(backend.from('community_follows').upsert(row)))
 *
 * `updateOne` by a row's id, `writeOver` and `deleteOne` do it by themselves.
 */
export const surely = <T>(about: string, write: () => Promise<Answer<T>>): Promise<Answer<T>> =>
  inTurnOf(about, () => sentAgain(write))

type Wanted<T> = {
  to: T
  write: (to: T) => Promise<boolean>
  /** Where it was pressed last. */
  place: unknown
  end: Promise<T>
}

/**
 * For what is ticked and unticked: presses while a row is being written aren't lost, the last one counts.
 *
 *   const stored = await press(task.id, task.done, !task.done, async (done) => (await tickTask(task.id, done)).state === 'ready')
 *
 * Answers what is stored in the end; undefined where a write was under way, which takes this press along. Pressed in another
 * `place` meanwhile, that one writes what is left to write, and hears the end as well.
 */
export function makeLastPress<T>() {
  const running = new Map<string, Wanted<T>>()
  const follow = async (wanted: Wanted<T>, from: T): Promise<T> => {
    let stored = from
    let isUnsure = false
    for (let next = wanted.to; isUnsure || next !== stored; next = wanted.to) {
      isUnsure = !(await wanted.write(next).catch(() => false))
      if (!isUnsure) stored = next
      // It may have arrived all the same: a press that came since has to be written in any case.
      else if (wanted.to === next) break
    }
    return stored
  }
  return async (
    id: string,
    from: T,
    to: T,
    write: (to: T) => Promise<boolean>,
    place?: unknown,
  ): Promise<T | undefined> => {
    const known = running.get(id)
    if (known) {
      known.to = to
      if (known.place === place) return undefined
      Object.assign(known, { place, write })
      return known.end
    }
    const wanted: Wanted<T> = { to, write, place, end: Promise.resolve(from) }
    running.set(id, wanted)
    wanted.end = follow(wanted, from).finally(() => running.delete(id))
    return wanted.end
  }
}
