import type { Joins } from '@/core/joins'

export default {
  person: async (userId) => userId && (await import('./push-token')).registerPushToken(userId),
} satisfies Joins
