import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { useKeeping } from '@/core/data/use-draft'
import { isSent, type ThreadKey } from '../thread/chat-message'
import { onThread, shownOf } from '../thread/thread-store'
import { type ChatComposer, type ComposerKey, openComposer } from './composer-store'

/** For a chat's screen, which hands it to its composer and to whoever writes into it. It isn't drawn anew at each key. */
export function useComposer({ uid, kind, id }: ComposerKey): ChatComposer {
  const place = `${uid}:${kind}:${id}`
  const [held, setHeld] = useState(() => ({ place, composer: openComposer({ uid, kind, id }) }))
  const now = held.place === place ? held : { place, composer: openComposer({ uid, kind, id }) }
  if (now !== held) setHeld(now)
  useKeeping(now.composer)
  return now.composer
}

/** What stands in it, for who draws the field. */
export const useComposing = (composer: ChatComposer) =>
  useSyncExternalStore(composer.subscribe, composer.state, composer.state)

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
      const last = composer.lastId()
      const arrived = last && shownOf(key).messages.findLast((message) => message.id === last)
      if (arrived && isSent(arrived)) arrive(last)
    }
    look()
    return onThread(key, look)
  }, [composer, uid, kind, id, channelId, isGeneral])
}
