/** A source that stays silent for so long counts as failed. */
const PATIENCE_MS = 8000

type Options = {
  ms?: number
  /** Ends the request as well: one that arrives after all would write what nobody waits for any more. */
  stop?: AbortController
}

/** The answer, unless it doesn't come in time. That counts as being offline. */
export async function inTime<T>(answer: PromiseLike<T>, { ms = PATIENCE_MS, stop }: Options = {}): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => {
      fail(new Error('The answer timed out'))
      stop?.abort()
    }, ms)
  })
  try {
    return await Promise.race([answer, late])
  } finally {
    clearTimeout(timer)
  }
}
