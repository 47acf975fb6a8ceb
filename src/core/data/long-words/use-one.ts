import { useEffect, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'

type Shown<S> = {
  state: () => S
  subscribe: (listener: () => void) => () => void
  keepDraft: () => Promise<unknown>
}

/**
 * An editor for as long as its screen stands, and its state. The component is keyed by what it edits. What is on the screen is
 * kept on the phone as soon as the app is left.
 */
export function useOne<S, E extends Shown<S>>(
  of: () => E,
  show: (one: E) => () => Promise<boolean>,
  /** However it was left: what isn't saved is on this phone alone. */
  onUnsaved?: (one: E) => void,
): [E, S] {
  const [one] = useState(of)
  const [tellUnsaved] = useState(() => onUnsaved)
  useEffect(() => {
    const close = show(one)
    const stop = onAppState((state) => state === 'background' && void one.keepDraft())
    return () => {
      stop()
      void close().then((unsaved) => unsaved && tellUnsaved?.(one))
    }
  }, [one, show, tellUnsaved])
  return [one, useSyncExternalStore(one.subscribe, one.state, one.state)]
}
