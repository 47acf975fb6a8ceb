import { backend } from '@/core/data/backend'
import { isOffline, keepCopy, type OfflineCopy, readCopy } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import type { DayItem } from '@/core/day/day-lines'
import { isoDay } from '@/core/days'
import { type CheckinRow, listCheckins } from '@/features/moods/checkin-store'

/** What the day page shows of the diary. */
export type DayPage = { content: string; mood: string | null }

/** What the phone keeps of a day. */
export type DayCopy = { page: DayPage | null; checkins: CheckinRow[]; items: DayItem[] }

const COPIES_KEPT = 14

export const keepDay = (userId: string, date: string, day: DayCopy) =>
  void keepCopy(userId, `day:${date}`, day, { name: 'day', keep: COPIES_KEPT })

/** The day's page, or what the phone kept of the whole day when there is no network. Throws when there is neither. */
export async function loadPage(
  userId: string,
  date: string,
): Promise<{ page: DayPage | null; copy: OfflineCopy<DayCopy> | null; read: number }> {
  const read = Date.now()
  const asked = backend
    .from('journal_entries')
    .select('content, mood')
    .eq('user_id', userId)
    .eq('date', date)
    .maybeSingle()
  const answer = await inTime(asked).catch((error: Error) => ({ data: null, error, status: 0 }))
  if (!answer.error) return { page: answer.data, copy: null, read }
  const copy = isOffline(answer) ? await readCopy<DayCopy>(userId, `day:${date}`) : null
  if (!copy) throw new Error(answer.error.message)
  // The page may have been written since this day was last seen whole.
  const written = await readCopy<DayPage>(userId, `diary:${date}`)
  const newest = written && written.savedAt > copy.savedAt ? written : { ...copy, value: copy.value.page }
  return { page: newest.value, copy, read: Date.parse(newest.savedAt) }
}

export async function loadCheckins(userId: string, date: string): Promise<{ rows: CheckinRow[]; read: number }> {
  const read = Date.now()
  const { rows, error } = await inTime(listCheckins(userId, date))
  if (error) throw new Error('The check-ins were not read')
  return { rows, read }
}

/** The day on which the account was made, or an earlier one that has a photo or a page since. No day page lies before it. */
export async function loadFirstDay(userId: string): Promise<string | null> {
  const [user, photo, page] = await Promise.all([
    backend.from('users').select('created_at').eq('id', userId).maybeSingle(),
    backend.from('day_photos').select('date:local_date').eq('user_id', userId).order('local_date').limit(1),
    backend.from('journal_entries').select('date').eq('user_id', userId).order('date').limit(1),
  ])
  const error = user.error ?? photo.error ?? page.error
  if (error) throw new Error(error.message)
  if (!user.data?.created_at) return null
  const days = [...(photo.data ?? []), ...(page.data ?? [])].map(({ date }) => date)
  return [isoDay(new Date(user.data.created_at)), ...days].sort()[0] ?? null
}
