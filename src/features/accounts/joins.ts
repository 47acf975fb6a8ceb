import type { Joins } from '@/core/joins'

export default {
  person: (userId) => import('./deletion/unfinished').then((leaving) => leaving.finishDeletions(userId)),
} satisfies Joins
