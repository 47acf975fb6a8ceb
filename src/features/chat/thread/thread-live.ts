import { changed, onChanged, type TableName } from '@/core/data/changed'
import { listenToRemovals, listenToRows, type RowChange } from '@/core/data/live'
import type { ThreadKey } from './chat-message'
import { messageOf, TABLES } from './rows'
import { refresh, take, threadsInView } from './thread-store'

type ChatKey = Pick<ThreadKey, 'uid' | 'kind' | 'id'>
/** Told null when the line stands again: something may have happened unheard. */
type Ear = (change: RowChange | null) => void

const chats = new Map<string, { ears: Set<Ear>; stop: () => void }>()
const placeOf = ({ uid, kind, id }: ChatKey) => `${uid}:${kind}:${id}`
const SOON_MS = 250

/**
 * Hears what happens in a chat for as long as something shows it; all who listen share one line. Its threads take what is
 * theirs by themselves.
 */
export function listenToChat(chat: ChatKey, ear: Ear = () => {}): () => void {
  const place = placeOf(chat)
  const known = chats.get(place) ?? listen(chat)
  chats.set(place, known)
  // The same function may listen twice.
  const own: Ear = (change) => ear(change)
  known.ears.add(own)
  return () => {
    if (!known.ears.delete(own) || known.ears.size > 0) return
    chats.delete(place)
    known.stop()
  }
}

function listen(chat: ChatKey) {
  const { messages, chat: column } = TABLES[chat.kind]
  const filter = `${column}=eq.${chat.id}`
  const ears = new Set<Ear>()
  let waiting: ReturnType<typeof setTimeout> | undefined
  let hasStood = false
  const refreshAll = () => {
    waiting = undefined
    for (const key of threadsInView(chat)) void refresh(key)
  }
  const members = 'conversation_members' as TableName
  const tables = [{ table: messages, filter }, ...(chat.kind === 'dm' ? [{ table: members, filter }] : [])]
  const stop = listenToRows(tables, {
    change(change) {
      if (change.table === messages && change.event !== 'DELETE') {
        for (const key of threadsInView(chat)) takeTold(key, change)
        // Nor do its words stay elsewhere on this phone, such as in the list of chats.
        if (change.row.deleted_at) changed(messages)
        // A row alone doesn't say who wrote it, what it answers or who likes it.
        waiting ??= setTimeout(refreshAll, SOON_MS)
      }
      for (const ear of ears) ear(change)
    },
    catchUp() {
      refreshAll()
      // At first whatever listens has only just loaded: to draw it anew would take its reader away from where they begin. With
      // one other person it must be known what they read until the line stood.
      if (hasStood || chat.kind === 'dm') for (const ear of ears) ear(null)
      hasStood = true
    },
  })
  // What is out of sight is told with the chat's opening.
  const stopRemovals = listenToRemovals(filter, () => {
    for (const ear of ears) ear(null)
    waiting ??= setTimeout(refreshAll, SOON_MS)
  })
  // What a tool has said here, such as a poll, shows also where no line stands.
  const stopFollowing = onChanged((tables) => {
    if (tables.has(messages)) waiting ??= setTimeout(refreshAll, SOON_MS)
  })
  return {
    ears,
    stop() {
      clearTimeout(waiting)
      stopFollowing()
      stopRemovals()
      stop()
    },
  }
}

function takeTold(key: ThreadKey, { event, row }: RowChange) {
  if (standsIn(key, row)) take(key, [messageOf(row)], { onlyKnown: event === 'UPDATE' })
}

/** Whether a circle's message belongs into this channel. */
export const standsIn = ({ channelId, isGeneral }: ThreadKey, row: Record<string, unknown>): boolean =>
  !channelId || row.channel_id === channelId || (!row.channel_id && !!isGeneral)
