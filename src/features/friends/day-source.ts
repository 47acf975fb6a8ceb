import type { DaySource } from '@/core/day/day-source'
import { type DayFriend, friendLines } from './day-line-rules'

const PAGE = 'id, name, birthday_month, birthday_day, in_memory, put_away_at, created_at'

/** What a day has to do with the people of the Friends book. */
export default {
  key: 'friends',
  kind: 'friend',
  optional: true,
  rows: {
    friend_pages: {
      owner: 'owner_id',
      // Birthdays need no notes.
      columns: [`${PAGE}, friend_notes(kind, created_at), friend_mentions(source)`, PAGE],
      where: (day) => [
        ['friend_notes.local_date', 'eq', day],
        ['friend_mentions.local_date', 'eq', day],
      ],
      order: 'name',
    },
  },
  lines: ({ friend_pages }: { friend_pages: DayFriend[] }, day) => friendLines(friend_pages, day),
} satisfies DaySource
