import { excerpt } from '@/core/cut-text'
import type { DaySource } from '@/core/day/day-source'

type Rows = { weekly_reviews?: { id: string; note: string | null; created_at: string }[] }

/** The look back on a week, on the day of its first words. */
export default {
  key: 'review',
  kind: 'plan',
  page: '/review',
  rows: {
    weekly_reviews: {
      columns: 'id, note, created_at',
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
  },
  lines: ({ weekly_reviews = [] }: Rows) =>
    weekly_reviews.map(({ id, note, created_at: at }) => ({
      id: `weekly_review:${id}`,
      kind: 'plan' as const,
      at,
      emoji: '🌿',
      text: 'Looked back on the week',
      detail: excerpt(note),
      href: '/review',
      uncounted: true as const,
    })),
} satisfies DaySource
