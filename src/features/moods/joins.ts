import type { Joins } from '@/core/joins'

export default {
  senders: {
    checkin: async () => (await import('./checkin-store')).sendCheckin,
    checkin_unsend: async () => (await import('./checkin-store')).sendTakenBack,
  },
  cards: {
    today: {
      support: { card: async () => (await import('./support/support-card')).SupportCard },
      suggestion: { card: async () => (await import('./support/suggestion-card')).SuggestionCard },
    },
  },
  tables: [{ name: 'mood_checkins' }],
} satisfies Joins
