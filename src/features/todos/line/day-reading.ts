import { isMonthFirst } from '@/core/date-words'
import { mondayOf, monthOf, parseDay, shiftDay, shiftMonth, weekdayOf } from '@/core/days'
import { saysTime } from './clock-reading'
import { freeWord, type LineToken } from './line-tokens'
import {
  DAY_AFTER_WORDS,
  DAY_LEAD_WORDS,
  MAYBE_WEEKDAY_WORDS,
  MONTH_WORDS,
  NEXT_WORDS,
  TODAY_WORDS,
  TOMORROW_WORDS,
  TONIGHT_WORDS,
  WEEK_WORDS,
  WEEKDAY_WORDS,
} from './line-words'

/** A weekday without a date. The `strict` one of "next friday" is never today. */
export type NamedWeekday = { weekday: number; strict: boolean }

export type DayReading = {
  /** How many words it takes. */
  length: number
  is: { day: string; tonight?: boolean } | NamedWeekday
}

/** The day that the words from this place on name, if any. */
export function readDay(tokens: readonly LineToken[], at: number, today: string): DayReading | null {
  const first = freeWord(tokens, at)
  const second = freeWord(tokens, at + 1)
  const third = freeWord(tokens, at + 2)
  const day = (length: number, named: string) => ({ length, is: { day: named } })

  if (first === 'day' && second === 'after' && third !== 'kal' && TOMORROW_WORDS.has(third)) {
    return day(3, shiftDay(today, 2))
  }
  if (NEXT_WORDS.has(first) && WEEK_WORDS.has(second)) return day(2, shiftDay(mondayOf(today), 7))
  if (DAY_LEAD_WORDS.has(first) && second) {
    const led = readDay(tokens, at + 1, today)
    if (led) return { length: led.length + 1, is: NEXT_WORDS.has(first) ? strictly(led.is) : led.is }
  }
  if (first === 'on' && second === 'the') {
    const numbered = readMonthDay(tokens, at + 2, today)
    if (numbered) return { ...numbered, length: 3 }
  }
  const date = isFraction(tokens, at) ? null : readDate(tokens, at, today)
  if (date) return date

  const weekday = WEEKDAY_WORDS.get(first) ?? MAYBE_WEEKDAY_WORDS.get(first)
  if (weekday !== undefined) {
    // "friday 8 january" is one day, and the date says which. "1/2" may be a half.
    const dated = readDate(tokens, at + 1, today)
    const isOne = dated && (dated.length > 1 || weekdayOf(dated.is.day) === weekday)
    const named = isOne ? dated : readMonthDay(tokens, at + 1, today, weekday)
    if (named) return { ...named, length: named.length + 1 }
    return WEEKDAY_WORDS.has(first) || isWeekday(tokens, at) ? { length: 1, is: { weekday, strict: false } } : null
  }
  if (TODAY_WORDS.has(first)) return day(1, today)
  if (TONIGHT_WORDS.has(first)) return { length: 1, is: { day: today, tonight: true } }
  if (TOMORROW_WORDS.has(first)) return day(1, shiftDay(today, 1))
  return DAY_AFTER_WORDS.has(first) ? day(1, shiftDay(today, 2)) : null
}

/** Whether "sat" or "sun" is the day: "sat 8pm", "8pm sat", "on sat". "On sun cream" isn't. */
function isWeekday(tokens: readonly LineToken[], at: number): boolean {
  const before = tokens[at - 1]
  if (before?.n === 'the') return false
  const isLast = freeWord(tokens, at + 1) === ''
  if (saysTime(tokens, at + 1) || (isLast && before?.mark === 'time')) return true
  return before?.n === 'on' && (isLast || tokens[at]?.n === 'sat')
}

/** "1/2 kg" is no date. "On 1/2", "1/2 3pm" and "1/2" at the end are. */
function isFraction(tokens: readonly LineToken[], at: number): boolean {
  const before = tokens[at - 1]
  const isDate = before?.mark === 'date' || ['on', 'by', 'due'].includes(before?.n ?? '') || endsOrTime(tokens, at + 1)
  return /^(?:1\/[2-4]|2\/3|3\/4)$/.test(freeWord(tokens, at)) && !isDate
}

const endsOrTime = (tokens: readonly LineToken[], at: number) => freeWord(tokens, at) === '' || saysTime(tokens, at)

/** "8th", the next such day of a month, on its weekday if one is near. "Friday 2nd interview" may count something. */
function readMonthDay(tokens: readonly LineToken[], at: number, today: string, weekday?: number) {
  const [, day] = /^(\d{1,2})(?:st|nd|rd|th)$/.exec(freeWord(tokens, at)) ?? []
  if (!day) return null
  const days = [0, 1, 2].map((later) => parseDay(`${shiftMonth(monthOf(today), later)}-${day.padStart(2, '0')}`))
  const ahead = days.filter((one) => one !== null && one >= today) as string[]
  const fits = (one: string) => weekdayOf(one) === weekday
  const named = endsOrTime(tokens, at + 1) ? (ahead.find(fits) ?? ahead[0]) : ahead.slice(0, 1).find(fits)
  return named ? { length: 1, is: { day: named } } : null
}

/** "5/6", "5 may" and "5 may 2028". */
function readDate(tokens: readonly LineToken[], at: number, today: string) {
  const [first, second, third] = [0, 1, 2].map((later) => freeWord(tokens, at + later)) as [string, string, string]
  const written = writtenDate(first, today)
  if (written) return { length: 1, is: { day: written } }
  const named = dateOf(first, second)
  if (!named) return null
  const dated = yearAhead(third, today) ? calendarDay(third, ...named) : null
  if (dated) return { length: 3, is: { day: dated } }
  const coming = comingDate(...named, today)
  return coming ? { length: 2, is: { day: coming } } : null
}

/** After a date four digits are a time, but for the next few years: nobody writes "2028" for 8:28 pm. */
const yearAhead = (word: string, today: string) =>
  /^20\d\d$/.test(word) && Number(word) >= Number(today.slice(0, 4)) && Number(word) < Number(today.slice(0, 4)) + 4

const strictly = (is: DayReading['is']) => ('weekday' in is ? { ...is, strict: true } : is)

/** "5/6" and "5/6/24", the day first but in America, where "25/12" has only one meaning, too. */
function writtenDate(word: string, today: string): string | null {
  const [, first, second, year] = /^(\d{1,2})\/(\d{1,2})(?:\/(\d{4}|\d\d))?$/.exec(word) ?? []
  if (!first || !second) return null
  const dateIn = (month: string, day: string) =>
    year ? calendarDay(year.padStart(4, '20'), month, day) : comingDate(month, day, today)
  return (isMonthFirst() ? dateIn(first, second) : null) ?? dateIn(second, first)
}

/** "5 may", "5th may" and "march 5"; "may 5" may be "may" the verb. */
function dateOf(first: string, second: string): [month: string, day: string] | null {
  const ahead = MONTH_WORDS.get(second)
  const behind = first === 'may' ? undefined : MONTH_WORDS.get(first)
  const [, day] = /^(\d{1,2})(?:st|nd|rd|th)?$/.exec(ahead ? first : second) ?? []
  const month = ahead ?? behind
  return month && day ? [String(month), day] : null
}

/** This year's date, or next year's once it has passed. */
function comingDate(month: string, day: string, today: string): string | null {
  const year = today.slice(0, 4)
  const date = calendarDay(year, month, day)
  if (!date || date >= today) return date
  return calendarDay(String(Number(year) + 1), month, day) ?? date
}

const calendarDay = (year: string, month: string, day: string) =>
  parseDay(`${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`)
