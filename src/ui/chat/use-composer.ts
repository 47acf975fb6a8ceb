import { useState, useSyncExternalStore } from 'react'
import { useKeeping } from '@/core/data/use-draft'
import { openComposer, type TalkComposer } from './composer-store'

/** For a chat's screen, which hands it to its composer and to whoever writes into it. It isn't drawn anew at each key. */
export function useComposer<Message extends { id: string }>(draftKey: string): TalkComposer<Message> {
  const [held, setHeld] = useState(() => ({ draftKey, composer: openComposer<Message>(draftKey) }))
  const now = held.draftKey === draftKey ? held : { draftKey, composer: openComposer<Message>(draftKey) }
  if (now !== held) setHeld(now)
  useKeeping(now.composer)
  return now.composer
}

/** What stands in it, for who draws the field. */
export const useComposing = <Message extends { id: string }>(composer: TalkComposer<Message>) =>
  useSyncExternalStore(composer.subscribe, composer.state, composer.state)
