import { useState } from 'react'

/**
 * Whether a page of several loads still waits for its first answers. One that failed then and is tried again takes nothing
 * off the screen.
 */
export function useFirstWait(waiting: boolean): boolean {
  const [first, setFirst] = useState(true)
  if (first && !waiting) setFirst(false)
  return first && waiting
}
