import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { callOver } from '@/core/data/write-over'
import { makeFileSigner } from '@/core/files/signed-files'
import { COLUMNS, type MessageRow, messageOf } from './message-rows'
import { MOST, type Talk, withChanges } from './talk-rules'

/** Photos and files that bots have sent. */
export const botFiles = makeFileSigner('bot-media')

const NOTHING: Talk = { messages: [], until: null }

const readRows = async (by: 'created_at' | 'changed_at', chatId: string, after: string | null) => {
  let query = backend.from('bot_messages').select(COLUMNS).eq('chat_id', chatId)
  if (after) query = query.gt(by, after)
  const answer = await ask(query.order(by, { ascending: false }).order('id').limit(MOST))
  return mapAnswer(answer, (rows) => (rows as MessageRow[]).map(messageOf))
}

/** A chat's newest messages. */
export const loadTalk = async (chatId: string): Promise<Answer<Talk>> =>
  mapAnswer(await readRows('created_at', chatId, null), (messages) => withChanges(NOTHING, messages))

/**
 * What has changed since a chat was read, to be laid into what it is by the time of the answer; null where nothing has. After more changes than one answer
 * holds the chat is read anew.
 */
export async function loadNews(chatId: string, until: string | null): Promise<Answer<((talk: Talk) => Talk) | null>> {
  const news = await readRows('changed_at', chatId, until)
  if (news.state !== 'ready') return news
  if (news.value.length === 0) return { state: 'ready', value: null }
  const lay = (talk: Talk) => withChanges(talk, news.value)
  if (news.value.length < MOST) return { state: 'ready', value: lay }
  return mapAnswer(
    await loadTalk(chatId),
    ({ messages }) =>
      (talk: Talk) =>
        withChanges(lay(talk), messages),
  )
}

/** Words that one sends to a bot. With the same id they are one message, however often they are sent. */
export type Outgoing = { id: string; content: string; replyToId: string | null }

export async function sendToBot(chatId: string, { id, content, replyToId }: Outgoing): Promise<Answer<unknown>> {
  const words = { _chat: chatId, _body: content, _id: id, ...(replyToId && { _reply_to: replyToId }) }
  const answer = await ask(backend.rpc('bot_send', words))
  if (answer.state === 'ready') changed('bot_messages')
  return answer
}

/** Words that another phone has put there since stay, unless the person has `seen` them. */
export const changeMyWords = (id: string, words: string, seen: readonly string[]): Promise<Answer<unknown>> =>
  callOver(
    'bot_messages',
    id,
    { body: words },
    seen.map((body) => ({ body })),
    () => surely(`bot message ${id}`, () => ask(backend.rpc('bot_edit_mine', { _message: id, _body: words }))),
  )

/** A press on a button. With the same id it is one, however often it is sent. */
export type Press = { id: string; messageId: string; data: string }

export const pressButton = ({ id, messageId, data }: Press): Promise<Answer<unknown>> =>
  surely(`bot press ${id}`, () => ask(backend.rpc('bot_press', { _message: messageId, _data: data, _id: id })))

const BUSY = { typing: 'typing…', upload_photo: 'sending a photo…', upload_document: 'sending a file…' }

export type Live = {
  /** What the bot is busy with, in words. */
  busy: string | null
  /** To buttons that were pressed. Each is told once. */
  answers: { messageId: string; data: string; text: string | null; isAlert: boolean }[]
}

type LiveRow = {
  typing?: string | null
  answers?: { message_id: string; data: string; text: string | null; show_alert: boolean }[]
}

export async function loadLive(chatId: string): Promise<Answer<Live>> {
  const answer = await ask(backend.rpc('bot_chat_live', { _chat: chatId }))
  // Its maker may have deleted the bot.
  if (answer.state === 'ready' && !answer.value) return failed('gone')
  return mapAnswer(answer, (row) => {
    const { typing, answers = [] } = row as LiveRow
    return {
      busy: BUSY[typing as keyof typeof BUSY] ?? null,
      answers: answers.map(({ message_id, data, text, show_alert }) => ({
        messageId: message_id,
        data,
        text: text?.trim() ? text : null,
        isAlert: show_alert,
      })),
    }
  })
}
