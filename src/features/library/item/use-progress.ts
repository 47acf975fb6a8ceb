import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { useToday } from '@/core/day/use-today'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { onAppState } from '@/platform/app-state'
import type { LibraryItem } from '../item-rules'
import { markProgress } from '../moments-store'
import { progressUnit } from '../shelf-names'
import type { ItemPage } from './use-item'

const PAUSE_MS = 600
const MOST = 99_999

/** Asked at the same moment, two ticks of one habit would ask the person twice. */
const inTurn = oneAtATime()

/**
 * How far in somebody is. Taps show at once and are saved together when they stop, or when the page or the app is left.
 */
export function useProgress({ uid, stored, change }: ItemPage, item: LibraryItem) {
  const today = useToday()
  const inView = useIsFocused()
  /** What was tapped and isn't on its way yet. */
  const [tapped, setTapped] = useState<number | null>(null)
  const shown = tapped ?? item.progress ?? 0

  const save = async (now: number) => {
    const before = stored?.progress ?? null
    setTapped(null)
    if (now === item.progress) return true
    const saved = await change({ progress: now }, 'Could not save how far in you are. Try again.')
    if (!saved || now <= (before ?? 0)) return saved
    void markProgress(uid, item, { before, now, today })
    if (progressUnit(item.niche)?.one === 'page') void inTurn(() => tickAndTell(uid, 'reading'))
    return true
  }

  const send = useEffectEvent(() => {
    if (tapped !== null) void save(tapped)
  })
  useEffect(() => {
    if (tapped === null) return
    const timer = setTimeout(() => send(), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [tapped])
  useEffect(() => {
    if (!inView) send()
  }, [inView])
  useEffect(() => {
    const stop = onAppState((state) => state === 'background' && send())
    return () => {
      stop()
      send()
    }
  }, [])

  return {
    value: shown,
    step: (by: 1 | -1) => setTapped((now) => Math.min(MOST, Math.max(0, (now ?? shown) + by))),
    save,
  }
}
