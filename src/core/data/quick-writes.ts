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
