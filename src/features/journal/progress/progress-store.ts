import { backend } from '@/core/data/backend'
import { shiftDay } from '@/core/days'
import type { ProgressPages } from './progress-rules'

const DAYS = 365
/** A year, and some pages that were written ahead. */
const MOST = 400

/** The last year's pages without their texts. Throws when they can't be read. */
export async function loadProgress(uid: string, today: string): Promise<ProgressPages> {
  const [pages, person] = await Promise.all([
    backend
      .from('journal_entries')
      .select('date, mood, words', { count: 'exact' })
      .eq('user_id', uid)
      .order('date', { ascending: false })
      .limit(MOST),
    backend.from('users').select('streak_days, longest_streak').eq('id', uid).maybeSingle(),
  ])
  const problem = pages.error ?? person.error
  if (problem) throw new Error(problem.message)
  const since = shiftDay(today, -DAYS)
  return {
    pages: (pages.data ?? []).filter(({ date }) => date >= since),
    count: pages.count ?? 0,
    run: person.data?.streak_days ?? 0,
    longest: person.data?.longest_streak ?? 0,
  }
}
