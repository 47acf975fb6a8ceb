import type { Joins } from '@/core/joins'

export default {
  cards: {
    'add to today': { sheet: { card: async () => (await import('./add-to-today')).AddToToday } },
  },
} satisfies Joins
