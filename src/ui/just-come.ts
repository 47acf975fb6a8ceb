import { useEffect, useState } from 'react'

const UNSEEN_MS = 500

/**
 * Whether the newest of what comes up here, numbered from 1, did so within the last half second. A finger may have been on its
 * way by then to what lay there before.
 */
export function useJustCome(newest: number): boolean {
  const [seen, setSeen] = useState(0)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(newest), UNSEEN_MS)
    return () => clearTimeout(timer)
  }, [newest])
  return seen !== newest
}
