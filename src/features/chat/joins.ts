import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'messages' }] } satisfies Joins
