import { dateNear } from '@/core/date-words'
import { dayWord, isoDay, parseDay, shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'
import { plainDigits } from '@/core/numbers'

// Days and numbers as the health screens write them, and which of a day's sources counts.

export { isoDay as isoDate, shiftDay as addDays } from '@/core/days'
export { grouped, parseNumber } from '@/core/numbers'

/** "log" is the sleep log. */
export type HealthSource = 'health_connect' | 'manual' | 'log' | 'diary' | 'wendlow'

/** Sleep is in minutes here, and in hours where it is stored. */
export type MetricKey = 'steps' | 'sleep' | 'restingHr' | 'weight'

export const WEEKLY_ACTIVE_MINUTES = 150

const two = (n: number) => String(n).padStart(2, '0')
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)

/** The finite numbers of a list that may hold gaps. */
export const numbersOf = (values: (number | null | undefined)[]): number[] => values.filter(isNumber)

/** Rounded to one decimal, without a trailing zero. */
export const oneDecimal = (n: number): string => String(Math.round(n * 10) / 10)

/** Steps in the little room above a bar: "950", "8.4k". */
export const shortSteps = (steps: number): string =>
  steps >= 1000 ? `${oneDecimal(steps / 1000)}k` : String(Math.round(steps))

/** Local midnight at the start of a day. */
export function dateStart(day: string): Date {
  const [year = Number.NaN, month = 1, date = 1] = day.split('-').map(Number)
  return new Date(year, month - 1, date)
}

/** The days that end with today, oldest first. */
export const lastDates = (n: number, today: string): string[] =>
  Array.from({ length: Math.max(0, n) }, (_, at) => shiftDay(today, at + 1 - n))

export const weekdayShort = (day: string): string =>
  parseDay(day) ? (WEEKDAYS[weekdayOf(day)]?.slice(0, 3) ?? '') : ''

/** The local time on the 24-hour clock, "09:05". */
export function clock(at: number | string): string {
  const time = new Date(at)
  return Number.isNaN(time.getTime()) ? '' : `${two(time.getHours())}:${two(time.getMinutes())}`
}

/** Minutes as "7:30". */
export function hhmm(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes))
  return `${Math.floor(whole / 60)}:${two(whole % 60)}`
}

function partOfDay(hour: number): string {
  if (hour < 5 || hour >= 21) return 'night'
  if (hour < 12) return 'morning'
  return hour < 17 ? 'afternoon' : 'evening'
}

/** "Yesterday, evening". */
export function walkTitle(session: { local_date: string; started_at: string | null }, today: string): string {
  const { local_date: day, started_at: start } = session
  const title = dayWord(day, today, (other) => dateNear(other, today, 'shortDay'))
  const hour = start ? new Date(start).getHours() : Number.NaN
  return Number.isNaN(hour) ? title : `${title}, ${partOfDay(hour)}`
}

/** "45 min", "2 h" or "7 h 30 min"; empty for what is no duration. */
export function formatMinutes(minutes: number | null | undefined): string {
  if (!isNumber(minutes) || minutes < 0) return ''
  const whole = Math.round(minutes)
  const [hours, rest] = [Math.floor(whole / 60), whole % 60]
  if (hours === 0) return `${rest} min`
  return rest === 0 ? `${hours} h` : `${hours} h ${rest} min`
}

export const formatKg = (kg: number | null | undefined): string => (isNumber(kg) ? `${oneDecimal(kg)} kg` : '')

export const clamp01 = (x: number): number => (Number.isFinite(x) ? Math.min(1, Math.max(0, x)) : 0)

export function averageOf(values: (number | null | undefined)[]): number | null {
  const numbers = numbersOf(values)
  return numbers.length === 0 ? null : numbers.reduce((sum, n) => sum + n, 0) / numbers.length
}

/** Typed sleep in minutes: "7:30", "7h30", "450 min" or hours like "7.5". */
export function parseDuration(text: string): number | null {
  const typed = plainDigits(text).trim().toLowerCase().replace(',', '.')
  const clockForm =
    /^(\d{1,2}):(\d{1,2})$/.exec(typed) ??
    /^(\d{1,2})\s*(?:h|hrs?|hours?)\s*(?:(\d{1,2})\s*(?:m|mins?|minutes)?)?$/.exec(typed)
  if (clockForm) return Number(clockForm[1]) * 60 + Number(clockForm[2] ?? 0)
  const minutes = /^(\d{1,4})\s*(?:m|mins?|minutes)$/.exec(typed)
  if (minutes) return Number(minutes[1])
  return /^\d{1,2}(\.\d+)?$/.test(typed) ? Math.round(Number(typed) * 60) : null
}

const LIMITS: Record<string, [low: number, high: number, sentence: string]> = {
  steps: [0, 200_000, 'That is more steps than anyone has walked in a day.'],
  sleep: [Number.MIN_VALUE, 1200, 'Sleep should be between a few minutes and 20 hours.'],
  restingHr: [25, 220, 'Enter a number between 25 and 220.'],
  weight: [20, 400, 'Enter your weight in kilograms.'],
}

/** What is wrong with a typed value, or null when it may be stored. */
export function checkValue(metric: MetricKey | 'exercise', value: number | null): string | null {
  if (value === null) return metric === 'sleep' ? 'Type it like 7:30 or 7.5.' : 'Enter a number.'
  const limits = LIMITS[metric]
  return limits && (value < limits[0] || value > limits[1]) ? limits[2] : null
}

export type Candidates = Partial<Record<'healthConnect' | 'manual' | 'diary' | 'wendlow', number | null>>

const SOURCES = { healthConnect: 'health_connect', manual: 'manual', diary: 'diary', wendlow: 'wendlow' } as const

/** A day's number. Steps trust the phone's count first; everything else what the person typed. */
export function pick(
  metric: MetricKey | 'exercise',
  candidates: Candidates,
): { value: number | null; source: HealthSource | null } {
  const order =
    metric === 'steps'
      ? (['healthConnect', 'manual', 'wendlow'] as const)
      : (['manual', 'healthConnect', 'diary', 'wendlow'] as const)
  for (const name of order) {
    const value = candidates[name]
    if (isNumber(value)) return { value, source: SOURCES[name] }
  }
  return { value: null, source: null }
}

/** The local day of an instant in milliseconds. */
export const dayOf = (time: number): string => isoDay(new Date(time))
