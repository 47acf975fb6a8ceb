import type { Joins } from '@/core/joins'

export default {
  senders: {
    checkin: async (...write) => (await import('./checkin-store')).sendCheckin(...write),
    checkin_unsend: async (...write) => (await import('./checkin-store')).sendTakenBack(...write),
  },
  cards: {
    today: {
      support: { card: async () => (await import('./support/support-card')).SupportCard },
      suggestion: { card: async () => (await import('./support/suggestion-card')).SuggestionCard },
    },
  },
  tables: [{ name: 'mood_checkins' }],
} satisfies Joins
