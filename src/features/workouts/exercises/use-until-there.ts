import { useEffect, useEffectEvent } from 'react'
import { onAppState } from '@/platform/app-state'

const AGAIN_MS = 5000

/** Tries again while something is missed on the screen, so that it comes with the connection and not with the next visit. */
export function useUntilThere(isMissed: boolean, load: () => unknown) {
  const again = useEffectEvent(() => void load())
  useEffect(() => {
    if (!isMissed) return
    const timer = setInterval(() => again(), AGAIN_MS)
    const stop = onAppState((state) => state === 'active' && again())
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [isMissed])
}
