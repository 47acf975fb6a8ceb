import { shiftDay } from '@/core/days'
import { dateStart, formatMinutes } from './health-rules'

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

/** A night belongs to the day on which it ends. */
export function sessionsEndingOn<T extends Interval>(sessions: T[], day: string): T[] {
  const [from, to] = [dateStart(day).getTime(), dateStart(shiftDay(day, 1)).getTime()]
  return sessions.filter(({ end }) => end >= from && end < to)
}

export function sleepWindow(sessions: Interval[]): Interval | null {
  if (sessions.length === 0) return null
  const window = {
    start: Math.min(...sessions.map(({ start }) => start)),
    end: Math.max(...sessions.map(({ end }) => end)),
  }
  return isSpan(window) ? window : null
}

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

type Logged = { bed_at: string; wake_at: string | null; is_typed?: boolean }

/** An older server doesn't tell, but nobody taps on the whole minute, and twice. */
export const isTyped = ({ is_typed, bed_at, wake_at }: Logged): boolean =>
  is_typed ?? [bed_at, wake_at ?? ''].every((at) => Date.parse(at) % 60_000 === 0)

/**
 * Without those that were closed at a wrong time and then typed: what was typed goes before a tapped night that it overlaps.
 * That one may have ended a day earlier or later.
 */
export const withoutCorrected = <T extends Logged>(nights: readonly T[]): T[] =>
  nights.filter(
    (night) =>
      isTyped(night) ||
      !nights.some(
        (other) =>
          isTyped(other) &&
          Date.parse(other.bed_at) < Date.parse(night.wake_at ?? '') &&
          Date.parse(other.wake_at ?? '') > Date.parse(night.bed_at),
      ),
  )

/** The longest night of each day: a nap doesn't take its place. */
export function longestNights<T extends Logged & { local_date: string | null; minutes: number | null }>(
  logs: readonly T[],
): Map<string, T & { minutes: number }> {
  const nights = new Map<string, T & { minutes: number }>()
  for (const { minutes, ...log } of withoutCorrected(logs)) {
    if (!log.local_date || minutes === null) continue
    if (minutes > (nights.get(log.local_date)?.minutes ?? 0)) nights.set(log.local_date, { ...log, minutes } as never)
  }
  return nights
}

const DAY_MINUTES = 1440

const minutesOf = (at: number | string): number => {
  const time = new Date(at)
  return time.getHours() * 60 + time.getMinutes()
}

/** The shortest stretch of the clock that holds all bedtimes: what is left of it beside the longest one without any. */
export function bedtimeSpread(bedtimes: (number | string)[]): number | null {
  if (bedtimes.length < 4) return null
  const times = bedtimes.map(minutesOf).sort((a, b) => a - b)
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
