import { useEffect, useEffectEvent, useState } from 'react'
import { isInFront } from '@/platform/app-state'
import { isoDay } from '../days'
import { onClock, useToday } from './use-today'

/** A routine's hour of reading, for which the phone is put down, is no night yet. */
const LONG_AWAY_MS = 2 * 3_600_000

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
 * The day of a form's words: they keep the one on which they were begun until they are saved, also over a night. Whoever
 * reads past midnight and then writes does so about the new day.
 */
export function useBegunDay(isBegun: boolean): string {
  const today = useToday()
  const [day, setDay] = useState(today)
  // A wrong clock may have named a day that is still to come.
  if (day > today || (day < today && !isBegun)) setDay(today)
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
