import type { Joins } from '@/core/joins'

export default {
  menu: { '/routine': { table: 'routines' } },
  tables: [
    { name: 'routines' },
    { name: 'routine_steps' },
    { name: 'routine_runs', order: ['local_date', 'routine_id'] },
  ],
  keys: { account: ['wendlow:routine:fade-asked:'] },
} satisfies Joins
