import { useCallback, useEffect, useState } from 'react'
import { onChanged } from '@/core/data/changed'
import type { DayItem } from '@/core/day/day-lines'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { isInUse, noteNewPage, onceStill } from '@/ui/once-still'

/** What was written just before Today came into view is told a moment later. */
const ARRIVING_MS = 1500

/**
 * The day's lines as they were before the first thing was done on Today itself. Each would add a line above the habits and
 * push the next one from under the finger, so they wait for the next visit, or until the screen is pulled down. The app
 * coming back to the front is a visit too, and a new day begins with lines of its own. What was taken back goes sooner, once
 * nobody has pressed anything for a moment.
 */
export function useHeldLines(items: DayItem[], day: string): { items: DayItem[]; release: () => void } {
  const [heldDay, setHeldDay] = useState<string | null>(null)
  const [held, setHeld] = useState<DayItem[] | null>(null)
  const isHeld = heldDay === day
  // What stands there at this moment, before the loads that follow the write have answered.
  if (isHeld && held === null) setHeld(items)
  if (!isHeld && held !== null) setHeld(null)
  useEffect(() => {
    const left = held?.filter(({ id }) => items.some((item) => item.id === id))
    if (left && left.length !== held?.length) return onceStill(() => setHeld(left))
  }, [held, items])
  useVisit(
    useCallback(() => {
      let since = Date.now()
      setHeldDay(null)
      const stops = [
        // What is stored before anybody has pressed anything was done on another page, such as a workout on a slow line.
        onChanged(() => isInUse() && Date.now() - since > ARRIVING_MS && setHeldDay(day)),
        onAppState((state) => {
          if (state !== 'active') return
          since = Date.now()
          setHeldDay(null)
        }),
      ]
      return () => {
        for (const stop of stops) stop()
      }
    }, [day]),
  )
  // None is new, but each says what holds now.
  const shown = isHeld && held?.map((line) => items.find(({ id }) => id === line.id) ?? line)
  return {
    items: shown || items,
    /** Whoever has closed a sheet above Today, or pulled it down, comes to it anew: only the next press holds the lines again. */
    release: () => {
      noteNewPage()
      setHeldDay(null)
    },
  }
}
