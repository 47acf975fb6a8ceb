import type { Joins } from '@/core/joins'

export default {
  tables: [
    {
      name: 'circle_polls',
      owner: 'creator_id',
      columns: 'id, circle_id, question, anonymous, closes_at, closed_at, created_at',
    },
    { name: 'circle_poll_votes', order: ['poll_id'] },
  ],
} satisfies Joins
