import type { Joins } from '@/core/joins'

export default {
  session: async (...person) => (await import('./birthday-reminders')).followFriendReminders(...person),
  menu: { '/friends': { table: 'friend_pages' } },
} satisfies Joins
