import { dateWords } from '@/core/date-words'
import { createdDay, daysBetween, isoDay, parseDay, shiftDay, shiftDayByMonths } from '@/core/days'

/** The quick choices for the day on which a letter to oneself comes. */
export const FUTURE_PRESETS = [
  { key: '6m', label: 'In 6 months', months: 6 },
  { key: '1y', label: 'In a year', months: 12 },
  { key: '3y', label: 'In 3 years', months: 36 },
  { key: '5y', label: 'In 5 years', months: 60 },
] as const

export const presetDay = (key: string, today: string): string =>
  shiftDayByMonths(today, FUTURE_PRESETS.find((preset) => preset.key === key)?.months ?? 12)

export const earliestFutureDay = (today: string): string => shiftDay(today, 7)
export const latestFutureDay = (today: string): string => shiftDayByMonths(today, 120)

/** The day itself, or the nearest one that a letter can wait for. */
export function clampFutureDay(day: string, today: string): string {
  const [earliest, latest] = [earliestFutureDay(today), latestFutureDay(today)]
  if (!parseDay(day) || day < earliest) return earliest
  return day > latest ? latest : day
}

/** A day or a moment in full: "24 December 2026". */
export const futureDayLabel = (at: string): string =>
  parseDay(at) || !Number.isNaN(new Date(at).getTime()) ? dateWords(parseDay(at) ?? createdDay(at), 'fullDate') : ''

const about = (n: number, unit: string) => `in about ${n} ${unit}${n === 1 ? '' : 's'}`

/** How long until a letter opens, by the calendar: it comes in the morning, also for whoever looks late in the evening. */
export function untilLabel(at: string, now: Date): string {
  const days = daysBetween(isoDay(now), createdDay(at))
  if (Number.isNaN(days)) return ''
  if (days <= 0) return 'today'
  if (days === 1) return 'tomorrow'
  if (days < 45) return `in ${days} days`
  const months = Math.round(days / 30.4)
  return months < 18 ? about(months, 'month') : about(Math.round(days / 365.25), 'year')
}

/** The quick choice that a day is, or "custom". */
export const presetOf = (day: string, today: string): string =>
  FUTURE_PRESETS.find(({ key }) => presetDay(key, today) === day)?.key ?? 'custom'
