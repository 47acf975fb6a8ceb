import { useCallback, useEffect, useSyncExternalStore } from 'react'
import type { ThreadKey } from './chat-message'
import { listenToChat } from './thread-live'
import { NOTHING, onThread, openThread, shownOf, type ThreadState } from './thread-store'

/**
 * A thread as it is shown, live for as long as something draws it; null while nobody knows which it is. What one can do with
 * it takes its key: `send`, `tryAgain`, `discard` (`sending.ts`), `edit`, `unsend`, `react`, `hide` (`message-actions.ts`),
 * `loadOlder` and `clearChat` (`thread-store.ts`), `reach` (`jump.ts`).
 */
export function useThread(key: ThreadKey | null): ThreadState {
  const { uid = '', kind = 'dm', id = '', channelId = null, isGeneral } = key ?? {}
  const subscribe = useCallback(
    (listener: () => void) => (id ? onThread({ uid, kind, id, channelId, isGeneral }, listener) : () => {}),
    [uid, kind, id, channelId, isGeneral],
  )
  const shown = () => (id ? shownOf({ uid, kind, id, channelId, isGeneral }) : NOTHING)
  useEffect(() => {
    if (id) void openThread({ uid, kind, id, channelId, isGeneral })
  }, [uid, kind, id, channelId, isGeneral])
  useEffect(() => (id ? listenToChat({ uid, kind, id }) : undefined), [uid, kind, id])
  return useSyncExternalStore(subscribe, shown, shown)
}
