import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./reminders')).syncHabitReminders(userId),
  sessionFollows: ['habits', 'habit_logs'],
  measured: async (...numbers) => (await import('./rule-ticks')).applyRules(...numbers),
  senders: { habit_count: async () => (await import('./kinds-store')).sendCount },
  cards: {
    today: {
      'habits after writing': { card: async () => (await import('./cards/after-page-habits')).AfterPageHabits },
      "yesterday's habits": { card: async () => (await import('./cards/yesterday-habits')).YesterdayHabits },
    },
  },
  dayKinds: { habit: { label: 'Habits', counted: ['1 habit', 'habits'] } },
  menu: {
    '/habits': { section: 'bodyDay', icon: 'repeat-outline', text: 'sidebar.habits' },
  },
  nudges: { habit: { rank: 5, takesNoPlace: true } },
  tables: [
    { name: 'habits' },
    { name: 'habit_logs', order: ['date', 'habit_id'] },
    { name: 'habit_counts', order: ['date', 'habit_id'] },
    { name: 'habit_rules' },
  ],
  keys: { accountOf: async (userId) => (await import('./reminders')).timeKeysOf(userId) },
} satisfies Joins
