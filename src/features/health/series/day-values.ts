import { shiftDay } from '@/core/days'
import type { Copy } from '../copies-store'
import { type Counted, counting, isCounted } from '../copy-rules'
import type { HcReading, HcSleepSession } from '../health-connect'
import { type MetricKey, pick } from '../health-rules'
import type { DiaryDay, SessionRow, StoredDay } from '../metrics-store'
import { type LoggedSleep, measuredNight, meet, type Night, nightOf } from '../night-rules'
import type { SeriesPoint } from './types'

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
  /** The sleep log. */
  logged?: Map<string, LoggedSleep[]>
}

function latestOn(readings: HcReading[], date: string): Counted | undefined {
  let latest: HcReading | undefined
  for (const reading of readings) {
    if (reading.date === date && (!latest || reading.time > latest.time)) latest = reading
  }
  return latest && { value: latest.value, at: latest.time }
}

/** None is 0 where sleep ended on the day and was the beginning of the next one's night: what was copied of it no longer holds. */
function sleepOn({ sleep }: Live, date: string): number | undefined {
  const isKnown = sleep.some((session) => session.date === date)
  return measuredNight(sleep, date)?.minutes ?? (isKnown ? 0 : undefined)
}

/** What this phone says of a day. Steps and sleep have no time of their own. */
export function liveOn(live: Live, metric: MetricKey, date: string): Counted | undefined {
  if (metric !== 'steps' && metric !== 'sleep') return latestOn(live[metric], date)
  const value = metric === 'steps' ? live.steps.get(date) : sleepOn(live, date)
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

/** A day's night, from everybody who may know of it. */
export function nightOn(date: string, sources: Sources): Night {
  const minutes = measuredOn(sources, 'sleep', date)
  const own = measuredNight(sources.live.sleep, date)
  // Of a night that another phone has copied nobody here knows the times.
  const span = own?.minutes === minutes ? (own?.span ?? null) : null
  // A watch may take for a nap what the log has as the beginning of the next night.
  const next = sources.logged?.get(shiftDay(date, 1)) ?? []
  const naps = own?.naps.filter((nap) => !next.some((sleep) => meet(sleep, nap))) ?? []
  return nightOf({
    typed: sources.stored.get(date)?.sleep?.manual,
    logged: sources.logged?.get(date),
    measured: minutes ? { minutes, span, naps } : null,
    diary: sources.diary.get(date)?.night,
  })
}

function pointOn(metric: MetricKey, date: string, sources: Sources): Omit<SeriesPoint, 'date'> {
  if (metric === 'sleep') {
    const { minutes: value, source } = nightOn(date, sources)
    return { value, source }
  }
  return pick(metric, {
    healthConnect: measuredOn(sources, metric, date),
    manual: sources.stored.get(date)?.[metric]?.manual,
    diary: metric === 'weight' ? sources.diary.get(date)?.weight : null,
    wendlow: metric === 'steps' ? walkedOn(sources.sessions, date) : null,
  })
}

/** One number a day, from whichever of its sources counts. */
export const seriesOf = (metric: MetricKey, dates: string[], sources: Sources): SeriesPoint[] =>
  dates.map((date) => ({ date, ...pointOn(metric, date, sources) }))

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
      // A phone that counted nothing lay on the table, and no such copy is read.
      const copy = (own ?? others)?.value ?? (isCounted(metric) ? 0 : undefined)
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
