import type { Joins } from '@/core/joins'

export default {
  cards: {
    'chat tools': {
      bills: {
        row: { label: 'Split a bill', icon: 'receipt-outline' },
        when: ({ chat }) => chat.kind === 'circle',
        card: async () => (await import('./bills-panel')).BillsPanel,
      },
    },
  },
  tables: [
    {
      name: 'circle_bills',
      owner: ['created_by', 'paid_by'],
      columns: '*, parts:circle_bill_shares(share_minor, settled_at, person:users!user_id(display_name))',
    },
    {
      name: 'circle_bill_shares',
      columns: '*, bill:my_billed(title, currency, total_minor, created_at)',
      order: ['bill_id'],
    },
  ],
} satisfies Joins
