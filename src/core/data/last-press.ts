import type { Answer } from './answer'
import { inTurnOf } from './one-at-a-time'

/** By then a line that broke for a moment is back. */
const PAUSE_MS = 500
/** After a longer silence nobody is left waiting for another one. */
const LONG_MS = 8000

/** Sends once more what got no answer: one that arrived, and only its answer got lost, isn't said to have failed then. */
export async function sentAgain<T>(write: () => Promise<Answer<T>>): Promise<Answer<T>> {
  const began = Date.now()
  const answer = await write()
  if (answer.state !== 'failed' || answer.why !== 'offline' || Date.now() - began > LONG_MS) return answer
  await new Promise((done) => setTimeout(done, PAUSE_MS))
  return write()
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

/**
 * For what is ticked and unticked: presses while a row is being written aren't lost, the last one counts.
 *
 *   const stored = await press(task.id, task.done, !task.done, async (done) => (await tickTask(task.id, done)).state === 'ready')
 *
 * Answers what is stored in the end; undefined where a write was under way, which takes this press along.
 */
export function makeLastPress<T>() {
  const wanted = new Map<string, T>()
  return async (id: string, from: T, to: T, write: (to: T) => Promise<boolean>): Promise<T | undefined> => {
    const isRunning = wanted.has(id)
    wanted.set(id, to)
    if (isRunning) return undefined
    let stored = from
    let isUnsure = false
    for (let next = to; isUnsure || next !== stored; next = wanted.get(id) as T) {
      isUnsure = !(await write(next).catch(() => false))
      if (!isUnsure) stored = next
      // It may have arrived all the same: a press that came since has to be written in any case.
      else if (wanted.get(id) === next) break
    }
    wanted.delete(id)
    return stored
  }
}
