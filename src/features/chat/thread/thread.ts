import { useCallback, useEffect, useSyncExternalStore } from 'react'
import type { ThreadKey } from './chat-message'
import { listenToChat } from './thread-live'
import { onThread, openThread, shownOf, type ThreadState } from './thread-store'

/**
 * A thread as it is shown, live for as long as something draws it. What one can do with it takes its key: `send`, `tryAgain`,
 * `discard` (`sending.ts`), `edit`, `unsend`, `react`, `hide` (`message-actions.ts`), `loadOlder` (`thread-store.ts`).
 */
export function useThread({ uid, kind, id, channelId, isGeneral }: ThreadKey): ThreadState {
  const subscribe = useCallback(
    (listener: () => void) => onThread({ uid, kind, id, channelId, isGeneral }, listener),
    [uid, kind, id, channelId, isGeneral],
  )
  const shown = () => shownOf({ uid, kind, id, channelId, isGeneral })
  useEffect(() => void openThread({ uid, kind, id, channelId, isGeneral }), [uid, kind, id, channelId, isGeneral])
  useEffect(() => listenToChat({ uid, kind, id }), [uid, kind, id])
  return useSyncExternalStore(subscribe, shown, shown)
}
