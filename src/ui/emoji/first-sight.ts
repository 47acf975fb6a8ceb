import { useState } from 'react'

/** What moves because it came into view begins after so long: whoever scrolls past doesn't see it, and it takes from each frame. */
export const STAYS_MS = 300

const seen = new Set<string>()

/**
 * True until what bears this key has moved in this run: it does so once, and stands still when it is scrolled back to. What was
 * only scrolled past hasn't moved yet.
 */
export function useFirstSight(key?: string): boolean {
  const [first] = useState(() => key !== undefined && !seen.has(key))
  return first
}

/** Something that bears this key moves. */
export const wasSeen = (key?: string) => void (key !== undefined && seen.add(key))
