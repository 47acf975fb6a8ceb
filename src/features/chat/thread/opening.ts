import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Person } from '@/core/data/people'
import { isId } from '@/core/ids'
import { asRole, type CircleMember, type CircleRole, membersOf } from '@/features/circles/members/members-store'
import type { ChatKind, ChatMessage } from './chat-message'
import { messageOf } from './rows'

export type Channel = {
  id: string
  name: string
  topic: string | null
  /** Up to when one had read it. */
  readAt: string | null
  unread: number
  mentions: number
}

/** What a chat shows besides its messages. */
export type Opening = {
  title: string | null
  readAt: string | null
  /** Messages of this chat that one has hidden, and those that staff took down. */
  outOfSight: string[]
  /** When an account's end last took messages out of the chat; an older server doesn't say. */
  thinnedAt?: string | null
  /** The other one of two; null once their account is gone. */
  peer: { id: string; name: string; username: string; avatarUrl: string | null; avatarMark: string | null } | null
  peerReadAt: string | null
  /** One has blocked them. */
  isBlocked: boolean
  role: CircleRole
  /** From when on one reads the messages, where that isn't their beginning: one came to the circle, or deleted the chat. */
  historyFrom: string | null
  mutedUntil: string | null
  members: CircleMember[]
  /** The general one first. */
  channels: Channel[]
  /** The newest pin first, of all channels. */
  pins: ChatMessage[]
}

type Row = Record<string, unknown>
type MemberRow = Person & { role: string }
type ChannelRow = {
  id: string
  name: string
  topic: string | null
  read_at: string | null
  unread: number
  mentions: number
}

/** Null: the person isn't in this chat, or no longer. */
export async function readOpening(kind: ChatKind, id: string): Promise<Answer<Opening | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const answer = await ask(backend.rpc('chat_opening', { _kind: kind, _id: id }))
  return mapAnswer(answer, ([row]) => (row ? openingOf(row) : null))
}

function openingOf(row: Row): Opening {
  const peer = row.peer as Person | null
  const members = (row.members ?? []) as MemberRow[]
  return {
    title: row.title as string | null,
    readAt: row.read_at as string | null,
    outOfSight: [...((row.hidden ?? []) as string[]), ...((row.removed ?? []) as string[])],
    thinnedAt: row.thinned_at as string | null | undefined,
    peer: peer && {
      id: peer.id,
      name: peer.display_name || peer.username,
      username: peer.username,
      avatarUrl: peer.avatar_url,
      avatarMark: peer.avatar_mark ?? null,
    },
    peerReadAt: row.peer_read_at as string | null,
    isBlocked: row.is_blocked === true,
    role: asRole(row.role),
    historyFrom: row.history_from as string | null,
    mutedUntil: row.muted_until as string | null,
    members: membersOf(members.map(({ role, ...users }) => ({ role, users }))),
    channels: ((row.channels ?? []) as ChannelRow[]).map(({ read_at, ...channel }) => ({
      ...channel,
      readAt: read_at,
    })),
    pins: ((row.pins ?? []) as Row[]).map(messageOf),
  }
}

/** What stands in no channel is shown in this one. */
export const generalOf = (channels: readonly Channel[]): Channel | undefined =>
  channels.find(({ name }) => name === 'general') ?? channels[0]
