import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'streaks' }] } satisfies Joins
