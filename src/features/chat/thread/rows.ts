import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { anyTable } from '@/core/data/backend'
import type { TableName } from '@/core/data/changed'
import { isMissing } from '@/core/data/missing'
import { type Person, withMarks } from '@/core/data/people'
import { joined } from '@/core/joins'
import { HOST_ID } from '@/features/circles/host/host-rules'
import type { ChatKind, ChatMessage, ThreadKey } from './chat-message'

type Tables = { messages: TableName; chat: string; reactions: TableName }

/** Where each kind of chat keeps its rows, and the column that names the chat. */
export const TABLES: Record<ChatKind, Tables> = {
  circle: { messages: 'circle_messages', chat: 'circle_id', reactions: 'circle_message_reactions' as TableName },
  dm: { messages: 'messages' as TableName, chat: 'conversation_id', reactions: 'message_emoji_reactions' as TableName },
}

/** What every message's row has, and a write answers with. */
export const OWN_COLUMNS =
  'id,user_id,content,media_url,view_once,viewed_at,reply_to_message_id,created_at,edited_at,changed_at,deleted_at'.split(
    ',',
  )
const QUOTED = 'id, user_id, content, media_url, view_once, created_at, deleted_at'

/** What the server told that it doesn't have. */
const lacking = new Set<string>()

/** What cards of other features want to have read along with a circle's messages. */
const cardColumns = (): string[] =>
  joined('cards')
    .flatMap((cards) => Object.values(cards['chat message'] ?? {}).flatMap(({ columns }) => columns ?? []))
    .filter((columns) => !lacking.has(columns))

/** A chat can be read also where the server lacks the table of a card. */
async function withCards(read: Parameters<typeof withMarks>[0]) {
  while (true) {
    const answer = await withMarks(read)
    const said = isMissing(answer.error) ? (answer.error?.message ?? '') : ''
    const missing = cardColumns().find((columns) => said.includes(columns.split('(')[0] ?? columns))
    if (!missing) return answer
    lacking.add(missing)
  }
}

function columnsOf(kind: ChatKind, mark: string): string {
  const { messages, reactions } = TABLES[kind]
  const person = `id, username, display_name, avatar_url${mark}`
  return [
    ...OWN_COLUMNS,
    `reactions:${reactions}(user_id, emoji, created_at)`,
    `quoted:${messages}!${QUOTE_KEYS[kind]}(${QUOTED})`,
    `author:users(${person})`,
    ...(kind === 'circle' ? ['channel_id, pinned_at, bot_payload', ...cardColumns()] : []),
  ].join(',')
}

const QUOTE_KEYS: Record<ChatKind, string> = {
  circle: 'circle_messages_reply_to_message_id_circle_id_fkey',
  dm: 'messages_reply_to_message_id_conversation_id_fkey',
}

type Row = Record<string, unknown>
type Reaction = { user_id: string; emoji: string; created_at?: string }
const text = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** A message out of its row, however it came: read, told live or answered. */
export function messageOf(row: Row): ChatMessage {
  const reactions = [...((row.reactions ?? []) as Reaction[])].sort((a, b) =>
    (a.created_at ?? '') < (b.created_at ?? '') ? -1 : 1,
  )
  return {
    id: String(row.id),
    // What its writer doesn't stand with is the host's: messages go with their writer's account.
    userId: text(row.user_id) ?? HOST_ID,
    content: text(row.content) ?? '',
    mediaUrl: text(row.media_url),
    viewOnce: row.view_once === true,
    viewedAt: text(row.viewed_at),
    replyToId: text(row.reply_to_message_id),
    createdAt: text(row.created_at) ?? '',
    editedAt: text(row.edited_at),
    pinnedAt: text(row.pinned_at),
    reactions: reactions.map(({ user_id, emoji }) => ({ userId: user_id, emoji })),
    row,
  }
}

const quotes = new WeakMap<Row, ChatMessage>()

/** The message that one answers, as it was read along with it; null where it is gone. */
export function quoteOf({ row }: ChatMessage): ChatMessage | null {
  const quoted = row.quoted as Row | null | undefined
  if (!quoted || quoted.deleted_at) return null
  const known = quotes.get(quoted) ?? messageOf(quoted)
  quotes.set(quoted, known)
  return known
}

/** Its writer, as far as that was read along with it. */
export const authorOf = ({ row }: ChatMessage) => (row.author as Person | null | undefined) ?? null

type Wanted = {
  /** Of this moment or before it. Messages written together share theirs, so what is known already comes again. */
  until?: string
  since?: string
  changedSince?: string
  most: number
}

/** A thread's newest messages that are wanted, oldest first. */
export async function readMessages(
  key: ThreadKey,
  { until, since, changedSince, most }: Wanted,
): Promise<Answer<ChatMessage[]>> {
  const { messages, chat } = TABLES[key.kind]
  const read = (mark: string) => {
    let query = anyTable(messages).select(columnsOf(key.kind, mark)).eq(chat, key.id)
    if (key.channelId) {
      const ofChannel = `channel_id.eq.${key.channelId}`
      query = key.isGeneral ? query.or(`${ofChannel},channel_id.is.null`) : query.eq('channel_id', key.channelId)
    }
    if (changedSince) query = query.gte('changed_at', changedSince).order('changed_at', { ascending: false })
    else query = query.is('deleted_at', null)
    if (until) query = query.lte('created_at', until)
    if (since) query = query.gte('created_at', since)
    return query.order('created_at', { ascending: false }).order('id', { ascending: false }).limit(most)
  }
  const answer = await ask<Row[]>(withCards(read) as never)
  return mapAnswer(answer, (rows) => rows.map(messageOf).reverse())
}
