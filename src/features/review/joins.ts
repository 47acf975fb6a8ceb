import type { Joins } from '@/core/joins'

export default {
  cards: {
    today: {
      'week in numbers': { card: async () => (await import('./numbers/week-numbers-card')).WeekNumbersCard },
    },
    'notification settings': {
      'your week': { card: async () => (await import('./numbers/week-numbers-row')).WeekNumbersRow },
    },
    progress: {
      'week compare': { card: async () => (await import('./numbers/week-compare')).WeekCompare },
      patterns: { card: async () => (await import('./numbers/patterns-card')).PatternsCard },
    },
  },
  tables: [{ name: 'weekly_reviews', order: ['week_start'] }],
  // One person's "Done" would close the next one's card.
  keys: { session: ['wendlow:week-numbers:done-week'] },
} satisfies Joins
