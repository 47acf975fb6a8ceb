import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { type OutboxItem, outboxOf } from '@/core/data/outbox'
import { DAY_MS, isoDay, shiftDay } from '@/core/days'
import { checkinsSince, withWaiting } from '@/features/moods/checkin-store'
import { moodValence } from '@/features/moods/mood-rules'
import { currentSignal, type PageMood } from '@/features/moods/mood-signal-rules'

/**
 * Whether today is a heavy day, by the mood that counts right now. What waits on this phone to be sent counts as well. Null when
 * that can't be told.
 */
export async function heavyDay(uid: string, now = new Date()): Promise<boolean | null> {
  const since = new Date(now.getTime() - DAY_MS)
  const today = isoDay(now)
  const yesterday = shiftDay(today, -1)
  const [outbox, checkins, stored] = await Promise.all([
    outboxOf(uid),
    checkinsSince(uid, since.toISOString()),
    ask(
      backend
        .from('journal_entries')
        .select('date, mood, updated_at')
        .eq('user_id', uid)
        .in('date', [today, yesterday]),
    ),
  ])
  const checkinsToday = withWaiting(checkins.rows, outbox).filter((row) => row.local_date === today)
  const pages = withWaitingPages(stored.state === 'ready' ? stored.value : [], outbox)
  const signal = currentSignal({ today, yesterday, checkinsToday, pages, now })
  const isHeavy = ['low', 'rough'].includes(moodValence(signal?.mood) ?? '')
  if (!checkins.error && stored.state === 'ready') return isHeavy
  // What couldn't be read may say something else than a page, or than a light mood.
  return isHeavy && signal?.from === 'checkin' ? true : null
}

/** One that waits for a choice isn't what its day shows. */
function withWaitingPages(pages: readonly PageMood[], outbox: readonly OutboxItem[]): PageMood[] {
  const waiting = outbox
    .filter((item): item is OutboxItem<{ page: { mood: string | null } }> => item.kind === 'diary_page' && !item.held)
    .map(({ key, queuedAt, data }) => ({ date: key, mood: data.page.mood, updated_at: queuedAt }))
  return [...waiting, ...pages.filter(({ date }) => !waiting.some((page) => page.date === date))]
}
