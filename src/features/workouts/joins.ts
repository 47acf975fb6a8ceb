import type { Joins } from '@/core/joins'

export default {
  // Nothing is being walked yet: a service that was left running would only say so.
  session: async (_userId, before) => before === null && (await import('@/platform/position')).endForgottenWatch(),
  tables: [{ name: 'activity_sessions' }, { name: 'activity_exercises' }, { name: 'activity_sets' }],
} satisfies Joins
