import type { Joins } from '@/core/joins'

export default {
  session: (userId, before) =>
    Promise.all([
      import('./writing-reminder').then((reminder) => reminder.rollDailyReminder(userId)),
      userId === before || !userId || import('./push-token').then((phone) => phone.registerPushToken(userId)),
    ]),
  leaving: async () => (await import('./nudges')).forgetNudgesOnThisPhone(),
} satisfies Joins
