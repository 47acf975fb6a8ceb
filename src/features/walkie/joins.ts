import type { Joins } from '@/core/joins'
import { isThere } from './is-there'

export default {
  session: async (userId) => (await import('./sweep')).sweepNotes(userId),
  senders: {
    walkie_note: async () => (await import('./sending')).sendNote,
    walkie_removal: async () => (await import('./walkie-store')).sendRemoval,
  },
  cards: {
    'chat tools': {
      walkie: {
        row: { label: 'Walkie', icon: 'radio-outline' },
        alsoFrom: ['header'],
        when: ({ chat }) => isThere.walkie && (chat.kind === 'circle' || (chat.peerId !== null && !chat.isBlocked)),
        card: async () => (await import('./walkie-panel')).WalkiePanel,
      },
    },
  },
  tables: [
    { name: 'walkie_notes', owner: 'sender_id', columns: 'id, circle_id, duration_ms, path, created_at' },
    { name: 'dm_walkie_notes', owner: 'sender_id', columns: 'id, conversation_id, duration_ms, path, created_at' },
  ],
} satisfies Joins
