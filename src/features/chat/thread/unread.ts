import { mentionsUser } from '@/features/circles/chat/mentions'
import { HOST_ID } from '@/features/circles/host/host-rules'
import type { ChatMessage } from './chat-message'

/** So many, and one begins to read at the first of them. */
export const MANY_UNREAD = 8

/** Up to when somebody had read when they opened a chat, and its newest message at that moment. */
export type OpenedAt = { readAt: string | null; newest: string | null }

/** What others had written by then and one hadn't read. What comes while one watches isn't counted. */
export function unreadAt(messages: readonly ChatMessage[], uid: string, { readAt, newest }: OpenedAt): ChatMessage[] {
  if (!readAt || !newest) return []
  return messages.filter(
    ({ userId, createdAt, sending }) =>
      !sending && userId !== uid && userId !== HOST_ID && createdAt > readAt && createdAt <= newest,
  )
}

/** Among many unread messages of a circle, those that name somebody or answer them. */
export function meantFor(
  unread: readonly ChatMessage[],
  messages: readonly ChatMessage[],
  { uid, username }: { uid: string; username: string },
): ChatMessage[] {
  if (unread.length < MANY_UNREAD) return []
  const own = new Set(messages.flatMap(({ id, userId }) => (userId === uid ? id : [])))
  return unread.filter(({ content, replyToId }) => mentionsUser(content, username) || own.has(replyToId ?? ''))
}
