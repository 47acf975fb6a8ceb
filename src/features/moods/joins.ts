import type { Joins } from '@/core/joins'

export default {
  senders: { checkin: async (...write) => (await import('./checkin-store')).sendCheckin(...write) },
  tables: [{ name: 'mood_checkins' }],
} satisfies Joins
