import { type Answer, ask, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { type Failure, isMissing } from '@/core/data/missing'
import { keptSession } from '@/core/session/kept-session'
import { forgetDayCopies } from './day-copies'

/** The sentence of every health write that failed. */
export const TOOL_FAILED = 'Not saved. Check your connection and try again.'

/** Whether only the answer to a tap got lost: what it was to begin has begun, or what it was to end has ended. */
export const hasArrived = (
  { error, errorAt }: { error: string | null; errorAt: string | null },
  [begin, end]: [begin: string, end: string],
  isOpen: boolean,
): boolean => error === TOOL_FAILED && errorAt === (isOpen ? begin : end)

/** Leaves one line in the log of an answer that failed, and passes it on. */
export function logged<T>(action: string, answer: Answer<T>): Answer<T> {
  if (answer.state === 'failed' && answer.why !== 'taken') console.info(`[tools] ${action} failed`, answer.message)
  return answer
}

/** Runs a write, or a read that a write needs. */
export const write = async <T>(action: string, work: () => Response<T>): Promise<Answer<T>> =>
  logged(action, await ask(work()))

/** Reads say whether the server has the tool at all. */
export type Loaded = { available: boolean; failed: boolean }
export type Sentence = string | null

export async function load<T>(
  ask: () => PromiseLike<{ data: T; error: Failure }>,
): Promise<Loaded & { data: T | null }> {
  try {
    const { data, error } = await ask()
    if (isMissing(error)) return { data: null, available: false, failed: false }
    return { data: error ? null : data, available: true, failed: !!error }
  } catch {
    return { data: null, available: true, failed: true }
  }
}

/** Null when it is done, else the sentence to show. */
export async function save(action: string, work: () => Response<unknown>, taken?: string): Promise<Sentence> {
  const written = await write(action, work)
  if (written.state === 'ready') return null
  return failureWords(written, taken ? { taken } : {})
}

/** For changes that ask their rows back: no row means that somebody was faster. */
export async function change(action: string, work: () => Response<unknown[]>, gone: string): Promise<Sentence> {
  const written = await write(action, work)
  if (written.state !== 'ready') return failureWords(written)
  return written.value.length > 0 ? null : gone
}

/** Deletes a row, also from the day that the phone shows offline. */
export async function removeOfDay(table: 'sleep_logs' | 'fasts', id: string): Promise<Sentence> {
  const remove = () => backend.from(table).delete().eq('id', id).select('user_id, local_date')
  const gone = await surely(`${table} ${id}`, () => write('remove', remove))
  if (gone.state !== 'ready') return failureWords(gone)
  for (const { user_id, local_date } of gone.value) await forgetDayCopies(user_id, local_date ?? undefined)
  // Gone already, as after an answer that got lost: nobody says from which day.
  if (gone.value.length === 0) await forgetDayCopies((await keptSession())?.user.id ?? '')
  return null
}
