import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'food_logs' }] } satisfies Joins
