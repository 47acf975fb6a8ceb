/**
 * Local calendar days, written "YYYY-MM-DD", and months, written "YYYY-MM". Their arithmetic runs at noon UTC, where no
 * change of the clocks can move a day. Of a longer text the first ten characters count; one that names no day comes back
 * as it is.
 */
export type DayPart = 'Morning' | 'Afternoon' | 'Evening' | 'Anytime'

export const DAY_PARTS: DayPart[] = ['Morning', 'Afternoon', 'Evening', 'Anytime']

/** A day without a change of the clocks. */
export const DAY_MS = 86_400_000

/** By weekday number, from Sunday. */
export const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']

const MONTHS = 'January February March April May June July August September October November December'.split(' ')

const two = (n: number) => String(n).padStart(2, '0')

function split(day: string): [year: number, month: number, date: number] {
  const [year = Number.NaN, month = 1, date = 1] = day.slice(0, 10).split('-').map(Number)
  return [year, month, date]
}

function noonOf(day: string, later = 0): Date {
  const [year, month, date] = split(day)
  return new Date(Date.UTC(year, month - 1, date + later, 12))
}

/** The phone's time zone by its IANA name. */
export const timeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'

/** The local day of an instant. */
export const isoDay = (at: Date): string => `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`

/** The local day of a stored instant, whose first ten characters are the day in UTC. A day is its own. */
export function createdDay(at: string): string {
  const time = new Date(at)
  return at.length <= 10 || Number.isNaN(time.getTime()) ? at : isoDay(time)
}

export function shiftDay(day: string, days: number): string {
  const noon = noonOf(day, days)
  if (Number.isNaN(noon.getTime())) return day
  return `${noon.getUTCFullYear()}-${two(noon.getUTCMonth() + 1)}-${two(noon.getUTCDate())}`
}

/** The text itself when it names a day of the calendar, else null. */
export function parseDay(text: string | null | undefined): string | null {
  return text && /^\d{4}-\d\d-\d\d$/.test(text) && shiftDay(text, 0) === text ? text : null
}

/** How many days later `to` is; not a number when one of them is no day. */
export const daysBetween = (from: string, to: string): number =>
  (noonOf(to).getTime() - noonOf(from).getTime()) / DAY_MS

/** A local day's first instant and the next day's: filter with `from` included and `to` left out. */
export function dayWindow(day: string): { from: string; to: string } {
  const [year, month, date] = split(day)
  return {
    from: new Date(year, month - 1, date).toISOString(),
    to: new Date(year, month - 1, date + 1).toISOString(),
  }
}

/** 0 to 6 from Sunday, which also stands for what is no day. */
export const weekdayOf = (day: string): number => noonOf(day).getUTCDay() || 0

/** The Sunday that begins the day's week, as habits, routines and month grids count it. */
export const sundayOf = (day: string): string => shiftDay(day, -weekdayOf(day))

/** The Monday that begins the day's week, as plans, reviews and teams count it. */
export const mondayOf = (day: string): string => shiftDay(day, -((weekdayOf(day) + 6) % 7))

/** The next time that it is this weekday and hour: today while the hour is still ahead. */
export function nextWeekdayAt(weekday: number, hour: number, from = new Date()): Date {
  const days = (weekday - from.getDay() + 7) % 7
  const at = (later: number) => new Date(from.getFullYear(), from.getMonth(), from.getDate() + later, hour)
  return at(days) > from ? at(days) : at(days + 7)
}

/** "Tue 3 Mar", the same on every phone. */
export function shortDay(day: string): string {
  const noon = noonOf(day)
  const month = MONTHS[noon.getUTCMonth()]
  return month ? `${WEEKDAYS[noon.getUTCDay()]?.slice(0, 3)} ${noon.getUTCDate()} ${month.slice(0, 3)}` : day
}

/** "Tue 3 Mar", with the year where it isn't today's. */
export const dayNear = (day: string, today: string): string =>
  day.slice(0, 4) === today.slice(0, 4) ? shortDay(day) : `${shortDay(day)} ${day.slice(0, 4)}`

/** "Yesterday", "Today", "Tomorrow", or the day in other words. */
export function dayWord(day: string, today: string, otherwise = shortDay): string {
  if (day === today) return 'Today'
  if (day === shiftDay(today, -1)) return 'Yesterday'
  return day === shiftDay(today, 1) ? 'Tomorrow' : otherwise(day)
}

export const monthOf = (day: string): string => day.slice(0, 7)

export const isMonth = (text: unknown): text is string =>
  typeof text === 'string' && /^\d{4}-(0[1-9]|1[0-2])$/.test(text)

export function shiftMonth(month: string, months: number): string {
  if (!isMonth(monthOf(month))) return month
  const [year, of] = split(month)
  const first = new Date(Date.UTC(year, of - 1 + months, 1))
  return `${first.getUTCFullYear()}-${two(first.getUTCMonth() + 1)}`
}

/** The same date in another month, or that month's last day. */
export function shiftDayByMonths(day: string, months: number): string {
  if (!parseDay(day)) return day
  const { to } = monthDays(shiftMonth(day, months))
  return `${monthOf(to)}-${two(Math.min(split(day)[2], split(to)[2]))}`
}

/** A month's first and last day. */
export const monthDays = (month: string): { from: string; to: string } => ({
  from: `${monthOf(month)}-01`,
  to: shiftDay(`${shiftMonth(monthOf(month), 1)}-01`, -1),
})

/** "May 2026", the same on every phone. */
export const monthName = (month: string): string =>
  isMonth(monthOf(month)) ? `${MONTHS[split(month)[1] - 1]} ${month.slice(0, 4)}` : month

/** A month's weeks of seven, Sunday first, with null before its first day and after its last. */
export function monthGrid(month: string): (string | null)[][] {
  if (!isMonth(monthOf(month))) return []
  const { from, to } = monthDays(month)
  const weeks: (string | null)[][] = []
  for (let sunday = sundayOf(from); sunday <= to; sunday = shiftDay(sunday, 7)) {
    const days = [0, 1, 2, 3, 4, 5, 6].map((later) => shiftDay(sunday, later))
    weeks.push(days.map((day) => (day >= from && day <= to ? day : null)))
  }
  return weeks
}

export function partOf(at: string | null | undefined): DayPart {
  const hour = at ? new Date(at).getHours() : Number.NaN
  if (Number.isNaN(hour)) return 'Anytime'
  if (hour < 12) return 'Morning'
  return hour < 17 ? 'Afternoon' : 'Evening'
}

/** "9:05 am", or an empty text for what is no instant. */
export function clockTime(at: string): string {
  const time = new Date(at)
  return Number.isNaN(time.getTime()) ? '' : timeLabel(time.getHours(), time.getMinutes())
}

export const timeLabel = (hour: number, minute = 0): string =>
  `${hour % 12 || 12}:${two(minute)} ${hour < 12 ? 'am' : 'pm'}`

/** "9 am", and "9:30 pm" where there are minutes to tell. */
export const hourLabel = (hour: number, minute = 0): string => timeLabel(hour, minute).replace(':00', '')

/** A stored time of day, "07:30" or "07:30:00". */
export function parseTime(text: string | null | undefined): { hour: number; minute: number } | null {
  const [, hour, minute] = /^(\d{1,2}):(\d\d)(?!\d)/.exec(text?.trim() ?? '') ?? []
  return hour && minute && Number(hour) < 24 && Number(minute) < 60
    ? { hour: Number(hour), minute: Number(minute) }
    : null
}

/** A time of day as it is stored, "07:30". */
export const storedTime = (hour: number, minute: number): string => `${two(hour)}:${two(minute)}`
