import { createdDay, DAY_MS, shiftDay, sundayOf, weekdayOf } from '@/core/days'

/**
 * What a habit's schedule asks for and how it went. Days are counted as whole numbers since 1970, so ten years of logs
 * cost well under a millisecond and no clock change can move a day.
 */
export type HabitSchedule = { kind: 'daily' } | { kind: 'weekly' } | { kind: 'custom_days'; days: number[] }

export type HabitLog = { date: string; status: string }

const MAX_DAYS = 3650
const MAX_WEEKS = 520
const SLIP_DAYS = 14

const DAILY: HabitSchedule = { kind: 'daily' }
/** "missed" is only ever read. */
const STATUSES = new Set(['done', 'skipped', 'missed'])

export const SKIP_REASONS = ['Ill', 'Travelling', 'Rest day', 'Injured', 'Busy']

/** Digits read in place: ten years of logs shouldn't leave ten thousand scraps of text behind. */
const digits = (text: string, from: number, to: number) => {
  let value = 0
  for (let at = from; at < to; at++) {
    const digit = text.charCodeAt(at) - 48
    value = digit >= 0 && digit <= 9 ? value * 10 + digit : Number.NaN
  }
  return value
}

/** The day's number, or NaN when the text names no day. An instant counts as its date. */
function numberOf(day: string): number {
  if (day.charCodeAt(4) !== 45 || day.charCodeAt(7) !== 45) return Number.NaN
  return Date.UTC(digits(day, 0, 4), digits(day, 5, 7) - 1, digits(day, 8, 10)) / DAY_MS
}

/** The first day of 1970 was a Thursday; Sunday is 0. */
const weekdayAt = (number: number) => (((number + 4) % 7) + 7) % 7
const sundayAt = (number: number) => number - weekdayAt(number)

export const earlierDay = (a: string, b: string): string => (a < b ? a : b)
export const laterDay = (a: string, b: string): string => (a > b ? a : b)

export function scheduleFrom(frequency: string | null, customDays: number[] | null): HabitSchedule {
  if (frequency === 'custom_days') return { kind: 'custom_days', days: customDays ?? [] }
  return frequency === 'weekly' ? { kind: 'weekly' } : DAILY
}

const isDueOn = (schedule: HabitSchedule, weekday: number) =>
  schedule.kind !== 'custom_days' || schedule.days.includes(weekday)

export const isDue = (schedule: HabitSchedule, day: string): boolean => isDueOn(schedule, weekdayOf(day))

function statusByDay(logs: HabitLog[]): Map<number, string> {
  const byDay = new Map<number, string>()
  for (const { date, status } of logs) byDay.set(numberOf(date), status)
  return byDay
}

/** Each week's best word: done, else skipped, else missed. */
function statusByWeek(logs: HabitLog[]): Map<number, string> {
  const byWeek = new Map<number, string>()
  for (const { date, status } of logs) {
    if (!STATUSES.has(status)) continue
    const week = sundayAt(numberOf(date))
    const known = byWeek.get(week)
    if (known !== 'done' && (status === 'done' || known !== 'skipped')) byWeek.set(week, status)
  }
  return byWeek
}

/** The run that goes on today. A day or week still open doesn't end it, a skipped one neither ends nor lengthens it. */
export function streak(logs: HabitLog[], today: string, schedule: HabitSchedule = DAILY): number {
  const now = numberOf(today)
  const weekly = schedule.kind === 'weekly'
  const states = weekly ? statusByWeek(logs) : statusByDay(logs)
  const step = weekly ? 7 : 1
  const latest = weekly ? sundayAt(now) : now
  let at = states.get(latest) === 'done' ? latest : latest - step
  let count = 0
  for (let looked = weekly ? MAX_WEEKS : MAX_DAYS; looked > 0; looked--, at -= step) {
    if (!weekly && !isDueOn(schedule, weekdayAt(at))) continue
    const status = states.get(at)
    if (status === 'done') count++
    else if (status !== 'skipped') break
  }
  return count
}

/** Whether today's run may have begun before the first day whose logs are known. */
export function runsPast(
  logs: HabitLog[],
  firstKnown: string,
  today: string,
  schedule: HabitSchedule = DAILY,
): boolean {
  const weekBefore = Array.from({ length: 7 }, (_, n) => ({ date: shiftDay(firstKnown, n - 7), status: 'done' }))
  return streak([...weekBefore, ...logs], today, schedule) > streak(logs, today, schedule)
}

/** The longest run there ever was. Done days count here even where the schedule doesn't ask for them. */
export function longestStreak(logs: HabitLog[], schedule: HabitSchedule = DAILY): number {
  const weekly = schedule.kind === 'weekly'
  const states = weekly ? statusByWeek(logs) : statusByDay(logs)
  const step = weekly ? 7 : 1
  const done = [...states].flatMap(([at, status]) => (status === 'done' ? [at] : [])).sort((a, b) => a - b)
  let longest = 0
  let run = 0
  let last = Number.NaN
  for (const at of done) {
    let open = last + step
    while (open < at && (states.get(open) === 'skipped' || (!weekly && !isDueOn(schedule, weekdayAt(open)))))
      open += step
    run = open === at ? run + 1 : 1
    longest = Math.max(longest, run)
    last = at
  }
  return longest
}

export const statusOn = (logs: readonly HabitLog[], day: string): string | null =>
  logs.findLast(({ date }) => date === day)?.status ?? null

/** The day's log takes the place of the one before it; null takes it away. */
export const withStatus = (logs: readonly HabitLog[], day: string, status: string | null): HabitLog[] => [
  ...logs.filter(({ date }) => date !== day),
  ...(status === null ? [] : [{ date: day, status }]),
]

type Span = { states: Map<number, string>; from: number; to: number; step: number }

/** The days, or weeks, between two days, with what was logged between them. */
function spanOf(logs: HabitLog[], from: string, to: string, schedule: HabitSchedule): Span {
  const [first, last] = [numberOf(from), numberOf(to)]
  const within = logs.filter(({ date }) => {
    const at = numberOf(date)
    return at >= first && at <= last
  })
  return schedule.kind === 'weekly'
    ? { states: statusByWeek(within), from: sundayAt(first), to: sundayAt(last), step: 7 }
    : { states: statusByDay(within), from: first, to: last, step: 1 }
}

function count(
  { states, from, to, step }: Span,
  schedule: HabitSchedule,
  isOpen: (at: number, status?: string) => boolean,
) {
  let [done, owed] = [0, 0]
  const end = Math.min(to, from + (step === 7 ? MAX_WEEKS - 1 : MAX_DAYS - 1) * step)
  for (let at = from; at <= end; at += step) {
    const status = states.get(at)
    if (status === 'skipped' || (step === 1 && !isDueOn(schedule, weekdayAt(at))) || isOpen(at, status)) continue
    owed++
    if (status === 'done') done++
  }
  return { done, owed }
}

/** The share of what was asked for that was done, in percent. The last day or week counts once it is decided. */
export function completionRate(
  logs: HabitLog[],
  from: string,
  to: string,
  schedule: HabitSchedule = DAILY,
): number | null {
  const span = spanOf(logs, from, to, schedule)
  const decided = schedule.kind === 'weekly' ? ['done'] : ['done', 'missed']
  const { done, owed } = count(span, schedule, (at, status) => at === span.to && !decided.includes(status ?? ''))
  return owed === 0 ? null : Math.round((done / owed) * 100)
}

/** What was done of what was asked for, the last day or week included. */
export function tally(logs: HabitLog[], from: string, to: string, schedule: HabitSchedule = DAILY) {
  if (numberOf(to) < numberOf(from)) return { done: 0, owed: 0 }
  return count(spanOf(logs, from, to, schedule), schedule, () => false)
}

export type WeekCell = { date: string; status: string | null; due: boolean; future: boolean; isToday: boolean }

/** This week's seven days, Sunday first. */
export function thisWeek(logs: HabitLog[], today: string, schedule: HabitSchedule = DAILY): WeekCell[] {
  const states = new Map(logs.map(({ date, status }) => [date.slice(0, 10), status]))
  const day = shiftDay(today, 0)
  const sunday = sundayOf(day)
  return [0, 1, 2, 3, 4, 5, 6].map((weekday) => {
    const date = shiftDay(sunday, weekday)
    return {
      date,
      status: states.get(date) ?? null,
      due: isDueOn(schedule, weekday),
      future: date > day,
      isToday: date === day,
    }
  })
}

/** Whether yesterday was left open after a day that was kept, and today can still make up for it. */
export function slippedYesterday(logs: HabitLog[], today: string, schedule: HabitSchedule, createdAt: string): boolean {
  if (schedule.kind === 'weekly') return false
  const yesterday = numberOf(today) - 1
  const created = numberOf(createdDay(createdAt))
  if (created >= yesterday) return false
  const states = statusByDay(logs)
  const kept = (at: number) => ['done', 'skipped'].includes(states.get(at) ?? '')
  if (kept(yesterday + 1) || kept(yesterday) || !isDueOn(schedule, weekdayAt(yesterday))) return false
  for (let at = yesterday - 1; at >= created && at >= yesterday - SLIP_DAYS; at--) {
    if (isDueOn(schedule, weekdayAt(at))) return kept(at)
  }
  return false
}

export function rateLabel(percent: number | null, schedule: HabitSchedule = DAILY): string | null {
  if (percent === null) return null
  const unit = streakUnit(schedule, 1)
  if (percent >= 90) return `almost every ${unit}`
  if (percent >= 70) return `most ${unit}s`
  return percent >= 40 ? `some ${unit}s` : 'rarely, so far'
}

export function streakUnit(schedule: HabitSchedule, n: number): string {
  const unit = schedule.kind === 'weekly' ? 'week' : 'day'
  return n === 1 ? unit : `${unit}s`
}
