import type { Joins } from '@/core/joins'

export default {
  // While nothing is walked, a service that was left running would only say so.
  session: async () => (await import('@/platform/position')).endForgottenWatch(),
  senders: { discarded_workout: async (...write) => (await import('./discarded')).sendDiscarded(...write) },
  tables: [{ name: 'activity_sessions' }, { name: 'activity_exercises' }, { name: 'activity_sets' }],
} satisfies Joins
