import { useEffect, useState } from 'react'
import { onceStill } from './once-still'

/**
 * For what changes its height with the rows below it: it stays as it was until nobody has pressed anything for a moment. The
 * rows would move under a finger that goes on down the list.
 */
export function useOnceStill<T>(now: T, stillMs?: number): T {
  const [shown, setShown] = useState(() => now)
  useEffect(() => {
    if (now !== shown) return onceStill(() => setShown(() => now), stillMs)
  }, [now, shown, stillMs])
  return shown
}
