import type { Joins } from '@/core/joins'

export default {
  session: (userId, before) =>
    Promise.all([
      import('./writing-reminder').then((reminder) => reminder.rollDailyReminder(userId)),
      import('./push-token').then((phone) => phone.followPhone(userId, before)),
    ]),
  sessionFollows: ['journal_entries'],
  leaving: async () => {
    const [nudges, phone] = await Promise.all([import('./nudges'), import('./push-token')])
    // On a dead line nobody waits for it.
    void phone.takePhoneBack().catch(() => {})
    await nudges.forgetNudgesOnThisPhone()
  },
  menu: {
    '/notifications': { section: 'searchAlerts', icon: 'notifications-outline', text: 'sidebar.notifications' },
  },
  nudges: { writing: { rank: 3 } },
} satisfies Joins
