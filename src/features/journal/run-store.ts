import { backend } from '@/core/data/backend'
import { outboxOf } from '@/core/data/outbox'
import { streakOf, withWaiting } from './tab/journal-rules'

/** More days than most runs have. How long a longer one is, the server knows. */
const NEWEST = 60

/** Whether today has a page, and the days in a row with one. What waits on this phone counts. Null: it can't be told. */
export async function loadRun(userId: string, today: string): Promise<{ written: boolean; days: number } | null> {
  const [pages, person, outbox] = await Promise.all([
    backend
      .from('journal_entries')
      .select('date')
      .eq('user_id', userId)
      .lte('date', today)
      .order('date', { ascending: false })
      .limit(NEWEST),
    backend.from('users').select('streak_days').eq('id', userId).maybeSingle(),
    outboxOf(userId),
  ])
  if (pages.error || person.error) return null
  const stored = { days: pages.data, hasMore: pages.data.length === NEWEST, run: person.data?.streak_days ?? 0 }
  const run = withWaiting(stored, outbox)
  return { written: run.days.some(({ date }) => date === today), days: streakOf(run, today) }
}
