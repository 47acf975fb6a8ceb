import { useState } from 'react'
import type { TeamVision } from '../team-rules'

/** A part of a goal: what was just saved stands in for what the page was loaded with, until that is loaded again. */
export function useSaved<T>(vision: TeamVision, loaded: T): [shown: T, show: (saved: T) => void] {
  const [saved, setSaved] = useState<{ over: TeamVision; value: T } | null>(null)
  return [saved?.over === vision ? saved.value : loaded, (value) => setSaved({ over: vision, value })]
}
