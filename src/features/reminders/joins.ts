import type { Joins } from '@/core/joins'

export default {
  nudges: { reminder: { rank: 5 } },
  notices: { reminder: { icon: 'alarm', whole: true } },
  tables: [{ name: 'scheduled_items' }],
} satisfies Joins
