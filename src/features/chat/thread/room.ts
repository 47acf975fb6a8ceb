import { useCallback, useEffect, useState } from 'react'
import { enterRoom, type Room } from '@/core/data/live'
import { timeWords } from '@/core/date-words'
import { useVisit } from '@/core/use-visit'
import type { ChatMessage, ThreadKey } from './chat-message'
import { TABLES } from './rows'

const TYPING_MS = 2500
const TOLD_EVERY_MS = 1500

type Who = {
  /** Who is typing, the last one of several, and the newest message when they did. */
  typing: { userId: string; after: string } | null
  isPeerHere: boolean
  /** When they were last seen here, on this visit. */
  peerLeftAt: number | null
}
const NOBODY: Who = { typing: null, isPeerHere: false, peerLeftAt: null }

type Asked = {
  /** The other one of two, who in turn sees that one is here. */
  peerId: string | null
  /** A block between the two closes it. */
  isOpen: boolean
  newest: ChatMessage | undefined
}

/** Who else is in a chat just now and types. */
export function useRoom({ uid, kind, id }: Pick<ThreadKey, 'uid' | 'kind' | 'id'>, { peerId, isOpen, newest }: Asked) {
  const [who, setWho] = useState(NOBODY)
  const [line] = useState<{ room: Room | null; toldAt: number; newest: string }>({ room: null, toldAt: 0, newest: '' })
  useEffect(() => {
    line.newest = newest?.id ?? ''
  })

  useVisit(
    useCallback(() => {
      if (!uid || !isOpen) return
      let quiet: ReturnType<typeof setTimeout> | undefined
      const typing = ({ userId }: Record<string, unknown>) => {
        if (typeof userId !== 'string' || userId === uid) return
        clearTimeout(quiet)
        quiet = setTimeout(() => setWho((now) => ({ ...now, typing: null })), TYPING_MS)
        setWho((now) => ({ ...now, typing: { userId, after: line.newest } }))
      }
      const here = (present: ReadonlySet<string>) =>
        setWho((now) => {
          const isPeerHere = !!peerId && present.has(peerId)
          if (isPeerHere === now.isPeerHere) return now
          return { ...now, isPeerHere, peerLeftAt: isPeerHere ? null : Date.now() }
        })
      line.room = enterRoom(`room:${TABLES[kind].messages}:${id}`, uid, {
        hear: { typing },
        ...(peerId && { here }),
        // One has blocked the other, maybe on another phone: nobody is told any more who is here.
        closed: () => here(new Set()),
      })
      return () => {
        clearTimeout(quiet)
        line.room?.leave()
        line.room = null
        setWho(NOBODY)
      }
    }, [line, uid, kind, id, peerId, isOpen]),
  )
  /** Called at each key. */
  const tellTyping = () => {
    if (!line.room || Date.now() - line.toldAt <= TOLD_EVERY_MS) return
    line.toldAt = Date.now()
    line.room.send('typing', { userId: uid })
  }
  // What they were typing is there.
  const isSaid = newest?.userId === who.typing?.userId && newest?.id !== who.typing?.after
  return { ...who, typing: who.typing && !isSaid ? who.typing.userId : null, tellTyping }
}

/** "just now", "5m ago" or the time of day. */
export function lastSeen(at: number, now: number): string {
  const minutes = Math.floor((now - at) / 60_000)
  if (minutes < 1) return 'just now'
  return minutes < 60 ? `${minutes}m ago` : timeWords(new Date(at))
}

export type RoomNow = ReturnType<typeof useRoom>
