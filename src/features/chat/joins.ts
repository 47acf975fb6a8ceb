import type { Joins } from '@/core/joins'
import { type Notice, noticePath } from '@/core/notices'

function chatWith({ metadata, actorId, actorName, actorUsername }: Notice): string | null {
  const chat = noticePath('chat', metadata.conversation_id)
  const who = { kind: 'dm', title: actorName ?? 'Chat', peerId: actorId ?? '', username: actorUsername ?? '' }
  const query = Object.entries(who).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  return chat && `${chat}?${query.join('&')}`
}

export default {
  senders: { chat_unsend: async (...write) => (await import('./thread/sending')).sendUnsending(...write) },
  notices: {
    message_received: { icon: 'paper-plane', words: 'sent you a message', target: chatWith },
  },
  tables: [{ name: 'messages' }],
} satisfies Joins
