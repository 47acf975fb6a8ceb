/*
 * Describes to the core what this feature adds: reminders, cards, a day kind, a nudge and its
 * tables. The reminder and card modules are imported only when their functions are called.
 */
import type { Joins } from '@/core/joins'

/**
 * `satisfies` checks the object against Joins while keeping its own narrower type.
 */
export default {
  session: async (userId) => (await import('./prayers/prayer-reminders')).layPrayerReminders(userId),
  sessionFollows: ['faith_settings', 'ramadan_years'],
  cards: {
    today: { prayers: { card: async () => (await import('./faith-cards')).FaithToday } },
    'day above': { faith: { card: async () => (await import('./faith-cards')).FaithOfDay } },
  },
  dayKinds: { faith: { label: 'Faith', isPrivate: true, isUnsure: true } },
  nudges: { prayer: { rank: 5, takesNoPlace: true } },
  tables: [
    { name: 'faith_settings', order: ['user_id'] },
    { name: 'ramadan_years', order: ['hijri_year'] },
    { name: 'ramadan_days', order: ['on_date'] },
    { name: 'ramadan_answers', order: ['written_on'] },
    { name: 'prayer_log', order: ['on_date', 'prayer'] },
    { name: 'prayer_qaza' },
  ],
} satisfies Joins
