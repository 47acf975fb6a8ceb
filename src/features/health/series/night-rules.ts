import type { SleepLog } from '../nights-store'
import { type Interval, isTyped, longestNights, sessionsEndingOn, sleepMinutes, sleepWindow } from '../sleep-rules'
import type { Live, LoggedNight } from './day-values'
import type { LastNight, SeriesPoint, SleepNight } from './types'

/** How long each day's logged night was. */
export const loggedMinutes = (logs: SleepLog[]): Map<string, LoggedNight> =>
  new Map([...longestNights(logs)].map(([date, log]) => [date, { minutes: log.minutes, isSure: isTyped(log) }]))

/** When a night began and ended that this phone has measured. Of another phone's it knows no times. */
function measuredWindow({ date, value, source }: SeriesPoint, live: Live): Interval | null {
  const sessions = sessionsEndingOn(live.sleep, date)
  return source === 'health_connect' && sleepMinutes(sessions) === value ? sleepWindow(sessions) : null
}

const loggedWindow = ({ bed_at, wake_at }: SleepLog): Interval | null =>
  wake_at ? { start: Date.parse(bed_at), end: Date.parse(wake_at) } : null

/** A night has the times of where its length is from: a watch's own say nothing of one that was typed. */
export function nightOf(point: SeriesPoint, live: Live, log: SleepLog | undefined): SleepNight {
  const { date, value, source, isLogged } = point
  const window = log && source === 'manual' ? loggedWindow(log) : measuredWindow(point, live)
  return {
    date,
    minutes: value,
    start: window?.start ?? null,
    end: window?.end ?? null,
    source: isLogged ? 'log' : source,
    quality: log?.quality ?? null,
    logId: log?.id ?? null,
  }
}

/** Today's night, or else yesterday's. */
export function lastNightOf(sleep: SeriesPoint[], live: Live, logs: SleepLog[]): LastNight | null {
  const point = sleep.slice(-2).findLast(({ value }) => value !== null)
  if (!point || point.value === null) return null
  return { ...nightOf(point, live, longestNights(logs).get(point.date)), minutes: point.value }
}
