import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import type { BotChat } from '../records'

/** The person's chats with bots, the one with the newest message first. */
export async function loadBotChats(): Promise<Answer<BotChat[]>> {
  const answer = await ask(backend.rpc('my_bot_chats'))
  return mapAnswer(answer, (rows) =>
    rows.map((row) => ({
      chatId: row.chat_id,
      botId: row.bot_id,
      username: row.username,
      name: row.name,
      ownerName: row.owner_name,
      muted: row.muted,
      blocked: row.blocked,
      lastBody: row.last_body,
      lastFromBot: row.last_from_bot ?? false,
      lastAt: row.last_at,
      unread: row.unread,
    })),
  )
}

export async function setBotChat(
  chatId: string,
  changes: Partial<Pick<BotChat, 'muted' | 'blocked'>>,
): Promise<Answer<unknown>> {
  const choice = { _chat: chatId, _muted: changes.muted, _blocked: changes.blocked }
  // Blocking doesn't wait until the bot is muted.
  const about = `bot chat ${chatId} ${Object.keys(changes)}`
  const answer = await surely(about, () => ask(backend.rpc('bot_chat_set', choice)))
  if (answer.state === 'ready') changed('bot_chats')
  return answer
}

/** What the bot wrote up to then has been seen. The list of chats learns of it when it comes into view. */
export const markBotChatRead = (chatId: string, until: string): Promise<Answer<unknown>> =>
  ask(backend.rpc('bot_chat_set', { _chat: chatId, _read: true, _until: until }))
