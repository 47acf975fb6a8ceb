/*
 * Turns the typed texts of a day's numbers into checked and stored values, and works out a night
 * from recorded sleep sessions. The typed texts stay strings until a save: numbersProblem gives
 * the first complaint, and storedNumbers converts without checking ranges. AMOUNTS and TIMES drive
 * both, so a limit or an example is changed there alone. stepValue, fillEmpty and fillsSomething
 * serve the buttons and suggestion chips and also work on texts. Apart from the clock times of a
 * night, which follow the device's time zone, results depend on the arguments alone.
 */
import { isoDay, shiftDay, storedTime } from '@/core/days'
import { plainDigits, withoutThousands } from '@/core/numbers'
import { readClock } from '@/core/read-clock'
import { DAY_NUMBER_KEYS, type DayNumberKey } from '@/features/health/day-numbers-store'
import type { PageNumbers, TypedNumbers } from '../page-store'

export type AmountKey = Exclude<DayNumberKey, 'sleep_at' | 'wake_at'>
export type TimeKey = 'sleep_at' | 'wake_at'

export type AmountField = {
  key: AmountKey
  label: string
  unit: string
  example: string
  /** The greatest value; a weight stays under it. */
  limit: number
  step: number
  /** What the first press on an empty field gives. Without it the steps come once something is typed. */
  start?: number
  spoken: string
}

/** In the order in which they are shown and checked. */
export const AMOUNTS: AmountField[] = [
  { key: 'weight_kg', label: 'Weight', unit: 'kg', example: '72.5', limit: 500, step: 0.1, spoken: 'weight' },
  { key: 'sleep_hrs', label: 'Slept', unit: 'hrs', example: '7.5', limit: 24, step: 0.5, start: 7, spoken: 'sleep' },
  { key: 'water_litres', label: 'Water', unit: 'L', example: '2.0', limit: 20, step: 0.5, start: 1.5, spoken: 'water' },
  {
    key: 'calories',
    label: 'Calories',
    unit: 'kcal',
    example: '2200',
    limit: 20_000,
    step: 50,
    start: 2000,
    spoken: 'calories',
  },
  {
    key: 'screen_chill_hrs',
    label: 'Chill screen',
    unit: 'hrs',
    example: '2.0',
    limit: 24,
    step: 0.5,
    start: 1,
    spoken: 'chill screen time',
  },
  {
    key: 'screen_work_hrs',
    label: 'Work screen',
    unit: 'hrs',
    example: '6.0',
    limit: 24,
    step: 0.5,
    start: 4,
    spoken: 'work screen time',
  },
  {
    key: 'friends_hrs',
    label: 'With friends',
    unit: 'hrs',
    example: '1.5',
    limit: 24,
    step: 0.5,
    start: 1,
    spoken: 'time with friends',
  },
]

/**
 * The quick times are offered as chips as long as the field is empty.
 */
export type TimeField = { key: TimeKey; label: string; example: string; quick: string[] }

export const TIMES: TimeField[] = [
  {
    key: 'sleep_at',
    label: 'Bedtime',
    example: '23:30',
    quick: ['22:00', '22:30', '23:00', '23:30', '00:00'],
  },
  {
    key: 'wake_at',
    label: 'Wake-up',
    example: '07:00',
    quick: ['06:00', '06:30', '07:00', '07:30', '08:00'],
  },
]

export const anyNumber = (numbers: TypedNumbers): boolean => DAY_NUMBER_KEYS.some((key) => numbers[key].trim())

/** A comma is a point to whoever types it, but in calories both part the thousands. */
const readAmount = (text: string, key: AmountKey): number =>
  Number(key === 'calories' ? withoutThousands(text) : plainDigits(text).trim().replace(',', '.'))

/** A typed time of day as it is stored; null for what is none. */
export function normalTime(text: string): string | null {
  // What readClock can't read comes through as null, and callers tell a wrong time by that.
  const at = readClock(text)
  return at && storedTime(at.hour, at.minute)
}

/** The first sentence that a save has to say about the typed numbers. */
export function numbersProblem(numbers: TypedNumbers): string | null {
  // The order of AMOUNTS decides which problem is told first; the times come after all amounts.
  for (const { key, label, example, limit } of AMOUNTS) {
    // Each number is optional, so blank text is no problem.
    if (!numbers[key].trim()) continue
    const amount = readAmount(numbers[key], key)
    const isWeight = key === 'weight_kg'
    // This has to come before the ranges: NaN compares false with everything and would pass both
    // of them.
    if (!Number.isFinite(amount)) return `${label} needs a number, like ${example}.`
    if (key === 'calories' && !Number.isInteger(amount)) return `${label} needs a whole number, like ${example}.`
    // Both ends are shut out for a weight: 0 and 500 are refused, 499.9 passes. The other amounts
    // may be exactly 0 or their limit.
    if (isWeight && (amount <= 0 || amount >= limit)) return `${label} needs to be more than 0 and under ${limit}.`
    if (!isWeight && (amount < 0 || amount > limit)) return `${label} needs to be from 0 to ${limit}.`
  }
  const time = TIMES.find(({ key }) => numbers[key].trim() && !normalTime(numbers[key]))
  return time ? `${time.label} needs a time, like ${time.example}.` : null
}

/**
 * Blank or unreadable amounts become null. A time that can't be read is kept as its trimmed text,
 * and only a blank one is null, so the complaint about it has to come from numbersProblem.
 */
export function storedNumbers(numbers: TypedNumbers): PageNumbers {
  const amounts = AMOUNTS.map(({ key }) => {
    // Blank text must not reach Number, which makes 0 of it: a field left empty would be stored as
    // a real zero.
    const amount = numbers[key].trim() ? readAmount(numbers[key], key) : Number.NaN
    return [key, Number.isFinite(amount) ? amount : null]
  })
  const times = TIMES.map(({ key }) => [key, normalTime(numbers[key]) ?? (numbers[key].trim() || null)])
  return Object.fromEntries([...amounts, ...times])
}

/** One press on minus or plus. The result lies on the steps: 2230 and a step of 50 up are 2300. */
export function stepValue(text: string, direction: 1 | -1, { key, step, limit, start = 0 }: AmountField): string {
  // Empty and unreadable text both lead to the start value, whichever button was pressed.
  const amount = text.trim() ? readAmount(text, key) : Number.NaN
  const wanted = Number.isFinite(amount) ? amount + direction * step : start
  // 2230 up is 2280, which is 45.6 steps of 50, so 46 steps or 2300; down it is 2180, 43.6 steps,
  // so 2200. The limits are whole multiples of their steps, so rounding after the clamp doesn't go
  // past them.
  const value = Math.round(Math.min(limit, Math.max(0, wanted)) / step) * step
  // Multiplying by 0.1 leaves tails such as 0.30000000000000004. toFixed cuts them, and Number
  // drops a closing zero, so 2.0 becomes "2".
  return String(Number(value.toFixed(step < 1 ? 1 : 0)))
}

/** Takes over values where nothing is typed yet. */
export function fillEmpty(numbers: TypedNumbers, values: Partial<TypedNumbers>): TypedNumbers {
  // The same condition as in fillsSomething. If the two part, a chip is offered that changes
  // nothing, or one that would help stays hidden.
  const wanted = Object.entries(values).filter(([key, value]) => value && !numbers[key as DayNumberKey].trim())
  return { ...numbers, ...Object.fromEntries(wanted) }
}

export const fillsSomething = (numbers: TypedNumbers, values: Partial<TypedNumbers>): boolean =>
  Object.entries(values).some(([key, value]) => value && !numbers[key as DayNumberKey].trim())

export const oneDecimal = (value: number): number => Math.round(value * 10) / 10

// Nights -----------------------------------------------------------------------------------------------------------

type Span = { start: number; end: number }
/**
 * The hours run from bed to wake and include the time awake between joined sessions.
 */
export type Night = { hours: number; bed: string; wake: string }

/**
 * In milliseconds. It is also the longest gap across which two sessions still count as one night.
 */
const HOUR = 3_600_000
const clock = (time: number) => {
  const at = new Date(time)
  return storedTime(at.getHours(), at.getMinutes())
}

/** The sleep that ended on a day before the afternoon, with the short wakings inside it. */
export function nightEndingOn(sessions: Span[], date: string): Night | null {
  // Builds a filter from a day and a rule for the hour. Sessions without a positive length are
  // refused, and the hour is that of the device's time zone.
  const endsOn = (day: string, fits: (hour: number) => boolean) => (session: Span) => {
    const end = new Date(session.end)
    return session.end > session.start && isoDay(end) === day && fits(end.getHours())
  }
  // An end at 13:59 still belongs to the night, one at 14:00 is a nap.
  const endsInTime = endsOn(date, (hour) => hour < 14)
  // Such a session can only lengthen the night. It is never picked as the longest, so an evening
  // nap alone gives no night.
  const endsTheEveningBefore = endsOn(shiftDay(date, -1), (hour) => hour >= 18)

  const length = ({ start, end }: Span) => end - start
  // Of two equally long sessions the one earlier in the list stays.
  const longest = sessions.filter(endsInTime).reduce<Span | null>((best, session) => {
    return best && length(best) >= length(session) ? best : session
  }, null)
  if (!longest) return null

  let { start, end } = longest
  const others = sessions.filter((session) => endsInTime(session) || endsTheEveningBefore(session))
  // Goes round until nothing more joins, as a session may come within reach only after another has
  // moved the start. With 02:30 to 07:00 as the longest, 21:30 to 22:45 is too far off until 23:30
  // to 02:00 has joined; then the night runs from 21:30.
  for (let grown = true; grown; ) {
    grown = false
    for (const session of others) {
      const isNear = session.end >= start - HOUR && session.start <= end + HOUR
      // Skipping what lies inside already is what ends the loop; the longest session itself is
      // among the others.
      if (!isNear || (session.start >= start && session.end <= end)) continue
      start = Math.min(start, session.start)
      end = Math.max(end, session.end)
      grown = true
    }
  }
  const hours = oneDecimal((end - start) / HOUR)
  // A night that rounds to 0.0 hours, such as one of two minutes, counts as none, and so does a
  // chain of more than a day.
  return hours > 0 && hours <= 24 ? { hours, bed: clock(start), wake: clock(end) } : null
}

/** "7h 30m" */
export function hoursLabel(hours: number): string {
  const whole = Math.floor(hours)
  // With hours of one decimal the minutes are multiples of six and stay at 54 or below, so "60m"
  // doesn't come up. 7.3 gives "7h 18m", 0.5 gives "30m" and 0 gives "0h".
  const minutes = Math.round((hours - whole) * 60)
  return [whole > 0 || minutes === 0 ? `${whole}h` : '', minutes > 0 ? `${minutes}m` : ''].filter(Boolean).join(' ')
}
