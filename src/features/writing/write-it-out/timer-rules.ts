const MINUTE = 60_000
const WRITE_OUT_MINUTES = 15
/** Who comes back later than this begins anew. */
const FRESH_MS = 120 * MINUTE

/** When the words that the phone kept were begun, if the time still runs. */
export const stillRunning = (startedAt: unknown, now: number): number | null =>
  typeof startedAt === 'number' && now - startedAt < FRESH_MS ? startedAt : null

/** How the time stands, in words and in per cent. It only tells: nothing ends with it. */
export function timeLeft(startedAt: number | null, now: number): { line: string; pct: number } {
  if (startedAt === null) return { line: 'Fifteen minutes. It starts with your first word.', pct: 0 }
  // The clock ticks seldom: the first word may be newer than it.
  const elapsed = Math.max(0, now - startedAt)
  const left = Math.max(0, WRITE_OUT_MINUTES - Math.floor(elapsed / MINUTE))
  const pct = Math.round(Math.min(1, elapsed / (WRITE_OUT_MINUTES * MINUTE)) * 100)
  if (left === 0) return { line: 'That is fifteen minutes. Stop here, or keep going.', pct }
  return { line: left === 1 ? 'About 1 minute left' : `About ${left} minutes left`, pct }
}
