import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./birthday-reminders')).syncBirthdayReminders(userId),
  sessionFollows: ['friend_pages'],
  menu: { '/friends': { table: 'friend_pages' } },
} satisfies Joins
