import { shiftDay, storedTime } from '@/core/days'
import { dateStart } from './health-rules'
import { type Interval, mergeIntervals } from './sleep-rules'

// What was measured before a flight belongs to the day that it was there.

/**
 * A time zone that the phone was in, by its name or in minutes ahead of UTC, and when it was first and last seen there, in
 * milliseconds. The last one is where it is.
 */
export type Stay = { zone: string; since: number; until: number }

/** A span of time, with what the clock said there at its ends, in minutes after midnight. */
export type Placed = Interval & { clocks: [from: number, to: number] }

const clocks = new Map<string, Intl.DateTimeFormat | null>()

function clockOf(zone: string): Intl.DateTimeFormat | null {
  const known = clocks.get(zone)
  if (known !== undefined) return known
  let clock: Intl.DateTimeFormat | null = null
  try {
    const [year, two] = ['numeric', '2-digit'] as const
    const shown = { year, month: two, day: two, hour: two, minute: two, second: two, hourCycle: 'h23' } as const
    clock = new Intl.DateTimeFormat('en-GB', { timeZone: zone, ...shown })
  } catch {}
  clocks.set(zone, clock)
  return clock
}

/** What calendar and clock say in a zone, as an instant of UTC. Null is the phone's own, as is one that it doesn't know. */
function localIn(zone: string | null, time: number): Date {
  if (zone && Number.isFinite(Number(zone))) return new Date(time + Number(zone) * 60_000)
  const clock = zone && clockOf(zone)
  if (!clock) return new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  const [day = 1, month = 1, year = 1970, ...rest] = (clock.format(time).match(/\d+/g) ?? []).map(Number)
  return new Date(Date.UTC(year, month - 1, day, ...rest))
}

const dayIn = (zone: string | null, time: number) => shiftDay(localIn(zone, time).toISOString(), 0)

function startIn(zone: string | null, day: string): number {
  if (!zone) return dateStart(day).getTime()
  const midnight = Date.parse(`${day}T00:00:00Z`)
  const before = (time: number) => midnight - (localIn(zone, time).getTime() - time)
  // Once more, as the clocks may change between there and UTC's midnight.
  return before(before(midnight))
}

/** Some time by one calendar, of which no day before `first` counts. */
type Stretch = Interval & { zone: string | null; first: string }

/** On the way somewhere it is as late as it is there, except that no day that was over begins again. */
function stretchesOf(stays: readonly Stay[]): Stretch[] {
  if (stays.length === 0)
    return [{ start: Number.NEGATIVE_INFINITY, end: Number.POSITIVE_INFINITY, zone: null, first: '' }]
  return stays.flatMap((stay, at) => {
    const [before, isLast] = [stays[at - 1], at === stays.length - 1]
    const zone = isLast ? null : stay.zone
    const there = { start: stay.since, end: isLast ? Number.POSITIVE_INFINITY : stay.until, zone, first: '' }
    if (!before) return [{ ...there, start: Number.NEGATIVE_INFINITY }]
    return [{ start: before.until, end: stay.since, zone, first: dayIn(before.zone, before.until) }, there]
  })
}

/**
 * When it was this day for whoever was there. Days from before a flight keep what was measured on them. That of the flight is
 * longer or shorter, and one that began again after it has two parts.
 */
export const partsOfDay = (day: string, stays: readonly Stay[]): Interval[] =>
  mergeIntervals(
    stretchesOf(stays)
      .filter(({ first }) => day >= first)
      .map(({ start, end, zone, first }) => ({
        start: day === first ? start : Math.max(start, startIn(zone, day)),
        end: Math.min(end, startIn(zone, shiftDay(day, 1))),
      })),
  )

/** The day that it was for whoever was there, and the minutes after midnight. */
export function momentThen(time: number, stays: readonly Stay[]): { date: string; clock: number } {
  const { zone = null, first = '' } = stretchesOf(stays).find(({ end }) => time < end) ?? {}
  const [date, local] = [dayIn(zone, time), localIn(zone, time)]
  const clock = local.getUTCHours() * 60 + local.getUTCMinutes()
  return date < first ? { date: first, clock } : { date, clock }
}

export const placed = ({ start, end }: Interval, stays: readonly Stay[]): Placed => ({
  start,
  end,
  clocks: [momentThen(start, stays).clock, momentThen(end, stays).clock],
})

/** "23:00 to 07:00" */
export const timesOf = ({ clocks }: Placed): string =>
  clocks.map((minutes) => storedTime(Math.floor(minutes / 60), minutes % 60)).join(' to ')
