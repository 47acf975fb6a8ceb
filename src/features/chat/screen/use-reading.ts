import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { fieldInUse } from '@/platform/keyboard'
import type { TalkListRef } from '@/ui/chat/talk-list'
import { warn } from '@/ui/haptics'
import type { ThreadKey } from '../thread/chat-message'
import { reach, reachBack } from '../thread/jump'
import type { ThreadState } from '../thread/thread-store'
import { MANY_UNREAD, meantFor, type OpenedAt, unreadAt } from '../thread/unread'
import { say } from '../told'

const LIT_MS = 1700
/** What was loaded on the way must stand in the list first. */
const DRAWN_MS = 80
/** What takes longer is told. */
const SAID_AFTER_MS = 600

type Asked = {
  thread: ThreadKey | null
  shown: ThreadState
  /** Up to when one had read the thread; undefined until the server has told it. */
  readAt: string | null | undefined
  /** One's own name in a circle. */
  username: string | undefined
  list: RefObject<TalkListRef | null>
  /** The message that a link leads to. */
  focus: string | undefined
}

/** Apart from the hook: it would draw all messages anew whenever the list is drawn. */
const movesIn = (list: RefObject<TalkListRef | null>) => list.current?.moves()

/**
 * Where one reads in a thread: what was new when it was opened, which stays so for the whole visit, and the messages that one
 * is led to.
 */
export function useReading({ thread, shown, readAt, username, list, focus }: Asked) {
  const place = thread ? `${thread.id}:${thread.channelId}` : ''
  const [last, setLast] = useState<(OpenedAt & { place: string }) | null>(null)
  const opened = last?.place === place ? last : null
  if (!opened && thread && shown.isFresh && readAt !== undefined) {
    const newest = shown.messages.findLast(({ sending }) => !sending)?.createdAt ?? null
    setLast({ place, readAt, newest })
    // Whoever only looks into another channel has read what was new here.
  } else if (thread && last && !opened) setLast(null)
  const uid = thread?.uid ?? ''
  const unread = opened ? unreadAt(shown.messages, uid, opened) : []

  const [lit, setLit] = useState<{ id: string } | null>(null)
  useEffect(() => {
    if (!lit) return
    const timer = setTimeout(() => setLit(null), LIT_MS)
    return () => clearTimeout(timer)
  }, [lit])
  const sought = useRef('')
  const leadTo = async (id: string) => {
    sought.current = id
    const moves = movesIn(list)
    const field = fieldInUse()
    const notice = setTimeout(() => say('Looking for that message…'), SAID_AFTER_MS)
    const problem = thread && (await reach(thread, id))
    clearTimeout(notice)
    // Whoever has gone on meanwhile, to another message, up the talk or into a field, isn't fetched away from there.
    const now = fieldInUse()
    if (sought.current !== id || movesIn(list) !== moves || (now !== null && now !== field)) return
    if (problem) {
      warn()
      return say(problem)
    }
    setTimeout(() => {
      list.current?.toRow(id, 0.4)
      setLit({ id })
    }, DRAWN_MS)
  }
  const jumpTo = (id: string) => void leadTo(id)

  // A link's message is led to once; else one begins at the first of many new ones, unless one has begun to read further up
  // while they were on their way.
  const [wanted, setWanted] = useState(focus)
  const begin = useEffectEvent((isReading: boolean) => {
    if (wanted) jumpTo(wanted)
    else if (unread[0] && unread.length >= MANY_UNREAD && !isReading) list.current?.toRow(unread[0].id, 0.08)
    setWanted(undefined)
  })
  // Of very many, the first ones stand above the newest page.
  const loadUnread = useEffectEvent(async () => {
    if (thread && opened?.readAt && !wanted && unread.length > 0) await reachBack(thread, opened.readAt)
  })
  const openedPlace = opened?.place
  useEffect(() => {
    if (!openedPlace) return
    let here = true
    // The older ones that come now move the list by themselves.
    const isReading = list.current?.isNearEnd() === false
    void loadUnread().then(() => setTimeout(() => here && begin(isReading), DRAWN_MS))
    return () => {
      here = false
    }
  }, [openedPlace, list])

  const [visited, setVisited] = useState<readonly string[]>([])
  const meant = username ? meantFor(unread, shown.messages, { uid, username }) : []
  const left = meant.filter(({ id }) => !visited.includes(id))
  const onNext = () => {
    const [next] = left
    if (!next) return
    setVisited([...visited, next.id])
    jumpTo(next.id)
  }
  return { isOpened: !!opened, unread, lit: lit?.id ?? null, jumpTo, mentions: { left: left.length, onNext } }
}
