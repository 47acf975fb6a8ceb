import type { HcReading, HcSleepSession } from '../health-connect'
import { type MetricKey, pick } from '../health-rules'
import type { DiaryDay, SessionRow, StoredDay } from '../metrics-store'
import { sessionsEndingOn, sleepMinutes } from '../sleep-rules'
import type { Copy, SeriesPoint } from './types'

/** What the phone's health records say right now. */
export type Live = {
  steps: Map<string, number>
  sleep: HcSleepSession[]
  restingHr: HcReading[]
  weight: HcReading[]
}

export const NOTHING_LIVE: Live = { steps: new Map(), sleep: [], restingHr: [], weight: [] }

/** Everything that may know a day's number. */
export type Sources = {
  live: Live
  stored: Map<string, StoredDay>
  diary: Map<string, DiaryDay>
  sessions: SessionRow[]
  /** Minutes of the nights in the sleep log, for whoever counts them as typed. */
  logged?: Map<string, number>
}

function latestOn(readings: HcReading[], date: string): number | null {
  let latest: HcReading | null = null
  for (const reading of readings) {
    if (reading.date === date && (!latest || reading.time > latest.time)) latest = reading
  }
  return latest?.value ?? null
}

export function liveOn(live: Live, metric: MetricKey, date: string): number | null {
  if (metric === 'steps') return live.steps.get(date) ?? null
  if (metric === 'sleep') return sleepMinutes(sessionsEndingOn(live.sleep, date))
  return latestOn(live[metric], date)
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
    const stored = sources.stored.get(date)?.[metric]
    const candidates = {
      healthConnect: liveOn(sources.live, metric, date) ?? stored?.healthConnect,
      manual: stored?.manual ?? (metric === 'sleep' ? sources.logged?.get(date) : null),
      diary: diaryOn(sources.diary, metric, date),
      wendlow: metric === 'steps' ? walkedOn(sources.sessions, date) : null,
    }
    return { date, ...pick(metric, candidates) }
  })

/** A copy is written anew once the number has moved by this much. */
const MOVED: Record<MetricKey, number> = { steps: 1, sleep: 1, restingHr: 1, weight: 0.01 }
const METRICS = Object.keys(MOVED) as MetricKey[]

/** What the phone says of these days and the stored copies don't. */
export const copiesDue = (dates: string[], metrics: readonly MetricKey[], { live, stored }: Sources): Copy[] =>
  dates.flatMap((date) =>
    METRICS.filter((metric) => metrics.includes(metric)).flatMap((metric): Copy[] => {
      const value = liveOn(live, metric, date)
      // A phone that counted no steps lay on the table, and no such copy is read.
      const copy = stored.get(date)?.[metric]?.healthConnect ?? (metric === 'steps' ? 0 : undefined)
      // Rounded, or a hundredth would not always be one.
      const moved = copy === undefined || Math.round(Math.abs(copy - (value ?? 0)) * 1e6) / 1e6 >= MOVED[metric]
      return value !== null && moved ? [{ date, metric, value }] : []
    }),
  )
