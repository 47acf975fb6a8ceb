import type { Joins } from '@/core/joins'

export default {
  dayKinds: { faith: { label: 'Faith', isPrivate: true, isUnsure: true } },
  nudges: { prayer: { rank: 5, takesNoPlace: true } },
} satisfies Joins
