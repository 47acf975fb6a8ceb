import { createdDay, dayWord, isoDay, shiftDay, weekdayOf } from './days'

/**
 * Dates as the phone writes them, by the calendar that the app counts with. Its formatters are slow to make and not quick
 * to ask, and a list asks at every row: so each answer is kept. All are asked in UTC: a formatter stays in the zone where it
 * was made, and somebody lands in another with the app still open.
 */
const STYLES = {
  /** "Tuesday" */
  weekday: { weekday: 'long' },
  /** "Tue" */
  shortWeekday: { weekday: 'short' },
  /** "Mar" */
  month: { month: 'short' },
  /** "March 2026" */
  monthAndYear: { month: 'long', year: 'numeric' },
  /** "3 Mar" */
  date: { day: 'numeric', month: 'short' },
  /** "3 Mar 2026" */
  dateAndYear: { day: 'numeric', month: 'short', year: 'numeric' },
  /** "3 March" */
  longDate: { day: 'numeric', month: 'long' },
  /** "3 March 2026" */
  fullDate: { day: 'numeric', month: 'long', year: 'numeric' },
  /** "Tue, 3 Mar" */
  shortDay: { weekday: 'short', day: 'numeric', month: 'short' },
  /** "Tue, 3 Mar 2026" */
  shortDayAndYear: { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' },
  /** "Tuesday, 3 March" */
  longDay: { weekday: 'long', day: 'numeric', month: 'long' },
  /** "Tuesday, 3 March 2026" */
  longDayAndYear: { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>

export type DateStyle = keyof typeof STYLES

/** What repeats through the years is asked for once. */
const SAME: Partial<Record<DateStyle, (day: string) => string | number>> = {
  weekday: weekdayOf,
  shortWeekday: weekdayOf,
  month: (day) => day.slice(5, 7),
  monthAndYear: (day) => day.slice(0, 7),
}

const formats = new Map<DateStyle, Intl.DateTimeFormat>()
const words = new Map<string, string>()

export function dateWords(day: string, style: DateStyle): string {
  const key = `${style} ${SAME[style]?.(day) ?? day}`
  const known = words.get(key)
  if (known !== undefined) return known
  const noon = new Date(`${day.slice(0, 10)}T12:00:00Z`)
  if (Number.isNaN(noon.getTime())) return day
  const format =
    formats.get(style) ?? new Intl.DateTimeFormat(undefined, { calendar: 'gregory', timeZone: 'UTC', ...STYLES[style] })
  formats.set(style, format)
  const text = format.format(noon)
  words.set(key, text)
  return text
}

/** Whether a typed "3/12" is in March. English phones speak American in many places that write the day first. */
export function isMonthFirst(): boolean {
  const { locale, timeZone } = new Intl.DateTimeFormat().resolvedOptions()
  return locale.startsWith('en-US') && /^(?:America|US)\/|^Pacific\/Honolulu$/.test(timeZone)
}

/** A day in a style without its year, which is added where it isn't today's. */
export const dateNear = (day: string, today: string, style: 'date' | 'shortDay' | 'longDay' = 'date'): string =>
  dateWords(day, day.slice(0, 4) === today.slice(0, 4) ? style : `${style}AndYear`)

/** "Today", "Yesterday", and else the weekday. */
export const dayLabel = (day: string, today: string): string =>
  day > today ? dateWords(day, 'weekday') : dayWord(day, today, (other) => dateWords(other, 'weekday'))

/** A past day inside a sentence: "today", "yesterday", "Tue, 3 Mar". */
export const lastDone = (day: string, today: string): string =>
  day < shiftDay(today, -1) ? dateNear(day, today, 'shortDay') : dayWord(day, today).toLowerCase()

/** The days from this one on, to choose from: "Tue 3". */
export const nextDays = (from: string, count = 7): { iso: string; label: string }[] =>
  Array.from({ length: count }, (_, later) => {
    const iso = shiftDay(from, later)
    return { iso, label: `${dateWords(iso, 'shortWeekday')} ${Number(iso.slice(8))}` }
  })

/** "MAR". */
export const shortMonth = (day: string): string => dateWords(day, 'month').toLocaleUpperCase()

/** "March 2025", of "2025-03". */
export const monthAndYear = (month: string): string => dateWords(`${month.slice(0, 7)}-15`, 'monthAndYear')

let clock: Intl.DateTimeFormat | undefined
/** By the minute of the day. */
const times: string[] = []

/** "9:05 AM" or "09:05", as the phone writes times. */
export function timeWords(at: Date): string {
  const minute = at.getHours() * 60 + at.getMinutes()
  if (Number.isNaN(minute)) return ''
  clock ??= new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' })
  times[minute] ??= clock.format(minute * 60_000)
  return times[minute]
}

/** When something was said: "22:07", and before today "Yesterday 22:07", "Tue 22:07", "3 Dec 22:07". */
export function momentWords(at: string, today: string): string {
  const time = timeWords(new Date(at))
  const day = createdDay(at)
  // What comes from tomorrow was written by a clock that is ahead.
  return !time || day >= today ? time : `${pastDay(day, today)} ${time}`
}

/** "Yesterday", "Tue", and what lies more than a week back "3 Mar". */
const pastDay = (day: string, today: string) =>
  day === shiftDay(today, -1)
    ? 'Yesterday'
    : day > shiftDay(today, -7)
      ? dateWords(day, 'shortWeekday')
      : dateNear(day, today)

const minutesSince = (at: string, now: Date) => Math.floor((now.getTime() - Date.parse(at)) / 60_000)

/** An age in a row of small words: "now", "5m", "3h", "2d", "4w"; empty for no instant. */
export function ago(at: string | null | undefined, now: Date): string {
  if (!at) return ''
  const minutes = minutesSince(at, now)
  if (!(minutes >= 1)) return 'now'
  if (minutes < 60) return `${minutes}m`
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return `${hours}h`
  return hours < 168 ? `${Math.floor(hours / 24)}d` : `${Math.floor(hours / 168)}w`
}

/** "just now", "5 min ago", "3 h ago", "Yesterday", "Tue", "3 Mar"; empty for what is no instant. */
export function timeAgo(at: string, now: Date): string {
  const minutes = minutesSince(at, now)
  if (Number.isNaN(minutes)) return ''
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes} min ago`
  const [day, today] = [createdDay(at), isoDay(now)]
  if (day === today) return `${Math.floor(minutes / 60)} h ago`
  if (day === shiftDay(today, -1)) return 'Yesterday'
  return minutes < 8640 ? dateWords(day, 'shortWeekday') : dateNear(day, today)
}
