/** A source that stays silent for so long counts as failed. */
const PATIENCE_MS = 8000

/** The answer, unless it doesn't come in time. That counts as being offline. */
export async function inTime<T>(answer: PromiseLike<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('The answer timed out')), PATIENCE_MS)
  })
  try {
    return await Promise.race([answer, late])
  } finally {
    clearTimeout(timer)
  }
}
