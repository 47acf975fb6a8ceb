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

/** Waits for the next moment of rest. */
const resting = new Set<() => void>()
let clock: ReturnType<typeof setInterval> | undefined
let lastLook = 0
let busy = 0

/**
 * Begins something once the app has waited for no answer for a second, unless the effect that asked is cleaned up before.
 * It is for what nobody sees yet: a phone has only a few requests under way at a time, and the screen's own come first.
 * A slow phone may still be drawing that screen, and has asked for nothing yet: then it looks late.
 * All that waits begins together, or each would wait for the answers of the one before.
 */
export function whenAtRest(begin: () => void): () => void {
  const own = () => begin()
  resting.add(own)
  busy = Date.now()
  if (clock === undefined) {
    lastLook = busy
    clock = setInterval(look, LOOK_EVERY_MS)
  }
  return () => {
    resting.delete(own)
    endIfAlone()
  }
}

function look() {
  const now = Date.now()
  if (now - lastLook > 1.4 * LOOK_EVERY_MS) busy = now
  lastLook = now
  if (waiting > 0 || now - Math.max(busy, lastAnswer) < QUIET_MS) return
  const begins = [...resting]
  resting.clear()
  endIfAlone()
  for (const begin of begins) begin()
}

function endIfAlone() {
  if (resting.size > 0) return
  clearInterval(clock)
  clock = undefined
}
