import { SAME_TRY_MS } from './tries'

/** Every quick log that failed answers with this. */
export const QUICK_FAILED = 'Could not save this. Check your connection and try again.'
export const UNDO_FAILED = 'Could not undo it. Check your connection and try again.'

type Answer<T> = { data: T | null; error: { message: string } | null }

export function logQuick(what: string, error: unknown) {
  console.info(`[quick] ${what} failed`, (error as { message?: string } | null)?.message ?? String(error))
}

/** The answer's data, or null after a line in the log. Never throws. */
export async function attempt<T>(what: string, work: () => PromiseLike<Answer<T>>): Promise<{ data: T | null } | null> {
  try {
    const { data, error } = await work()
    if (!error) return { data }
    logQuick(what, error)
  } catch (error) {
    logQuick(what, error)
  }
  return null
}

/**
 * An undo to press. Once its answer got lost, finding nothing left is what was wanted; otherwise it means that there was
 * nothing to take back.
 */
export function takingBack(what: string, remove: () => PromiseLike<Answer<unknown[]>>): () => Promise<string | null> {
  let wasLost = false
  return async () => {
    const answer = await attempt(what, remove)
    if (answer?.data?.length || (answer && wasLost)) return null
    wasLost ||= !answer
    return UNDO_FAILED
  }
}

/**
 * Rows of saves that failed for the person, and that the server may have all the same. `clear` takes back those of the same
 * kind before the next save: what was corrected meanwhile would else stand there twice. Another kind is no correction, nor is
 * what comes after ten minutes: what was stored then stays.
 */
export function makeLeftBehind(what: string, remove: (ids: string[]) => PromiseLike<Answer<unknown>>) {
  const left = new Map<string, { kind: string; at: number }>()
  return {
    add: (id: string, kind: string) => void left.set(id, { kind, at: Date.now() }),
    /** Answers whether nothing of this kind but the row that is sent now can be there. */
    async clear(sent: string, kind: string): Promise<boolean> {
      for (const [id, { at }] of left) if (id === sent || Date.now() - at > SAME_TRY_MS) left.delete(id)
      const ids = [...left].filter(([, one]) => one.kind === kind).map(([id]) => id)
      if (ids.length > 0 && !(await attempt(what, () => remove(ids)))) return false
      for (const id of ids) left.delete(id)
      return true
    },
  }
}
