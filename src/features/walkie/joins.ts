import type { Joins } from '@/core/joins'

export default {
  tables: [
    { name: 'walkie_notes', owner: 'sender_id', columns: 'id, circle_id, duration_ms, path, created_at' },
    { name: 'dm_walkie_notes', owner: 'sender_id', columns: 'id, conversation_id, duration_ms, path, created_at' },
  ],
} satisfies Joins
