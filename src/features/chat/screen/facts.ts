import { useMemo } from 'react'
import type { ChatFacts } from '@/core/chat-places'
import { HOST_ID, HOST_NAME } from '@/features/circles/host/host-rules'
import type { ChatKind, ChatMessage } from '../thread/chat-message'
import type { Opening } from '../thread/opening'
import { authorOf } from '../thread/rows'

type Asked = {
  uid: string
  kind: ChatKind
  id: string
  opening: Opening | null
  /** What the link told, until the chat itself has. */
  link: { title?: string; peerId?: string }
  channelId: string | null
  composer: ChatFacts['composer']
}

/**
 * What a chat tells everything that stands in it. It stays the same one until something of it changes, though the server tells it
 * again whenever somebody has read a message: with other facts each message is drawn anew.
 */
export function useFacts(asked: Asked): ChatFacts {
  const { composer, ...facts } = factsOf(asked)
  const told = JSON.stringify(facts)
  return useMemo(() => ({ ...(JSON.parse(told) as typeof facts), composer }), [told, composer])
}

/**
 * How everybody in a chat is called, those too who have left it but whose words are there. These, too, stay the same ones while
 * nobody new is among them: all that names people would be drawn anew with each page of older messages.
 */
export function useNames(
  facts: ChatFacts,
  messages: readonly ChatMessage[],
  pins: readonly ChatMessage[] | undefined,
): ReadonlyMap<string, string> {
  const told = useMemo(
    () => JSON.stringify([...namesOf(facts, [...(pins ?? []), ...messages])]),
    [facts, messages, pins],
  )
  return useMemo(() => new Map(JSON.parse(told)), [told])
}

function factsOf({ uid, kind, id, opening, link, channelId, composer }: Asked): ChatFacts {
  const peerId = opening ? (opening.peer?.id ?? null) : link.peerId || null
  return {
    uid,
    chat: kind === 'circle' ? { kind, id } : { kind, id, peerId, isBlocked: opening?.isBlocked ?? false },
    title: opening?.title || link.title || (kind === 'circle' ? 'Circle' : 'Conversation'),
    channelId,
    members: (opening?.members ?? []).map(({ id, displayName, username }) => ({ id, name: displayName, username })),
    role: opening?.role ?? 'member',
    composer,
  }
}

function namesOf({ chat, members, title }: ChatFacts, messages: readonly ChatMessage[]) {
  const names = new Map([[HOST_ID, HOST_NAME]])
  for (const message of messages) {
    const author = authorOf(message)
    if (author) names.set(author.id, author.display_name || author.username || 'Someone')
  }
  for (const { id, name } of members) names.set(id, name)
  if (chat.kind === 'dm' && chat.peerId) names.set(chat.peerId, title)
  return names
}
