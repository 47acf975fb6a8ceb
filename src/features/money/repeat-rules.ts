import { daysBetween, monthDays, monthOf, shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'
import type { MoneyEntryRecord, MoneyRule, RuleSkip } from './records'

/** Whether a repeating item falls due on a day. A month without the day has it on its last one. */
export function dueOn(rule: MoneyRule, day: string): boolean {
  if (rule.pausedAt || rule.endedAt || day < rule.startsOn) return false
  if (rule.every === 'week') return rule.weekday === weekdayOf(day)
  if (rule.dayOfMonth === null) return false
  const last = Number(monthDays(monthOf(day)).to.slice(8))
  return Number(day.slice(8, 10)) === Math.min(rule.dayOfMonth, last)
}

export type DueItem = { rule: MoneyRule; date: string }

/**
 * What fell due lately and was neither added nor let go, the newest day first. An entry settles the day on which it fell
 * due, also when it was moved to the day on which it was paid.
 */
export function dueItems(
  rules: readonly MoneyRule[],
  entries: readonly Pick<MoneyEntryRecord, 'recurringId' | 'dueOn'>[],
  skips: readonly RuleSkip[],
  today: string,
  days = 7,
): DueItem[] {
  const settled = new Set([
    ...entries.map((entry) => `${entry.recurringId}|${entry.dueOn}`),
    ...skips.map((skip) => `${skip.recurringId}|${skip.localDate}`),
  ])
  return Array.from({ length: days }, (_, ago) => shiftDay(today, -ago)).flatMap((date) =>
    rules.filter((rule) => dueOn(rule, date) && !settled.has(`${rule.id}|${date}`)).map((rule) => ({ rule, date })),
  )
}

const ENDINGS = ['th', 'st', 'nd', 'rd']
/** "1st", "22nd", "113th". */
export const ordinal = (n: number) => `${n}${(Math.trunc((n % 100) / 10) !== 1 && ENDINGS[n % 10]) || 'th'}`

/** "Every week on Monday", "Every month on the 3rd". */
export const ruleLine = ({
  every,
  weekday,
  dayOfMonth,
}: Pick<MoneyRule, 'every' | 'weekday' | 'dayOfMonth'>): string =>
  every === 'week'
    ? `Every week on ${WEEKDAYS[weekday ?? 0] ?? WEEKDAYS[0]}`
    : `Every month on the ${ordinal(dayOfMonth ?? 1)}`

/** The last day with an entry, when a week or more without one lies between it and today. */
export function moneyWelcomeFor(days: readonly string[], today: string, gap = 7): string | null {
  if (days.includes(today)) return null
  const last = days
    .filter((day) => day < today)
    .sort()
    .at(-1)
  return last && daysBetween(last, today) - 1 >= gap ? last : null
}
