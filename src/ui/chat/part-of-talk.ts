/** So many rows the list draws without a pause when one comes in. */
const MOST = 2000
const STEP = MOST / 2

/** The end of a talk, or the rows around one of them; once that is gone, around the place where it stood. */
export type Part = { at: string | null; below: number }
export const whole: Part = { at: null, below: 0 }

/** Also around one that is only just coming. */
export const partAt = <Row extends { id: string }>(all: readonly Row[], id: string): Part => {
  const place = all.findIndex((row) => row.id === id)
  return { at: id, below: place < 0 ? 0 : all.length - place }
}

/** What of a long talk the list holds, and the parts that follow on either side. */
export type ShownPart<Row> = { rows: readonly Row[]; hasNewer: boolean; older: Part | null; newer: Part | null }

export function around<Row extends { id: string }>(all: readonly Row[], { at, below }: Part): ShownPart<Row> {
  if (all.length <= MOST) return { rows: all, hasNewer: false, older: null, newer: null }
  const found = at === null ? all.length : all.findIndex(({ id }) => id === at)
  const middle = found < 0 ? all.length - below : found
  const end = Math.min(all.length, Math.max(MOST, middle + STEP))
  const start = end - MOST
  const partFrom = (place: number): Part => ({ at: all[place]?.id ?? null, below: all.length - place })
  return {
    rows: all.slice(start, end),
    hasNewer: end < all.length,
    older: start > 0 ? partFrom(start) : null,
    newer: end === all.length ? null : end + STEP >= all.length ? whole : partFrom(end),
  }
}

export const holds = <Row extends { id: string }>({ rows }: ShownPart<Row>, id: string): boolean =>
  rows.some((row) => row.id === id)
