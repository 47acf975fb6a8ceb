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
    { name: 'circle_bills', owner: 'created_by' },
    { name: 'circle_bill_shares', order: ['bill_id'] },
  ],
} satisfies Joins
