import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'letters', owner: 'sender_id' }] } satisfies Joins
