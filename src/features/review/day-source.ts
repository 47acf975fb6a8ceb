import { excerpt } from '@/core/cut-text'
import type { DaySource } from '@/core/day/day-source'
import { createdDay } from '@/core/days'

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
  lines: ({ weekly_reviews = [] }: Rows, day) =>
    weekly_reviews.map(({ id, note, created_at: at }) => ({
      id: `weekly_review:${id}`,
      kind: 'plan' as const,
      // One that was begun before midnight and saved after it has no time on its day.
      at: createdDay(at) === day ? at : null,
      emoji: '🌿',
      text: 'Looked back on the week',
      detail: excerpt(note),
      href: '/review',
    })),
} satisfies DaySource
