/*
 * Tells the rest of the app what writing adds to it: a sender, a kind of day, echoes, a menu entry
 * and its tables. The code behind the sender and the echoes is imported only when one of them is
 * called.
 */
import type { Joins } from '@/core/joins'

export default {
  senders: { piece_private: async () => (await import('./pieces-store')).sendPrivate },
  dayKinds: { writing: { label: 'Writing', counted: ['1 piece of writing', 'pieces of writing'] } },
  echoes: {
    kind: 'writing',
    tables: ['writing_pieces'],
    // Passes its arguments on as they are, so their types follow from `Joins`.
    load: async (...of) => (await import('./echoes')).piecesOf(...of),
  },
  menu: {
    '/writing': { section: 'makeKeep', icon: 'create-outline', text: 'sidebar.writing' },
  },
  tables: [
    {
      name: 'writing_pieces',
      // Its time zone is read by nobody, as others read the table too.
      columns:
        'id, user_id, kind, title, body, format, visibility, published_at, local_date, mood, hard_day, unsent, unsent_to, sealed, word_count, created_at, updated_at',
    },
    { name: 'writing_piece_days', order: ['local_date', 'piece_id'] },
    { name: 'writing_piece_circles', owner: 'author_id', order: ['piece_id', 'circle_id'] },
  ],
} satisfies Joins
