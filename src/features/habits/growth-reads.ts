import type { Failure } from '@/core/missing'
import { isMissingSchema } from '@/core/missing-growth'

type Answer<Row> = { data: Row[] | null; error: Failure }

const PAGE = 1000
const MAX_PAGES = 40
const PAGES_AHEAD = 4

/**
 * All rows of a read that may be longer than one answer of the server. After the first answer, or with as many as
 * expected from the start, several pages are asked for at once, so that a long list costs hardly more time than a short
 * one.
 */
export async function readAll<Row>(
  read: (from: number, to: number) => PromiseLike<Answer<Row>>,
  expected = 0,
): Promise<{ rows: Row[]; failed: boolean }> {
  const rows: Row[] = []
  let atOnce = Math.floor(expected / PAGE) + 1
  for (let first = 0; first < MAX_PAGES; first += atOnce, atOnce = PAGES_AHEAD) {
    atOnce = Math.min(atOnce, MAX_PAGES - first)
    const starts = Array.from({ length: atOnce }, (_, n) => (first + n) * PAGE)
    for (const { data, error } of await Promise.all(starts.map((start) => read(start, start + PAGE - 1)))) {
      if (error) return { rows, failed: true }
      rows.push(...(data ?? []))
      if ((data ?? []).length < PAGE) return { rows, failed: false }
    }
  }
  return { rows, failed: false }
}

/**
 * Reads with the newest set of columns that the server has, and tells which it was. `onMissing` hears of each set that
 * it lacks, but not of the last one.
 */
export async function readNewest<Row>(
  sets: string[],
  first: number,
  read: (columns: string) => PromiseLike<Answer<Row>>,
  onMissing: (set: number) => void,
): Promise<{ rows: Row[]; set: number } | null> {
  for (let set = first; set < sets.length; set++) {
    const { data, error } = await read(sets[set] ?? '')
    if (!error) return { rows: data ?? [], set }
    if (!isMissingSchema(error)) return null
    if (set < sets.length - 1) onMissing(set)
  }
  return null
}
