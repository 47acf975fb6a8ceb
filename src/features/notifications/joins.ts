import type { Joins } from '@/core/joins'

export default {
  session: (userId, before) =>
    Promise.all([
      import('./writing-reminder').then((reminder) => reminder.rollDailyReminder(userId)),
      userId === before || !userId || import('./push-token').then((phone) => phone.registerPushToken(userId)),
    ]),
  leaving: async () => (await import('./nudges')).forgetNudgesOnThisPhone(),
  menu: {
    '/notifications': { section: 'searchAlerts', icon: 'notifications-outline', text: 'sidebar.notifications' },
  },
  nudges: { writing: { rank: 3 } },
} satisfies Joins
