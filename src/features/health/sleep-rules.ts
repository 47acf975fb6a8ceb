import { formatMinutes } from './health-rules'

// Spans of time and what they add up to: nights, active minutes, bedtimes.

/** In milliseconds since 1970. */
export type Interval = { start: number; end: number }
export type SleepSession = Interval & { stages?: (Interval & { stage: number })[] }

const isSpan = ({ start, end }: Interval) => Number.isFinite(start) && Number.isFinite(end) && end > start

/** Overlapping and touching spans made one, in order. */
export function mergeIntervals(intervals: Interval[]): Interval[] {
  const merged: Interval[] = []
  for (const { start, end } of intervals.filter(isSpan).sort((a, b) => a.start - b.start)) {
    const last = merged.at(-1)
    if (last && start <= last.end) last.end = Math.max(last.end, end)
    else merged.push({ start, end })
  }
  return merged
}

export const totalMs = (intervals: Interval[]): number =>
  mergeIntervals(intervals).reduce((sum, { start, end }) => sum + end - start, 0)

export const exerciseMinutes = (intervals: Interval[]): number => Math.round(totalMs(intervals) / 60_000)

/** Awake, and out of bed. */
const NOT_ASLEEP = [1, 3]

/** Minutes asleep: what the sessions cover, less the time awake within them. */
export function sleepMinutes(sessions: SleepSession[]): number | null {
  const spans = mergeIntervals(sessions)
  const awake = mergeIntervals(
    sessions.flatMap(({ stages }) => stages ?? []).filter(({ stage }) => NOT_ASLEEP.includes(stage)),
  )
  let asleep = totalMs(spans)
  for (const span of spans) {
    for (const { start, end } of awake) {
      asleep -= Math.max(0, Math.min(end, span.end) - Math.max(start, span.start))
    }
  }
  return asleep > 0 ? Math.round(asleep / 60_000) : null
}

const DAY_MINUTES = 1440

/**
 * The shortest stretch of the clock that holds all bedtimes: what is left of it beside the longest one without any. They are in
 * minutes after midnight.
 */
export function bedtimeSpread(bedtimes: number[]): number | null {
  if (bedtimes.length < 4) return null
  const times = [...bedtimes].sort((a, b) => a - b)
  const gaps = times.map((time, at) => (times[at + 1] ?? (times[0] ?? 0) + DAY_MINUTES) - time)
  return DAY_MINUTES - Math.max(...gaps)
}

export function bedtimeLine(spread: number | null, nights: number): string | null {
  if (spread === null) return null
  const rounded = Math.round(spread / 5) * 5
  if (spread < 20)
    return `Your bedtime stayed within about ${Math.max(5, rounded)} minutes across the last ${nights} nights.`
  return `Your bedtime moved across ${formatMinutes(rounded)} over the last ${nights} nights.`
}
