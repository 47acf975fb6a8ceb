/**
 * For tests that end live channels or connections: the client's goodbye leaves a timer of ten seconds behind. Whatever
 * `work` starts, the run doesn't wait for it.
 */
export async function hangingUp<T>(work: () => Promise<T>): Promise<T> {
  const { setTimeout } = globalThis
  const unheld = (...given: Parameters<typeof setTimeout>) =>
    (setTimeout(...given) as unknown as NodeJS.Timeout).unref()
  globalThis.setTimeout = unheld as unknown as typeof setTimeout
  try {
    return await work()
  } finally {
    globalThis.setTimeout = setTimeout
  }
}
