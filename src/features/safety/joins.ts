import type { Joins } from '@/core/joins'

export default { tables: [{ name: 'reports', owner: 'reporter_id' }, { name: 'appeals' }] } satisfies Joins
