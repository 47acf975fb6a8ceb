/** An answer names its moment by the second. */
const STEP_MS = 1000

/** By how much the server's clock is at least ahead of the app's running time, which nobody sets. */
let ahead = Number.NEGATIVE_INFINITY

/** Each answer says what time it was there when it set out. */
export function readClock({ headers }: Response) {
  const at = Date.parse(headers.get('date') ?? '')
  if (at) ahead = Math.max(ahead, at - performance.now())
}

/**
 * What time it is on the server, never later than that: what was said there by now. The phone's own clock counts where both
 * agree, or where nothing was heard yet.
 */
export function serverNow(): string {
  const least = performance.now() + ahead
  const now = Date.now()
  const isRight = ahead === Number.NEGATIVE_INFINITY || (now >= least && now <= least + STEP_MS)
  return new Date(isRight ? now : least).toISOString()
}
