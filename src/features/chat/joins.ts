import { chatPath } from '@/core/chat-path'
import type { Joins } from '@/core/joins'
import type { Notice } from '@/core/notices'
import { hasPath } from '@/core/paths'

const chatWith = ({ metadata: { conversation_id: id }, actorId, actorName, actorUsername }: Notice): string | null =>
  typeof id === 'string' && id !== ''
    ? chatPath({ kind: 'dm', id, title: actorName ?? 'Chat', peerId: actorId, username: actorUsername })
    : null

const hasChats = () => hasPath('/chat/x')

export default {
  senders: {
    chat_removal: async () => (await import('./thread/message-actions')).sendRemoval,
    chat_unsend: async () => (await import('./thread/sending')).sendUnsending,
  },
  cards: {
    'circle member': {
      message: { when: hasChats, card: async () => (await import('./direct/message-button')).MessageMember },
    },
    person: { message: { when: hasChats, card: async () => (await import('./direct/message-button')).MessagePerson } },
  },
  notices: {
    message_received: { icon: 'paper-plane', words: 'sent you a message', target: chatWith },
  },
  tables: [
    { name: 'messages', columns: 'id, conversation_id, content, media_url, created_at, edited_at, deleted_at' },
    { name: 'circle_message_edits', order: ['edited_at', 'id'] },
    { name: 'message_emoji_reactions', order: ['message_id', 'emoji'] },
    { name: 'circle_message_reactions', order: ['message_id', 'emoji'] },
    { name: 'saved_items' },
    { name: 'chat_names', order: ['conversation_id'] },
    { name: 'channels_made', owner: 'created_by' },
    { name: 'chat_list_prefs', order: ['kind', 'target_id'] },
  ],
} satisfies Joins
