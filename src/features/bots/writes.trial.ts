import { type People, tried } from '@/core/data/write-trials'
import { changeMyWords, sendToBot } from './chat/talk-store'

export default [
  tried('bot_messages.body', {
    before: async ({ me, other }: People) => {
      const _username = `t${crypto.randomUUID().slice(0, 8)}_bot`
      const { data: made } = await other.client.rpc('create_bot', { _username, _name: 'Tea' })
      const { data: chat } = await me.client.rpc('bot_open_chat', { _username })
      return { bot: made[0].bot_id as string, chat: chat as string }
    },
    shut: ({ other }, { bot }) => other.client.rpc('bot_set_status', { _bot: bot, _status: 'paused' }),
    again: 'same',
    make: ({ at, id, words }) => sendToBot(at.chat, { id, content: words, replyToId: null }),
    change: ({ row, words, seen }) =>
      changeMyWords(
        row.id,
        words,
        seen.map(({ body = '' }) => body),
      ),
  }),
]
