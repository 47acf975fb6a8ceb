import type { Joins } from '@/core/joins'
import { hasPath } from '@/core/paths'

export default {
  cards: {
    today: { 'month note': { card: async () => (await import('./month-note')).MonthNote } },
    plans: {
      month: { when: () => hasPath('/missions'), card: async () => (await import('./month-entry')).MonthEntry },
    },
  },
  tables: [{ name: 'mission_progress', columns: '*, mission_defs(title)', order: ['mission_id'] }],
} satisfies Joins
