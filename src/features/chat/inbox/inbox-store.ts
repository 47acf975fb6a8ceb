import { within, withinOurs } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMuted } from '@/features/circles/circle-mutes'
import { previewOf } from '@/ui/chat/preview'
import { forgetDeleted, wasCleared } from '../thread/thread-store'
import type { Chat, Move } from './inbox-rules'

type Row = Awaited<ReturnType<typeof readRows>> extends Answer<(infer One)[]> ? One : never

const readRows = () => ask(backend.rpc('inbox_rows'))

export async function loadChats(uid: string): Promise<Answer<Chat[]>> {
  const read = await readRows()
  // An older server doesn't say up to when one was deleted.
  if (read.state === 'ready')
    void forgetDeleted(
      uid,
      new Map(read.value.flatMap(({ id, kind, cleared_at }) => (kind === 'dm' ? [[id, cleared_at]] : []))),
    )
  if (read.state !== 'ready') return read
  return {
    state: 'ready',
    value: await withoutCleared(
      uid,
      read.value.map((row) => chatOf(row, uid)),
    ),
  }
}

/** Without the last words of those that were cleared on this phone. Where there are none, it is the same list. */
export async function withoutCleared(uid: string, chats: Chat[]): Promise<Chat[]> {
  const isCleared = await Promise.all(
    chats.map(({ kind, id, last, lastAt }) => last !== null && wasCleared({ uid, kind, id }, lastAt)),
  )
  return isCleared.includes(true) ? chats.map((chat, at) => (isCleared[at] ? { ...chat, last: null } : chat)) : chats
}

function chatOf(row: Row, uid: string): Chat {
  const isCircle = row.kind === 'circle'
  const said = previewOf(row.last_body, row.last_media_url)
  const sender = row.last_sender_id === uid ? 'You' : row.last_sender_name
  return {
    id: row.id,
    kind: isCircle ? 'circle' : 'dm',
    title: row.title || (row.peer_id ? 'Someone' : 'Conversation'),
    subtitle: isCircle ? 'circle' : row.peer_id ? `@${row.username || 'unknown'}` : '',
    avatarUrl: row.avatar_url,
    avatarMark: row.avatar_mark,
    peerId: row.peer_id,
    username: row.username,
    // What nobody sent is the host's.
    last: !isCircle || !said ? said : sender ? `${within(sender)}: ${said}` : withinOurs(said),
    lastAt: row.last_message_at,
    unread: row.unread,
    mentions: row.mentions,
    muted: isMuted(row.muted_until),
    pinnedAt: row.pinned_at,
    isArchived: row.is_archived,
  }
}

const BEFORE_ANY = new Date(0).toISOString()

/** Pins a chat, archives it, or neither. What comes while it is being archived was never seen, and brings it back. */
export function moveChat(uid: string, { kind, id, lastAt }: Chat, move: Move): Promise<Answer<unknown>> {
  const now = new Date().toISOString()
  const row = {
    user_id: uid,
    kind,
    target_id: id,
    pinned_at: move === 'pin' ? now : null,
    archived_at: move === 'archive' ? (lastAt ?? BEFORE_ANY) : null,
  }
  const write = () => backend.from('chat_list_prefs').upsert(row, { onConflict: 'user_id,kind,target_id' })
  return surely(`chat list ${id}`, () => ask(write().select('target_id').single()))
}
