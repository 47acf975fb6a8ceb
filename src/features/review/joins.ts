import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'weekly_reviews', order: ['week_start'] }] } satisfies Joins
