import { useCallback, useState } from 'react'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { keptSession } from '@/core/session/kept-session'
import { useVisit } from '@/core/use-visit'
import { isInFront, onAppState } from '@/platform/app-state'
import type { ChatMessage, ThreadKey } from './chat-message'

const QUIET_MS = 1200
/** A mark that didn't get there goes out again, also when the chat was left: else it would count as unread. */
const AGAIN_MS = [2000, 8000, 30_000]

async function markRead({ uid, kind, id, channelId }: ThreadKey, until: string): Promise<boolean> {
  // Somebody else may have signed in since, who has read nothing.
  if ((await keptSession())?.user.id !== uid) return true
  const circle = { _circle: id, _channel: channelId, _until: until }
  const mark =
    kind === 'circle'
      ? ask(backend.rpc('mark_circle_read', circle))
      : ask(backend.rpc('mark_conversation_read', { c_id: id, _until: until }))
  const marked = (await mark).state === 'ready'
  if (marked)
    changed(...(kind === 'circle' ? (['circle_channel_reads'] as const) : (['messages', 'notifications'] as const)))
  return marked
}

/**
 * Marks a thread as read up to the newest message that was seen: at once what stood there, and what comes while one reads in
 * one go. Each mark goes to its own thread, wherever the person is by then.
 */
export function makeMarks(key: ThreadKey, mark = markRead) {
  let marked = ''
  let seen = ''
  let waiting: ReturnType<typeof setTimeout> | undefined
  let tries = 0
  const write = async () => {
    clearTimeout(waiting)
    waiting = undefined
    const until = seen
    if (until <= marked) return
    const before = marked
    marked = until
    const isMarked = await mark(key, until)
    if (!isMarked && marked === until) marked = before
    const again = isMarked ? undefined : AGAIN_MS[tries]
    tries = isMarked ? 0 : tries + 1
    if (again) waiting ??= setTimeout(write, again)
  }
  return {
    saw(newest: string) {
      if (newest <= seen && seen === marked) return
      seen = newest > seen ? newest : seen
      if (!marked) return void write()
      clearTimeout(waiting)
      waiting = setTimeout(write, QUIET_MS)
    },
    /** What was seen before one left counts. */
    leave: () => void write(),
  }
}

type Props = {
  thread: ThreadKey
  messages: readonly ChatMessage[]
  /** Up to where it was read before. */
  readAt: string | null
}

/** Marks what a screen shows as read, while it is in view and the app in front. Another thread is another one, by its `key`. */
export function ReadMarks({ thread, messages, readAt }: Props) {
  const [marks] = useState(() => makeMarks(thread))
  const newest = messages.findLast(({ userId, sending }) => !sending && userId !== thread.uid)?.createdAt ?? ''
  const isNew = newest > (readAt ?? '')
  useVisit(
    useCallback(() => {
      const look = () => isNew && isInFront() && marks.saw(newest)
      look()
      return onAppState((state) => (state === 'active' ? look() : marks.leave()))
    }, [marks, newest, isNew]),
  )
  useVisit(useCallback(() => marks.leave, [marks]))
  return null
}
