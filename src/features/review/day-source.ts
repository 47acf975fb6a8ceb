import { excerpt } from '@/core/cut-text'
import type { DaySource } from '@/core/day/day-source'

type Rows = { weekly_reviews?: { id: string; week_start: string; note: string | null; created_at: string }[] }

/** The look back on a week, on the day of its first words. */
export default {
  key: 'review',
  kind: 'plan',
  page: '/review',
  rows: {
    weekly_reviews: {
      columns: 'id, week_start, note, created_at',
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
  },
  lines: ({ weekly_reviews = [] }: Rows) =>
    weekly_reviews.map(({ id, week_start, note, created_at: at }) => ({
      id: `weekly_review:${id}`,
      kind: 'plan' as const,
      at,
      emoji: '🌿',
      text: 'Looked back on the week',
      detail: excerpt(note),
      // That week's own: its whole note stands nowhere else.
      href: `/review?week=${week_start}`,
      uncounted: true as const,
    })),
} satisfies DaySource
