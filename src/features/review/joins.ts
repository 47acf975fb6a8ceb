import type { Joins } from '@/core/joins'

const reviewCard = async () => (await import('./review-card')).ReviewCard

export default {
  session: async (userId) => (await import('./review-reminder')).layReviewReminder(userId),
  sessionFollows: ['weekly_reviews'],
  cards: {
    today: {
      'week in numbers': { card: async () => (await import('./numbers/week-numbers-card')).WeekNumbersCard },
      'weekly review': { card: reviewCard },
    },
    plans: { 'weekly review': { card: reviewCard } },
    'notification settings': {
      'weekly review': { card: async () => (await import('./reminder-row')).ReviewReminderRow },
      'your week': { card: async () => (await import('./numbers/week-numbers-row')).WeekNumbersRow },
    },
    progress: {
      'week compare': { card: async () => (await import('./numbers/week-compare')).WeekCompare },
      patterns: { card: async () => (await import('./numbers/patterns-card')).PatternsCard },
    },
  },
  nudges: { review: { rank: 3, weekly: true } },
  tables: [{ name: 'weekly_reviews', order: ['week_start'] }],
  // One person's "Done" and "Not this week" would hide the next one's cards.
  keys: {
    session: ['wendlow:week-numbers:done-week', 'wendlow:review:snoozed-to', 'wendlow:review:dismissed-week'],
  },
} satisfies Joins
