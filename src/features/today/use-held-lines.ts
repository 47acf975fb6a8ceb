import { useCallback, useEffectEvent, useState } from 'react'
import { onChanged } from '@/core/data/changed'
import type { DayItem } from '@/core/day/day-lines'
import { useVisit } from '@/core/use-visit'

/** What was written just before Today came into view is told a moment later. */
const ARRIVING_MS = 1500

/**
 * The day's lines as they were before the first thing was done on Today itself. Each would add a line above the habits and
 * push the next one from under the finger, so they wait for the next visit, or until the screen is pulled down.
 */
export function useHeldLines(items: DayItem[]): { items: DayItem[]; release: () => void } {
  const [held, setHeld] = useState<DayItem[] | null>(null)
  const hold = useEffectEvent(() => setHeld(held ?? items))
  const release = useCallback(() => setHeld(null), [])
  useVisit(
    useCallback(() => {
      const since = Date.now()
      release()
      return onChanged(() => Date.now() - since > ARRIVING_MS && hold())
    }, [release]),
  )
  return { items: held ?? items, release }
}
