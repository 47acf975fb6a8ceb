import type { Joins } from '@/core/joins'

export default {
  menu: { '/communities': { table: 'communities' } },
  tables: [
    { name: 'posts' },
    { name: 'thoughts' },
    { name: 'entry_comments', owner: 'author_id' },
    { name: 'thought_comments' },
  ],
} satisfies Joins
