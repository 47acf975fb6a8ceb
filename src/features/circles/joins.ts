import type { Joins } from '@/core/joins'

export default {
  tables: [
    { name: 'circle_messages' },
    { name: 'circle_members', order: ['circle_id'] },
    { name: 'circle_prompt_answers', order: ['date', 'circle_id'] },
  ],
} satisfies Joins
