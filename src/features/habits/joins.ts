import type { Joins } from '@/core/joins'

export default {
  session: async (userId) => (await import('./reminders')).syncHabitReminders(userId),
  sessionFollows: ['habits', 'habit_logs'],
  measured: async (...numbers) => (await import('./rule-ticks')).applyRules(...numbers),
  tables: [{ name: 'habits' }, { name: 'habit_logs', order: ['date', 'habit_id'] }, { name: 'habit_rules' }],
  keys: { accountOf: async (userId) => (await import('./reminders')).timeKeysOf(userId) },
} satisfies Joins
