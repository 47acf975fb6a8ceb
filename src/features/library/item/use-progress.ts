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
  /** How far taps have gone that aren't on their way yet: they lie over what was loaded, also when that is newer now. */
  const [tapped, setTapped] = useState(0)
  const stepped = (by: number) => Math.min(MOST, Math.max(0, (item.progress ?? 0) + by))
  const shown = stepped(tapped)

  const save = async (now: number) => {
    const before = stored?.progress ?? null
    setTapped(0)
    if (now === item.progress) return true
    const saved = await change({ progress: now }, 'Could not save how far in you are. Try again.')
    if (!saved || now <= (before ?? 0)) return saved
    void markProgress(uid, item, { before, now, today })
    if (progressUnit(item.niche)?.one === 'page') void inTurn(() => tickAndTell(uid, 'reading'))
    return true
  }

  const send = useEffectEvent(() => {
    if (tapped !== 0) void save(shown)
  })
  useEffect(() => {
    if (tapped === 0) return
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
    step: (by: 1 | -1) => setTapped((now) => stepped(now + by) - (item.progress ?? 0)),
    save,
  }
}
