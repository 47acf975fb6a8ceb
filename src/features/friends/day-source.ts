import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing-day'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { friendLines } from './day-line-rules'

const PAGE = 'id, name, birthday_month, birthday_day, in_memory, put_away_at, created_at'

/** What a day has to do with the people of the Friends book. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const book = () => backend.from('friend_pages')
  const whole = await book()
    .select(`${PAGE}, friend_notes(kind, created_at), friend_mentions(source)`)
    .eq('owner_id', userId)
    .eq('friend_notes.local_date', day)
    .eq('friend_mentions.local_date', day)
    .order('name')
  // Birthdays need no notes.
  const { data, error } = isMissing(whole.error)
    ? await book().select(PAGE).eq('owner_id', userId).order('name')
    : whole
  if (error && !isMissing(error)) throw new Error(error.message)
  return friendLines(data ?? [], day)
}

export default {
  key: 'friends',
  kind: 'friend',
  load: loadDay,
  tables: ['friend_pages', 'friend_notes', 'friend_mentions'],
  optional: true,
} satisfies DaySource
