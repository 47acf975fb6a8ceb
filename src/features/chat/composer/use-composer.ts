import { useEffect, useEffectEvent } from 'react'
import type { TalkComposer } from '@/ui/chat/composer-store'
import { type ChatMessage, isSent, type ThreadKey } from '../thread/chat-message'
import { onThread, shownOf } from '../thread/thread-store'

export type ChatComposer = TalkComposer<ChatMessage>

/** Where the phone keeps what is being written. All channels of a circle share it. */
export const composerKey = ({ uid, kind, id }: Pick<ThreadKey, 'uid' | 'kind' | 'id'>) =>
  `wendlow:chat:draft:${kind}:${id}:${uid}`

/** Words whose answer was lost leave the field once they show among the others. */
export function useArrivals(composer: ChatComposer, thread: ThreadKey, then: () => void) {
  const { uid, kind, id, channelId, isGeneral } = thread
  const arrive = useEffectEvent((message: string) => {
    composer.arrived(message)
    then()
  })
  useEffect(() => {
    const key = { uid, kind, id, channelId, isGeneral }
    const look = () => {
      const last = composer.last()?.id
      const arrived = last && shownOf(key).messages.findLast((message) => message.id === last)
      if (arrived && isSent(arrived)) arrive(last)
    }
    look()
    return onThread(key, look)
  }, [composer, uid, kind, id, channelId, isGeneral])
}
