import type { Joins } from '@/core/joins'

export default {
  cards: {
    progress: {
      'week compare': { card: async () => (await import('./numbers/week-compare')).WeekCompare },
      patterns: { card: async () => (await import('./numbers/patterns-card')).PatternsCard },
    },
  },
  tables: [{ name: 'weekly_reviews', order: ['week_start'] }],
} satisfies Joins
