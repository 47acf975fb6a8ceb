import type { Joins } from '@/core/joins'

export default {
  tables: [{ name: 'writing_pieces' }, { name: 'writing_piece_days', order: ['local_date', 'piece_id'] }],
} satisfies Joins
