import type { Joins } from '@/core/joins'
import { hasPath } from '@/core/paths'

export default {
  cards: {
    chats: {
      'bot chats': {
        when: () => hasPath('/bot/x'),
        card: async () => (await import('./chat/bot-chat-rows')).BotChatRows,
      },
      bots: {
        when: () => hasPath('/bots'),
        card: async () => (await import('./makers/bots-door')).BotsDoor,
      },
    },
  },
  tables: [
    {
      name: 'bots',
      owner: 'owner_id',
      columns: 'id, username, name, description, commands, status, listed_category, listed_at, created_at',
    },
    {
      name: 'bot_chats',
      columns: 'chat_id, bot:my_bots_met(username, name), muted, blocked_at, created_at',
      order: ['created_at', 'chat_id'],
    },
    {
      name: 'bot_messages',
      columns: 'id, chat_id, from_bot, body, media, reply_to, edited_at, deleted_at, created_at',
    },
  ],
} satisfies Joins
