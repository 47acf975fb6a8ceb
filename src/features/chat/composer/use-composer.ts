import { useEffect, useEffectEvent } from 'react'
import type { TalkComposer } from '@/ui/chat/composer-store'
import { type ChatMessage, isSent, type ThreadKey } from '../thread/chat-message'
import { standsIn } from '../thread/thread-live'
import { homeOf, onThread, shownOf } from '../thread/thread-store'

export type ChatComposer = TalkComposer<ChatMessage>

/** Where the phone keeps what is being written. All channels of a circle share it. */
export const composerKey = ({ uid, kind, id }: Pick<ThreadKey, 'uid' | 'kind' | 'id'>) =>
  `wendlow:chat:draft:${kind}:${id}:${uid}`

/** Words whose answer was lost leave the field once they show among the others, and so does an edit. */
export function useArrivals(composer: ChatComposer, thread: ThreadKey, then: () => void) {
  const { uid, kind, id, channelId, isGeneral } = thread
  const arrive = useEffectEvent((message: string) => {
    composer.arrived(message)
    then()
  })
  const endEdit = useEffectEvent(() => {
    composer.edit(null)
    then()
  })
  useEffect(() => {
    const key = { uid, kind, id, channelId, isGeneral }
    const look = () => {
      const last = composer.last()?.id
      const { messages } = shownOf(key)
      const arrived = last && messages.findLast((message) => message.id === last)
      if (arrived && isSent(arrived)) arrive(last)
      const { editing, text } = composer.state()
      const edited = editing && messages.find((message) => message.id === editing.id)
      if (edited && edited.content !== editing.content && edited.content === text.trim()) endEdit()
    }
    look()
    return onThread(key, look)
  }, [composer, uid, kind, id, channelId, isGeneral])
}

/**
 * Above the field a message stands as it reads now. The answer to one that was taken back ends, or its words would go on standing
 * there.
 */
export function useAnswered(composer: ChatComposer, thread: ThreadKey, replyTo: ChatMessage | null) {
  useStanding(thread, replyTo, (now) => {
    if (!now) composer.reply(null)
    else if (now.content !== replyTo?.content) composer.reads(now)
  })
}

/** Nor can one be edited that is gone or out of sight. What was typed over its words is a new message then. */
export function useEdited(composer: ChatComposer, thread: ThreadKey, editing: ChatMessage | null) {
  useStanding(thread, editing, (now) => {
    if (now || !editing) return
    const text = composer.text().trim()
    composer.say(null)
    composer.edit(null)
    if (text === '' || text === editing.content.trim()) return
    // Another edit may have taken the field.
    const { unsent } = composer
    unsent.write([unsent.text().trimEnd(), text].filter(Boolean).join('\n'))
  })
}

/** Tells how a message stands in its channel; null once it is gone: the channel is up to date and reaches further up than it. */
function useStanding(thread: ThreadKey, one: ChatMessage | null, tell: (now: ChatMessage | null) => void) {
  const { uid, kind, id, channelId, isGeneral } = thread
  const told = useEffectEvent(tell)
  useEffect(() => {
    const key = { uid, kind, id, channelId, isGeneral }
    if (!one || !standsIn(key, one.row)) return
    const look = () => {
      const { messages, isFresh, older } = shownOf(key)
      const now = messages.find((message) => message.id === one.id)
      const isOlder = (message: ChatMessage) => isSent(message) && message.createdAt < one.createdAt
      if (now) told(now)
      else if (isFresh && (older === 'none' || messages.some(isOlder))) told(null)
    }
    look()
    return onThread(key, look)
  }, [uid, kind, id, channelId, isGeneral, one])
}

/**
 * Tells once a photo, recording or file no longer waits: it was sent after all, or thrown away. It may wait in another channel
 * than the one in view.
 */
export function useGoneOut(thread: ThreadKey, unsent: string | undefined, then: () => void) {
  const { uid, kind, id, channelId, isGeneral } = thread
  const tell = useEffectEvent(then)
  useEffect(() => {
    if (!unsent) return
    const key = homeOf({ uid, kind, id, channelId, isGeneral }, unsent)
    const look = () => {
      const waits = shownOf(key).messages.some((message) => message.id === unsent && message.sending === 'failed')
      if (!waits) tell()
    }
    look()
    return onThread(key, look)
  }, [unsent, uid, kind, id, channelId, isGeneral])
}
