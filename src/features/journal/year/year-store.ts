/*
 * Reads the pages and the health numbers of one year side by side and joins them by date into two
 * maps, one of written days and one that adds days with water only.
 */
import { backend } from '@/core/data/backend'
import { byDate } from '@/features/health/day-numbers-store'
import { loadNumbersAndGlasses } from '@/features/health/water-store'
import type { Year } from './year-rules'

/** A year's days, without their texts. Throws when they can't be read. */
export async function loadYear(uid: string, year: number): Promise<Year> {
  // Taken before the queries start, so whatever is saved while they run has a later time.
  const read = Date.now()
  const [from, to] = [`${year}-01-01`, `${year}-12-31`]
  const [pages, numbers] = await Promise.all([
    backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', from).lte('date', to),
    loadNumbersAndGlasses(uid, from, to),
  ])
  const problem = pages.error ?? numbers.error
  if (problem) throw new Error(problem.message)
  const noted = byDate(numbers.rows)
  const days = new Map(
    (pages.data ?? []).map((page) => [page.date, { ...page, numbers: noted.get(page.date) ?? null }]),
  )
  const drunk = numbers.rows.filter(({ water_litres }) => water_litres !== null)
  const watered = drunk.map((row) => [row.date, { date: row.date, mood: null, numbers: row }] as const)
  // Days come last and win: a date with both a page and water keeps its page with the mood, not
  // the entry with a null mood.
  return { read, days, water: new Map([...watered, ...days]) }
}
