import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./birthday-reminders')).syncBirthdayReminders(userId),
  sessionFollows: ['friend_pages'],
  cards: { today: { birthday: { card: async () => (await import('./today/birthday-card')).BirthdayToday } } },
  dayKinds: { friend: { label: 'Friends book', isUnsure: true } },
  menu: {
    '/friends': { section: 'makeKeep', icon: 'people-outline', text: 'sidebar.friends', table: 'friend_pages' },
  },
  nudges: { birthday: { rank: 5 } },
  tables: [
    { name: 'friend_pages', owner: 'owner_id' },
    { name: 'friend_notes', owner: 'owner_id' },
    { name: 'friend_mentions', owner: 'owner_id', order: ['local_date', 'friend_id', 'source'] },
  ],
} satisfies Joins
