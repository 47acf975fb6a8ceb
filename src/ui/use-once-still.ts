import { useEffect, useState } from 'react'
import { onceStill } from './once-still'

/**
 * For what changes its height with the rows below it: it stays as it was until nobody has pressed anything for a moment. The
 * rows would move under a finger that goes on down the list. What comes where nothing was known yet (undefined) waits for nobody.
 */
export function useOnceStill<T>(now: T, stillMs?: number): T {
  const [shown, setShown] = useState(() => now)
  if (shown === undefined && now !== undefined) setShown(() => now)
  useEffect(() => {
    // What was only read again moves nothing.
    if (JSON.stringify(now) !== JSON.stringify(shown)) return onceStill(() => setShown(() => now), stillMs)
  }, [now, shown, stillMs])
  return shown
}
