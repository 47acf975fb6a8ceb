/** The sentence of every health write that failed. */
export const TOOL_FAILED = 'Not saved. Check your connection and try again.'

export type Answer<T> = { data: T | null; error: { code?: string; message: string } | null }
export type Written<T> =
  | { state: 'done'; data: T | null }
  /** The server holds such a row already. */
  | { state: 'taken' }
  | { state: 'failed' }

export function logFailure(action: string, error: unknown) {
  const message = (error as { message?: string } | null)?.message ?? String(error)
  console.info(`[tools] ${action} failed`, message)
}

/** Runs a write, or a read that a write needs. Never throws; a failure leaves one line in the log. */
export async function write<T>(action: string, work: () => PromiseLike<Answer<T>>): Promise<Written<T>> {
  try {
    const { data, error } = await work()
    if (!error) return { state: 'done', data }
    if (error.code === '23505') return { state: 'taken' }
    logFailure(action, error)
  } catch (error) {
    logFailure(action, error)
  }
  return { state: 'failed' }
}
