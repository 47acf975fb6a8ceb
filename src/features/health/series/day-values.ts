import type { Copy } from '../copies-store'
import { type Counted, counting } from '../copy-rules'
import type { HcReading, HcSleepSession } from '../health-connect'
import { type MetricKey, pick } from '../health-rules'
import type { DiaryDay, SessionRow, StoredDay } from '../metrics-store'
import { sessionsEndingOn, sleepMinutes } from '../sleep-rules'
import type { SeriesPoint } from './types'

/** What the phone's health records say right now. */
export type Live = {
  steps: Map<string, number>
  sleep: HcSleepSession[]
  restingHr: HcReading[]
  weight: HcReading[]
}

export const NOTHING_LIVE: Live = { steps: new Map(), sleep: [], restingHr: [], weight: [] }

/** `isSure`: its times were typed, so that it is no nap. */
export type LoggedNight = { minutes: number; isSure: boolean }

/** Everything that may know a day's number. */
export type Sources = {
  live: Live
  stored: Map<string, StoredDay>
  diary: Map<string, DiaryDay>
  sessions: SessionRow[]
  /** The nights in the sleep log. They count as typed. */
  logged?: Map<string, LoggedNight>
}

function latestOn(readings: HcReading[], date: string): Counted | undefined {
  let latest: HcReading | undefined
  for (const reading of readings) {
    if (reading.date === date && (!latest || reading.time > latest.time)) latest = reading
  }
  return latest && { value: latest.value, at: latest.time }
}

/** What this phone says of a day. Steps and sleep have no time of their own. */
export function liveOn(live: Live, metric: MetricKey, date: string): Counted | undefined {
  if (metric !== 'steps' && metric !== 'sleep') return latestOn(live[metric], date)
  const value = metric === 'steps' ? live.steps.get(date) : sleepMinutes(sessionsEndingOn(live.sleep, date))
  return value == null ? undefined : { value, at: 0 }
}

/** What phones say of a day: this one as it is now, and all others by their copies. */
export function measuredOn({ live, stored }: Pick<Sources, 'live' | 'stored'>, metric: MetricKey, date: string) {
  const { own, others, healthConnect } = stored.get(date)?.[metric] ?? {}
  const now = liveOn(live, metric, date)
  // What was corrected is as new as the correction, of which only the copy knows.
  return now ? counting(metric, { value: now.value, at: Math.max(now.at, own?.at ?? 0) }, others)?.value : healthConnect
}

/** The steps of a day's walks with the app. */
export function walkedOn(sessions: SessionRow[], date: string): number | null {
  const walks = sessions.filter((session) => session.kind === 'walk' && session.local_date === date && session.steps)
  return walks.length === 0 ? null : walks.reduce((sum, { steps }) => sum + (steps ?? 0), 0)
}

function diaryOn(diary: Sources['diary'], metric: MetricKey, date: string): number | null {
  if (metric === 'sleep') return diary.get(date)?.sleepMin ?? null
  return metric === 'weight' ? (diary.get(date)?.weight ?? null) : null
}

/** One number a day, from whichever of its sources counts. */
export const seriesOf = (metric: MetricKey, dates: string[], sources: Sources): SeriesPoint[] =>
  dates.map((date) => {
    const typed = sources.stored.get(date)?.[metric]?.manual
    const healthConnect = measuredOn(sources, metric, date)
    const log = typed === undefined && metric === 'sleep' ? sources.logged?.get(date) : undefined
    // Somebody whose watch has the whole night taps for a nap.
    const logged = log && (log.isSure || log.minutes * 2 >= (healthConnect ?? 0)) ? log.minutes : undefined
    const candidates = {
      healthConnect,
      manual: typed ?? logged,
      diary: diaryOn(sources.diary, metric, date),
      wendlow: metric === 'steps' ? walkedOn(sources.sessions, date) : null,
    }
    return { date, ...pick(metric, candidates), ...(logged !== undefined && { isLogged: true }) }
  })

/** A copy is written anew once the number has moved by this much. */
const MOVED: Record<MetricKey, number> = { steps: 1, sleep: 1, restingHr: 1, weight: 0.01 }
const METRICS = Object.keys(MOVED) as MetricKey[]

/**
 * What is to be copied of these days. The phone corrects its own copies, and needs none beside another phone's that counts
 * before it.
 */
export const copiesDue = (dates: string[], metrics: readonly MetricKey[], { live, stored }: Sources): Copy[] =>
  dates.flatMap((date) =>
    METRICS.filter((metric) => metrics.includes(metric)).flatMap((metric): Copy[] => {
      const now = liveOn(live, metric, date)
      const { own, others } = stored.get(date)?.[metric] ?? {}
      if (!now || (!own && others && counting(metric, others, now) === others)) return []
      // A phone that counted no steps lay on the table, and no such copy is read.
      const copy = (own ?? others)?.value ?? (metric === 'steps' ? 0 : undefined)
      // Rounded, or a hundredth would not always be one.
      const moved = copy === undefined || Math.round(Math.abs(copy - now.value) * 1e6) / 1e6 >= MOVED[metric]
      // The same number, but newer than another phone's that counted until now.
      const again = own && others && counting(metric, own, others) === others && counting(metric, now, others) === now
      // What was corrected, perhaps not for the first time, is as new as that; the same time again the server would take for an
      // older app's.
      return moved || again
        ? [{ date, metric, value: now.value, at: own && now.at <= own.at ? null : now.at || null }]
        : []
    }),
  )
