import { excerpt } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'

type Rows = { thoughts?: { id: string; content: string; is_public: boolean; created_at: string }[] }

const DETAIL = 90

/** What somebody thought aloud on a day. */
export default {
  key: 'thoughts',
  kind: 'thought',
  page: '/thoughts',
  rows: {
    thoughts: {
      columns: 'id, content, is_public, created_at',
      where: (day) => {
        const { from, to } = dayWindow(day)
        return [
          ['created_at', 'gte', from],
          ['created_at', 'lt', to],
        ]
      },
      order: 'created_at',
    },
  },
  lines: ({ thoughts = [] }: Rows): DayItem[] =>
    thoughts.map(({ id, content, is_public, created_at }) => ({
      id: `thought:${id}`,
      kind: 'thought',
      at: created_at,
      emoji: '💭',
      text: is_public ? 'Shared a thought' : 'Kept a thought',
      detail: excerpt(content, DETAIL),
      href: `/thought/${id}`,
    })),
} satisfies DaySource
