import { type Answer, ask, failed, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { asBotCategory, type BotCategory } from './categories'
import type { Bot, DirectoryBot } from './maker-records'

const COLUMNS =
  'id, username, name, description, token_prefix, webhook_url, webhook_paused_at, status, stopped_reason, listed_requested_at, listed_category, listed_at, listing_note'

/** The person's own bots, oldest first. */
export async function loadMyBots(userId: string): Promise<Answer<Bot[]>> {
  const read = backend.from('bots').select(COLUMNS).eq('owner_id', userId).order('created_at').order('id')
  return mapAnswer(await ask(read), (rows) =>
    rows.map((row) => ({
      id: row.id,
      username: row.username,
      name: row.name,
      description: row.description,
      tokenPrefix: row.token_prefix,
      webhookUrl: row.webhook_url,
      webhookPausedAt: row.webhook_paused_at,
      status: row.status as Bot['status'],
      stoppedReason: row.stopped_reason,
      requestedAt: row.listed_requested_at,
      category: asBotCategory(row.listed_category),
      listedAt: row.listed_at,
      note: row.listing_note,
    })),
  )
}

/** The bots that were looked over, in the server's order. */
export async function loadDirectory(): Promise<Answer<DirectoryBot[]>> {
  return mapAnswer(await ask(backend.rpc('bot_directory')), (rows) =>
    rows.map(({ username, name, description, owner_name, category }) => ({
      username,
      name,
      description,
      ownerName: owner_name,
      category: asBotCategory(category),
    })),
  )
}

/**
 * Whatever came of it, the bots on the screen are asked for again: with a lost answer the server may have done it all the same,
 * and a refusal can mean that a bot was stopped, or deleted on another phone. One that was deleted takes its chats with it.
 */
async function told<T>(request: Promise<Answer<T>>): Promise<Answer<T>> {
  const answer = await request
  changed('bots', 'bot_chats')
  return answer
}

/** Sends what others can see, once its writer has agreed to the guidelines. */
export type Send = <T>(write: () => Promise<Answer<T>>) => Promise<Answer<T>>

/** Waits, once a change is stored, until the bots on the screen show it. */
export type UntilShown = <T>(write: Promise<Answer<T>>) => Promise<Answer<T>>

export type NewBot = { username: string; name: string; description: string }
export type Token = { botId: string; token: string }

/**
 * Makes a bot, and gives its first token, which nobody can ask for later. Sent again with the same id, after a lost answer,
 * it gives that bot a new one.
 */
export async function createBot(id: string, bot: NewBot): Promise<Answer<Token>> {
  const answer = await told(
    ask(
      backend.rpc('create_bot', {
        _username: bot.username.trim().toLowerCase(),
        _name: bot.name,
        _description: bot.description || undefined,
        _id: id,
      }),
    ),
  )
  if (answer.state !== 'ready') return answer
  const made = answer.value[0]
  return made ? { state: 'ready', value: { botId: made.bot_id, token: made.token } } : failed('refused')
}

const toldOf = <T>(botId: string, write: () => Response<T>) => told(surely(`bot ${botId}`, () => ask(write())))

/** The old token stops working at once. One whose answer got lost has ended, too: it is made once more. */
export const newToken = async (botId: string): Promise<Answer<Token>> =>
  mapAnswer(await toldOf(botId, () => backend.rpc('bot_new_token', { _bot: botId })), (token) => ({ botId, token }))

export const setBotStatus = (botId: string, status: 'active' | 'paused' | 'revoked') =>
  toldOf(botId, () => backend.rpc('bot_set_status', { _bot: botId, _status: status }))

export const deleteBot = (botId: string) => toldOf(botId, () => backend.rpc('bot_delete', { _bot: botId }))

/** Asks for a place in the directory, or for a change of it. */
export function requestListing(botId: string, category: BotCategory, description: string) {
  const request = { _bot: botId, _category: category, _description: description.trim() }
  return toldOf(botId, () => backend.rpc('bot_request_listing', request))
}

export const withdrawListing = (botId: string) =>
  toldOf(botId, () => backend.rpc('bot_withdraw_listing', { _bot: botId }))

/** Names as people type them: " @Mood_Helper_Bot". */
const typedName = (username: string) => username.trim().toLowerCase().replace(/^@/, '')

/** The chat with a bot, which is begun where there is none: its id. From then on the bot can write to the person. */
export async function openBotChat(username: string): Promise<Answer<string>> {
  const bot = { _username: typedName(username) }
  const answer = await surely(`chat with ${bot._username}`, () => ask(backend.rpc('bot_open_chat', bot)))
  if (answer.state === 'ready') changed('bot_chats')
  return answer
}
