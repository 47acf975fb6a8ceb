import { isoDay, shiftDay, storedTime } from '@/core/days'
import { dateStart } from './health-rules'
import type { Interval } from './sleep-rules'

// What was measured before a flight belongs to the day that it was there.

/** A time zone that the phone was in, and when it was last seen there, in milliseconds. */
export type Stay = { zone: string; until: number }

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

/** What calendar and clock said there, as an instant of UTC. The phone's own, for a zone that it doesn't know. */
function localIn(zone: string, time: number): Date {
  const [day = 1, month = 1, year = 1970, hour = 0, minute = 0, second = 0] = (
    clockOf(zone)?.format(time).match(/\d+/g) ?? []
  ).map(Number)
  if (clockOf(zone)) return new Date(Date.UTC(year, month - 1, day, hour, minute, second))
  return new Date(time - new Date(time).getTimezoneOffset() * 60_000)
}

function startIn(zone: string, day: string): number {
  const midnight = Date.parse(`${day}T00:00:00Z`)
  const before = (time: number) => midnight - (localIn(zone, time).getTime() - time)
  // Once more, as the clocks may change between there and UTC's midnight.
  return before(before(midnight))
}

const stayAt = (time: number, stays: readonly Stay[]) => stays.find(({ until }) => time <= until)

/**
 * When a day began for whoever was there. Days from before a flight keep what was measured on them, and the one of the flight
 * is longer or shorter.
 */
export function startOfDay(day: string, stays: readonly Stay[]): number {
  let from = Number.NEGATIVE_INFINITY
  for (const { zone, until } of stays) {
    const start = Math.max(startIn(zone, day), from)
    if (start <= until) return start
    from = until
  }
  return Math.max(dateStart(day).getTime(), from)
}

/** The day that it was for whoever was there, and the minutes after midnight. */
export function momentThen(time: number, stays: readonly Stay[]): { date: string; clock: number } {
  const [here, stay] = [new Date(time), stayAt(time, stays)]
  if (!stay) return { date: isoDay(here), clock: here.getHours() * 60 + here.getMinutes() }
  const there = localIn(stay.zone, time)
  return { date: shiftDay(there.toISOString(), 0), clock: there.getUTCHours() * 60 + there.getUTCMinutes() }
}

export const placed = ({ start, end }: Interval, stays: readonly Stay[]): Placed => ({
  start,
  end,
  clocks: [momentThen(start, stays).clock, momentThen(end, stays).clock],
})

/** "23:00 to 07:00" */
export const timesOf = ({ clocks }: Placed): string =>
  clocks.map((minutes) => storedTime(Math.floor(minutes / 60), minutes % 60)).join(' to ')
