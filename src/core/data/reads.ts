import { type Failure, isMissingTable } from './missing'
import { isMissingSchema } from './missing-growth'

type Answer<Row> = { data: Row[] | null; error: Failure; count?: number | null }

const PAGE = 1000
const MAX_PAGES = 40

/** For the `select` of a read by pages: the first one also tells how many rows there are. */
export const countedFrom = (start: number) => (start === 0 ? ({ count: 'exact' } as const) : undefined)

/**
 * All rows of a read that may be longer than one answer of the server. What the first page tells of is asked for at
 * once, so that the longest list takes two waves of requests.
 */
export async function readAll<Row>(
  read: (from: number, to: number) => PromiseLike<Answer<Row>>,
): Promise<{ rows: Row[]; failed: boolean }> {
  const rows: Row[] = []
  let pages = 1
  for (let first = 0; first < pages; ) {
    const starts = Array.from({ length: pages - first }, (_, n) => (first + n) * PAGE)
    const answers = await Promise.all(starts.map((start) => read(start, start + PAGE - 1)))
    for (const { data, error } of answers) {
      if (error) return { rows, failed: true }
      rows.push(...(data ?? []))
    }
    first = pages
    pages = Math.max(pages, Math.min(MAX_PAGES, Math.ceil((answers[0]?.count ?? 0) / PAGE)))
  }
  return { rows, failed: false }
}

/**
 * Reads with the newest set of columns that the server has, and tells which it was. `onMissing` hears of each set that
 * it lacks, but not of the last one, or that there is no such table.
 */
export async function readNewest<Row>(
  sets: string[],
  first: number,
  read: (columns: string) => PromiseLike<Answer<Row>>,
  onMissing: (what: number | 'table') => void,
): Promise<{ rows: Row[]; set: number } | null> {
  for (let set = first; set < sets.length; set++) {
    const { data, error } = await read(sets[set] ?? '')
    if (!error) return { rows: data ?? [], set }
    if (isMissingTable(error)) {
      onMissing('table')
      return null
    }
    if (!isMissingSchema(error)) return null
    if (set < sets.length - 1) onMissing(set)
  }
  return null
}
