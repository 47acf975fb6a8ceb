import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./birthday-reminders')).syncBirthdayReminders(userId),
  sessionFollows: ['friend_pages'],
  menu: { '/friends': { table: 'friend_pages' } },
  tables: [
    { name: 'friend_pages', owner: 'owner_id' },
    { name: 'friend_notes', owner: 'owner_id' },
    { name: 'friend_mentions', owner: 'owner_id', order: ['local_date', 'friend_id', 'source'] },
  ],
} satisfies Joins
