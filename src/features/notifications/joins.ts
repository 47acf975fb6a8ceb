import type { Joins } from '@/core/joins'

export default {
  session: async (userId, before) =>
    userId === before || !userId || (await import('./push-token')).registerPushToken(userId),
} satisfies Joins
