import type { Joins } from '@/core/joins'

export default {
  tables: [{ name: 'activity_sessions' }, { name: 'activity_exercises' }, { name: 'activity_sets' }],
} satisfies Joins
