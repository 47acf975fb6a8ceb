import type { Joins } from '@/core/joins'

export default {
  nudges: { reminder: { rank: 5 } },
} satisfies Joins
