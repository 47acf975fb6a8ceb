const QUIET_MS = 1000
const LOOK_EVERY_MS = 250

let waiting = 0
let lastAnswer = 0

/** Counts a request, or all that a load asks for, as something that the app waits for. */
export async function awaited<T>(request: Promise<T>): Promise<T> {
  waiting += 1
  try {
    return await request
  } finally {
    waiting -= 1
    lastAnswer = Date.now()
  }
}

/** Whether the app waits for an answer, or got one so many milliseconds ago. */
export const isAwaiting = (ago: number) => waiting > 0 || Date.now() - lastAnswer < ago

/**
 * Begins something once the app has waited for no answer for a second, unless the effect that asked is cleaned up before.
 * It is for what nobody sees yet: a phone has only a few requests under way at a time, and the screen's own come first.
 */
export function whenAtRest(begin: () => void): () => void {
  const asked = Date.now()
  const look = () => {
    if (waiting > 0 || Date.now() - Math.max(asked, lastAnswer) < QUIET_MS) return
    clearInterval(timer)
    begin()
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
