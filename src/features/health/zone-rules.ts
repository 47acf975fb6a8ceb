import { shiftDay, storedTime } from '@/core/days'
import { localIn } from '@/core/zone-clock'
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

/** What calendar and clock said there, as an instant of UTC. Null is where the phone is now. */
const localThen = (zone: string | null, time: number): Date =>
  zone && Number.isFinite(Number(zone)) ? new Date(time + Number(zone) * 60_000) : localIn(zone, time)

const dayIn = (zone: string | null, time: number) => shiftDay(localThen(zone, time).toISOString(), 0)

function startIn(zone: string | null, day: string): number {
  if (!zone) return dateStart(day).getTime()
  const midnight = Date.parse(`${day}T00:00:00Z`)
  const before = (time: number) => midnight - (localThen(zone, time).getTime() - time)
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
  const [date, local] = [dayIn(zone, time), localThen(zone, time)]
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
