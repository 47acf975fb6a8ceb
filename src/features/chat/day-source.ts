import { chatPath } from '@/core/chat-path'
import { excerpt } from '@/core/cut-text'
import type { DaySource } from '@/core/day/day-source'
import { HOST_NAME } from '@/features/circles/host/host-rules'

type Rows = {
  saved_items?: {
    id: string
    message_id: string
    circle_id: string
    channel_id: string | null
    /** The host has none. */
    author_name: string | null
    snapshot: string
    created_at: string
  }[]
}

/** Messages of circles that somebody has saved to a day. */
export default {
  key: 'saved',
  kind: 'circle',
  page: '/chat/x',
  rows: {
    saved_items: {
      columns: 'id, message_id, circle_id, channel_id, author_name, snapshot, created_at',
      where: (date) => [['local_date', 'eq', date]],
      order: 'created_at',
    },
  },
  lines: ({ saved_items = [] }: Rows) =>
    saved_items.map(({ id, message_id: focus, circle_id, channel_id: channel, author_name, snapshot, created_at }) => ({
      id: `saved:${id}`,
      kind: 'circle',
      at: created_at,
      emoji: '🔖',
      text: `Saved a message from ${author_name ?? HOST_NAME}`,
      detail: excerpt(snapshot),
      href: chatPath({ kind: 'circle', id: circle_id, channel, focus }),
      uncounted: true,
    })),
} satisfies DaySource
