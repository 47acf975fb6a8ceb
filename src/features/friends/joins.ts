import type { Joins } from '@/core/joins'

const birthdays = () => import('./birthday-reminders')

export default {
  person: async (userId, before) => (await birthdays()).followFriendReminders(userId, before),
  afterQuiet: async (userId) => (await birthdays()).syncBirthdayReminders(userId),
} satisfies Joins
