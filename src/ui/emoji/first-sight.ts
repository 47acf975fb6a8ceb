import { useEffect, useState } from 'react'

const seen = new Set<string>()

/** True for the first view of a key in this run: what moves does so once, and stands still when it is scrolled back to. */
export function useFirstSight(key?: string): boolean {
  const [first] = useState(() => key !== undefined && !seen.has(key))
  useEffect(() => {
    if (key !== undefined) seen.add(key)
  }, [key])
  return first
}
