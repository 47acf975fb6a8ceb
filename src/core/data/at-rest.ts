const QUIET_MS = 1000
const LOOK_EVERY_MS = 250
const STARTING_MS = 2000

let waiting = 0
/** At first ahead of time: the first screen's code may still be on its way, and it has asked for nothing yet. */
let lastAnswer = Date.now() + STARTING_MS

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
 * A slow phone may still be drawing that screen, and has asked for nothing yet: then it looks late.
 */
export function whenAtRest(begin: () => void): () => void {
  let last = Date.now()
  let busy = last
  const look = () => {
    const now = Date.now()
    if (now - last > 1.4 * LOOK_EVERY_MS) busy = now
    last = now
    if (waiting > 0 || now - Math.max(busy, lastAnswer) < QUIET_MS) return
    clearInterval(timer)
    begin()
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
