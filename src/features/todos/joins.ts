import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'todos' }] } satisfies Joins
