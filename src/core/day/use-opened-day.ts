import { useEffect, useEffectEvent, useState } from 'react'
import { isInFront } from '@/platform/app-state'
import { isoDay, shiftDay } from '../days'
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
 * The day of words that wait to be saved: last evening's are still about that day in the morning. What was left there longer
 * ago is only a beginning.
 */
export const dayOfWords = (begunOn: string | null, today: string): string =>
  begunOn === shiftDay(today, -1) ? begunOn : today

/** The same for a form that begins anew whenever it is opened. Whoever reads past midnight and then writes is at the new day. */
export function useBegunDay(isBegun: boolean): string {
  const today = useToday()
  const [begunOn, setBegunOn] = useState(today)
  const day = isBegun ? dayOfWords(begunOn, today) : today
  if (day !== begunOn) setBegunOn(day)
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
