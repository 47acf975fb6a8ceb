import type { Joins } from '@/core/joins'
import { hasPath } from '@/core/paths'

export default {
  session: async (userId) => (await import('./evening-reminder')).layMoneyReminders(userId),
  sessionFollows: ['money_entries', 'money_prefs'],
  cards: {
    today: {
      money: { when: () => hasPath('/money'), card: async () => (await import('./today/today-money')).TodayMoney },
    },
  },
  dayKinds: { money: { label: 'Money', isUnsure: true } },
  menu: {
    '/money': { section: 'bodyDay', icon: 'wallet-outline', text: 'sidebar.money', table: 'money_entries' },
  },
  nudges: { money: { rank: 2 } },
  tables: [
    { name: 'money_prefs', order: ['user_id'] },
    { name: 'money_categories' },
    { name: 'money_entries' },
    { name: 'money_recurring' },
    { name: 'money_recurring_skips', order: ['recurring_id', 'local_date'] },
    { name: 'money_owe' },
    { name: 'money_committees' },
    { name: 'money_committee_paid', order: ['committee_id', 'period'] },
  ],
} satisfies Joins
