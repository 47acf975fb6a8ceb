import type { Joins } from '@/core/joins'

export default {
  dayKinds: { money: { label: 'Money', isUnsure: true } },
  menu: {
    '/money': { section: 'bodyDay', icon: 'wallet-outline', text: 'sidebar.money', table: 'money_entries' },
  },
  nudges: { money: { rank: 2 } },
  tables: [{ name: 'money_entries' }, { name: 'money_categories' }],
} satisfies Joins
