import { useEffect, useState } from 'react'

/** What moves because it came into view begins after so long: whoever scrolls past doesn't see it, and it takes from each frame. */
export const STAYS_MS = 300

const seen = new Set<string>()

/** True for the first view of a key in this run: what moves does so once, and stands still when it is scrolled back to. */
export function useFirstSight(key?: string): boolean {
  const [first] = useState(() => key !== undefined && !seen.has(key))
  useEffect(() => {
    if (key !== undefined) seen.add(key)
  }, [key])
  return first
}
