import { backend } from '@/core/data/backend'
import { byDate, loadDayNumbers } from '@/features/health/day-numbers-store'
import type { YearDays } from './year-rules'

/** A year's days that have a page, without their texts. Throws when they can't be read. */
export async function loadYear(uid: string, year: number): Promise<YearDays> {
  const [from, to] = [`${year}-01-01`, `${year}-12-31`]
  const [pages, numbers] = await Promise.all([
    backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', from).lte('date', to),
    loadDayNumbers(uid, from, to),
  ])
  const problem = pages.error ?? numbers.error
  if (problem) throw new Error(problem.message)
  const noted = byDate(numbers.rows)
  return new Map((pages.data ?? []).map((page) => [page.date, { ...page, numbers: noted.get(page.date) ?? null }]))
}
