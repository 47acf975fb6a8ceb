import { useIsFocused } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { changed, onChanged } from '@/core/data/changed'
import { failureWords } from '@/core/data/failure-words'
import { listenToRemovals, listenToRows } from '@/core/data/live'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { type Chat, type Filter, listed, MAX_PINS, type Move, moved } from './inbox-rules'
import { loadChats, moveChat, withoutCleared } from './inbox-store'

export const TOO_MANY_PINS = `You can pin up to ${MAX_PINS} chats.`
const FAILED = { too_many_pins: TOO_MANY_PINS, otherwise: "That didn't save. Try again." }

const SOON_MS = 250
/** While a chat lies over the list, several messages in a row are one change of it. */
const COVERED_MS = 600

const FOLLOWS = [
  'messages',
  'circle_messages',
  'message_hidden',
  'conversations',
  'conversation_members',
  'circles',
  'circle_members',
  'circle_channel_reads',
  'circle_mutes',
  'chat_list_prefs',
  'blocks',
] as const

/** The person's chats, new as long as they are looked at, and what is done with them in their list. */
export function useInbox(uid: string) {
  const load = useLoad(uid ? `chats:${uid}` : null, () => loadChats(uid), FOLLOWS, 'chats')
  const [filter, setFilter] = useState<Filter>('all')
  const { reload } = load
  useVisit(
    useCallback(() => {
      if (!uid) return
      // Both lines stand at about the same time, and again when the app comes back.
      let waiting: ReturnType<typeof setTimeout> | undefined
      const reloadSoon = () => {
        clearTimeout(waiting)
        waiting = setTimeout(reload, SOON_MS)
      }
      // The server tells of those messages alone that the person may read.
      const stop = listenToRows([{ table: 'messages' }, { table: 'circle_messages' }], {
        change: ({ table }) => changed(table),
        catchUp: reloadSoon,
      })
      const stopRemovals = listenToRemovals(undefined, reloadSoon)
      return () => {
        clearTimeout(waiting)
        stopRemovals()
        stop()
      }
    }, [uid, reload]),
  )
  // What is said and read in a chat that lies over the list stands there before one goes back, also without a network.
  const isCovered = !useIsFocused()
  useEffect(() => {
    if (!isCovered || !uid) return
    let waiting: ReturnType<typeof setTimeout> | undefined
    const stop = onChanged((tables) => {
      if (!FOLLOWS.some((table) => tables.has(table))) return
      clearTimeout(waiting)
      waiting = setTimeout(reload, COVERED_MS)
    })
    return () => {
      clearTimeout(waiting)
      stop()
    }
  }, [isCovered, uid, reload])

  const all = load.data?.state === 'ready' ? load.data.value : null
  // Without a network the list stays as it was read before a chat was cleared.
  const clear = useEffectEvent(async (chats: Chat[]) => {
    const left = await withoutCleared(uid, chats)
    if (left !== chats) load.change((now) => withValue(now, (newer) => (newer === chats ? left : newer)))
  })
  useEffect(() => {
    if (all && !isCovered) void clear(all)
  }, [all, isCovered])
  const pins = all?.filter(({ pinnedAt }) => pinnedAt).length ?? 0
  // What is said meanwhile stays.
  const put = ({ id, pinnedAt, isArchived }: Chat) =>
    load.change((now) =>
      withValue(now, (chats) => chats.map((one) => (one.id === id ? { ...one, pinnedAt, isArchived } : one))),
    )

  /** Shows it at once. Answers whether it was saved; if not, the person has read why. */
  const move = async (chat: Chat, to: Move): Promise<boolean> => {
    const refuse = (text: string) => {
      warn()
      toast.show({ text })
      return false
    }
    if (to === 'pin' && pins >= MAX_PINS) return refuse(TOO_MANY_PINS)
    put(moved(chat, to))
    const stored = await moveChat(uid, chat, to)
    if (stored.state === 'ready') return true
    put(chat)
    void load.reload()
    return refuse(failureWords(stored, FAILED))
  }
  return {
    load,
    isMissing: load.data?.state === 'missing',
    ...listed(all ?? [], filter),
    setFilter,
    canPin: pins < MAX_PINS,
    move,
  }
}
