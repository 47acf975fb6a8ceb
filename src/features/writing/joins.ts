import type { Joins } from '@/core/joins'

export default {
  dayKinds: { writing: { label: 'Writing', counted: ['1 piece of writing', 'pieces of writing'] } },
  echoes: { kind: 'writing', load: async (...of) => (await import('./echoes')).piecesOf(...of) },
  menu: {
    '/writing': { section: 'makeKeep', icon: 'create-outline', text: 'sidebar.writing' },
  },
  tables: [
    { name: 'writing_pieces' },
    { name: 'writing_piece_days', order: ['local_date', 'piece_id'] },
    { name: 'writing_piece_circles', owner: 'author_id', order: ['piece_id', 'circle_id'] },
  ],
} satisfies Joins
