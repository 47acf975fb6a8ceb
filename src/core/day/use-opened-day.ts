import { useEffect, useEffectEvent, useState } from 'react'
import { isInFront } from '@/platform/app-state'
import { isoDay } from '../days'
import { onClock, useToday } from './use-today'

const LONG_AWAY_MS = 3_600_000

/**
 * The day on which a screen was opened. It holds past midnight: whoever is in the middle of something goes on with it. But
 * a screen that lay there over night belongs to the new day, unless yesterday's is `unfinished`.
 */
export function useOpenedDay(unfinished?: (day: string) => Promise<boolean>): string {
  const [day, setDay] = useState(() => isoDay(new Date()))
  useLongAway(async () => {
    const today = isoDay(new Date())
    if (day !== today && !(await unfinished?.(day))) setDay(today)
  })
  return day
}

/**
 * The same for a sheet, which stands on its screen also while it is shut: the day on which it was opened itself. Whoever
 * reads past midnight and then opens it writes about the new day.
 */
export function useSheetDay(isOpen: boolean): string {
  const today = useToday()
  const [day, setDay] = useState(today)
  if (!isOpen && day !== today) setDay(today)
  useLongAway(() => setDay(isoDay(new Date())))
  return day
}

/** A laptop that slept wakes its page without ever having hidden it: then too the clock comes late, or was put right. */
function useLongAway(onBack: () => unknown) {
  const comeBack = useEffectEvent(onBack)
  useEffect(() => {
    let seen = Date.now()
    return onClock(() => {
      if (!isInFront()) return
      const away = Math.abs(Date.now() - seen)
      seen = Date.now()
      if (away > LONG_AWAY_MS) void comeBack()
    })
  }, [])
}
