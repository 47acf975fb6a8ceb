import type { Joins } from '@/core/joins'

export default {
  session: async (userId, before) =>
    userId === before || (await import('./deletion/unfinished')).finishDeletions(userId),
  keys: { account: ['wendlow:delete-intent'] },
} satisfies Joins
