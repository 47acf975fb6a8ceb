/** So many rows the list draws without a pause when one comes in. */
const MOST = 2000
const STEP = MOST / 2

/** The end of a talk, or the rows around one of them. */
export type Part = { at: string | null }
export const whole: Part = { at: null }

/** What of a long talk the list holds, and the parts that follow on either side. */
export type ShownPart<Row> = { rows: readonly Row[]; hasNewer: boolean; older: Part | null; newer: Part | null }

export function around<Row extends { id: string }>(all: readonly Row[], { at }: Part): ShownPart<Row> {
  if (all.length <= MOST) return { rows: all, hasNewer: false, older: null, newer: null }
  const middle = at === null ? -1 : all.findIndex(({ id }) => id === at)
  const end = middle < 0 ? all.length : Math.min(all.length, Math.max(MOST, middle + STEP))
  const start = end - MOST
  const partAt = (place: number): Part => ({ at: all[place]?.id ?? null })
  return {
    rows: all.slice(start, end),
    hasNewer: end < all.length,
    older: start > 0 ? partAt(start) : null,
    newer: end === all.length ? null : end + STEP >= all.length ? whole : partAt(end),
  }
}

export const holds = <Row extends { id: string }>({ rows }: ShownPart<Row>, id: string): boolean =>
  rows.some((row) => row.id === id)
