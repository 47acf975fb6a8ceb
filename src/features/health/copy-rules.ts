/** A day's number as one phone has it, and when it was measured, in milliseconds. */
export type Counted = { value: number; at: number }

/** Steps and sleep, as screens and as tables call them: what adds up, so that a phone which says 0 of it says nothing. */
export const isCounted = (metric: string): boolean => ['steps', 'sleep', 'sleep_hrs'].includes(metric)

/**
 * Which of two phones' numbers of a day counts. One that lay at home has counted few steps and no whole night, so that of these
 * the greater does; of everything else what was measured last. The first, where nothing tells them apart.
 */
export function counting<T extends Counted>(metric: string, one: T | undefined, other: T | undefined): T | undefined {
  if (!one || !other) return one ?? other
  const ahead = isCounted(metric) ? other.value > one.value : other.at > one.at
  return ahead ? other : one
}

/** A row that a phone has copied. An older server tells neither the phone nor when it was measured. */
export type CopyRow = { value: number; created_at: string; phone_id?: string | null; measured_at?: string | null }

/** Of a day's copies, newest first, the one that counts. Each phone has one, and older apps had several. */
export function countingCopy<R extends CopyRow>(metric: string, newestFirst: readonly R[]): (R & Counted) | undefined {
  const phones = new Set<string | null | undefined>()
  let best: (R & Counted) | undefined
  for (const row of newestFirst) {
    const phone = row.phone_id ?? null
    const value = Number(row.value)
    // No steps on the phone says only that it lay on the table.
    if (phones.has(phone) || !Number.isFinite(value) || (isCounted(metric) && value <= 0)) continue
    phones.add(phone)
    best = counting(metric, best, { ...row, value, at: Date.parse(row.measured_at ?? row.created_at) })
  }
  return best
}
