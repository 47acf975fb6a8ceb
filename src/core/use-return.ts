import { useCallback } from 'react'
import { onAppState } from '@/platform/app-state'
import { useVisit } from './use-visit'

/**
 * Runs something each time the app comes back to the front on this screen, such as a load of what other apps have counted
 * meanwhile. `act` must stay the same function, as a load's `reload` does.
 */
export function useReturn(act: () => unknown) {
  useVisit(useCallback(() => onAppState((state) => state === 'active' && void act()), [act]))
}
