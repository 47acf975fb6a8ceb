import type { Joins } from '@/core/joins'

export default {
  tables: [
    { name: 'circle_bills', owner: 'created_by' },
    { name: 'circle_bill_shares', order: ['bill_id'] },
  ],
} satisfies Joins
