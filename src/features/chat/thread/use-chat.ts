import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import type { RowChange } from '@/core/data/live'
import { useKeptText } from '@/core/data/use-kept-text'
import { useLoad } from '@/core/data/use-load'
import { mentionsUser } from '@/features/circles/chat/mentions'
import type { ChatKind, ThreadKey } from './chat-message'
import { type Channel, generalOf, type Opening, readOpening } from './opening'
import { makeMarks } from './read-marks'
import { listenToChat } from './thread-live'
import { clearChat, closeThread, forgetUntil, setOutOfSight, setThinned, shownOf } from './thread-store'

const FOLLOWS = [
  'circles',
  'circle_members',
  'circle_channels',
  'circle_mutes',
  'conversation_members',
  'blocks',
  'users',
  'message_hidden',
] as const

/** What makes it load anew comes in groups, such as changed pins. */
const SOON_MS = 400

/**
 * What a chat shows besides its messages, and which of its threads is open. The phone keeps both: without a network a
 * circle's chat so finds the channel whose messages it has. `wanted` is the channel that a link names; null: its message stands
 * in none, as older ones do.
 */
export function useChat(uid: string, kind: ChatKind, id: string, wanted?: string | null) {
  const load = useLoad(
    uid && id ? `chat:${uid}:${kind}:${id}` : null,
    () => readOpening(kind, id),
    FOLLOWS,
    `chat-opening:${kind}-${id}`,
  )
  const opening = load.data?.state === 'ready' ? load.data.value : null
  // One that was closed to them may have opened since: the server says so first.
  const isClosed = load.data?.state === 'ready' && !opening && (load.fresh || load.failed)
  const show = (update: (now: Opening) => Partial<Opening>) =>
    load.change((now) => withValue(now, (value) => value && { ...value, ...update(value) }))

  const [lastChannel, keepChannel] = useKeptText(`wendlow:chat:channel:${id}:${uid}`)
  const [chosen, setChosen] = useState<string | null>(null)
  const channels = opening?.channels ?? []
  const general = generalOf(channels)
  const open = (one: string | null | undefined) => channels.find((channel) => channel.id === one)
  const channel = open(chosen) ?? open(wanted) ?? (wanted === null ? null : open(lastChannel)) ?? general ?? null

  const outOfSight = opening?.outOfSight
  useEffect(() => {
    if (outOfSight) setOutOfSight({ uid, kind, id }, outOfSight)
  }, [uid, kind, id, outOfSight])
  const thinnedAt = opening?.thinnedAt
  useEffect(() => {
    if (thinnedAt !== undefined) setThinned({ uid, kind, id }, thinnedAt)
  }, [uid, kind, id, thinnedAt])
  // Deleted on another phone, and back since.
  const deletedAt = kind === 'dm' ? opening?.historyFrom : null
  useEffect(() => {
    if (deletedAt) void forgetUntil({ uid, kind, id }, deletedAt)
  }, [uid, kind, id, deletedAt])
  useEffect(() => {
    if (isClosed) void closeThread({ uid, kind, id })
  }, [uid, kind, id, isClosed])

  /** By message, as which it was pinned. */
  const heardPins = useRef(new Map<string, string | null>())
  const heard = (change: RowChange | null) => {
    if (!change) return load.fresh && void load.reload()
    const { table, event, row } = change
    const at = (row.channel_id as string | null) ?? general?.id
    if (table === 'conversation_members') {
      if (row.user_id !== uid) show(() => ({ peerReadAt: (row.last_read_at as string | null) ?? null }))
    } else if (kind === 'circle' && event === 'UPDATE') {
      const pinned = row.pinned_at && !row.deleted_at ? `${row.content ?? ''}` : null
      const shown = opening?.pins.find((one) => one.id === row.id)?.content ?? null
      // What is being read at this moment may still hold what was heard before.
      const isNews = heardPins.current.has(`${row.id}`) && heardPins.current.get(`${row.id}`) !== pinned
      heardPins.current.set(`${row.id}`, pinned)
      // One that was taken back may have counted as new in its channel.
      const isLess = row.deleted_at && at !== channel?.id
      if (pinned !== shown || isNews || isLess) opensAnew.soon(load.reload)
    } else if (kind === 'circle' && event === 'INSERT' && row.user_id !== uid) {
      const isKnown = (at === general?.id || !!open(at)) && opening?.members.some((member) => member.id === row.user_id)
      const isElsewhere = at !== channel?.id
      // It came while the chat was first read, or its channel or its writer did since. A host isn't among the members. Whether an
      // answer is one to the reader, the server knows.
      const isUnclear = !isKnown || (isElsewhere && !!row.reply_to_message_id)
      if (!load.data || (opening && row.user_id && isUnclear)) return opensAnew.soon(load.reload)
      const me = opening?.members.find((member) => member.id === uid)?.username
      const isMeant = mentionsUser(row.content as string | null, me)
      // Nor does the server count what a host says.
      if (isElsewhere && row.user_id) show((now) => ({ channels: withOneMore(now.channels, at, isMeant) }))
    }
  }
  const [opensAnew] = useState(makeSoon)
  const hear = useEffectEvent(heard)
  useEffect(() => {
    if (!uid) return
    const stop = listenToChat({ uid, kind, id }, (change) => hear(change))
    return () => {
      stop()
      opensAnew.stop()
    }
  }, [uid, kind, id, opensAnew])

  // A circle's messages wait for its channels; where these can't be read, all of them are shown.
  const isSettled = kind === 'dm' || (lastChannel !== undefined && !!opening)
  const thread: ThreadKey = {
    uid,
    kind,
    id,
    channelId: channel?.id ?? null,
    ...(channel && channel === general && { isGeneral: true }),
  }
  const switchChannel = (to: string) => {
    setChosen(to)
    keepChannel(to)
    // What one has read until now isn't new when one comes back to it.
    const { isFresh, messages } = shownOf(thread)
    const seen = (isFresh && messages.findLast(({ sending }) => !sending)?.createdAt) || ''
    const left = (one: Channel) =>
      one.id === channel?.id && seen > (one.readAt ?? '') ? { ...one, readAt: seen, unread: 0, mentions: 0 } : one
    show((now) => ({ channels: now.channels.map(left) }))
  }
  return {
    load,
    opening,
    isClosed,
    thread: isSettled ? thread : null,
    channel,
    show,
    /** Clears the chat on this phone. What went out of sight with it isn't new in any channel. */
    async clear() {
      const before = new Map(channels.map((one) => [one.id, one]))
      const until = await clearChat({ uid, kind, id })
      if (kind === 'dm' || !until) return
      makeMarks({ uid, kind, id, channelId: null }).saw(until)
      // What came since the press is new all the same.
      const since = (one: Channel, count: 'unread' | 'mentions') =>
        Math.max(0, one[count] - (before.get(one.id)?.[count] ?? 0))
      show((now) => ({
        channels: now.channels.map((one) => ({
          ...one,
          unread: since(one, 'unread'),
          mentions: since(one, 'mentions'),
        })),
      }))
    },
    switchChannel,
    /** Opens one that was just made. What is written from now on belongs there, so it doesn't wait for the list. */
    openNew(made: Pick<Channel, 'id' | 'name' | 'topic'>) {
      const added = { ...made, readAt: null, unread: 0, mentions: 0 }
      show(({ channels }) => ({ channels: [...channels.filter(({ id }) => id !== made.id), added] }))
      switchChannel(made.id)
    },
  }
}

const withOneMore = (channels: Channel[], id: string | undefined, isMeant: boolean): Channel[] =>
  channels.map((one) =>
    one.id === id ? { ...one, unread: one.unread + 1, mentions: one.mentions + Number(isMeant) } : one,
  )

function makeSoon() {
  let waiting: ReturnType<typeof setTimeout> | undefined
  return {
    soon(run: () => unknown) {
      clearTimeout(waiting)
      waiting = setTimeout(run, SOON_MS)
    },
    stop: () => clearTimeout(waiting),
  }
}
