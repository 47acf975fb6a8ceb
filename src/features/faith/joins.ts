import type { Joins } from '@/core/joins'

export default {
  dayKinds: { faith: { label: 'Faith', isPrivate: true, isUnsure: true } },
} satisfies Joins
