import type { Joins } from '@/core/joins'

export default {
  menu: { '/money': { table: 'money_entries' } },
  tables: [{ name: 'money_entries' }, { name: 'money_categories' }],
} satisfies Joins
