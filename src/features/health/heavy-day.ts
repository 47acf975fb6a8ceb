import { backend } from '@/core/data/backend'
import { DAY_MS, isoDay, shiftDay } from '@/core/days'
import { checkinsSince } from '@/features/moods/checkin-store'
import { moodValence } from '@/features/moods/mood-rules'
import { currentSignal } from '@/features/moods/mood-signal-rules'

/** Whether today is a heavy day, by the mood that counts right now. Null when that can't be told. */
export async function heavyDay(uid: string, now = new Date()): Promise<boolean | null> {
  const since = new Date(now.getTime() - DAY_MS)
  const today = isoDay(now)
  const yesterday = shiftDay(today, -1)
  try {
    const [checkins, pages] = await Promise.all([
      checkinsSince(uid, since.toISOString()),
      backend
        .from('journal_entries')
        .select('date, mood, updated_at')
        .eq('user_id', uid)
        .in('date', [today, yesterday]),
    ])
    if (checkins.error || pages.error) return null
    const checkinsToday = checkins.rows.filter((row) => row.local_date === today)
    const signal = currentSignal({ today, yesterday, checkinsToday, pages: pages.data, now })
    return ['low', 'rough'].includes(moodValence(signal?.mood) ?? '')
  } catch {
    return null
  }
}
