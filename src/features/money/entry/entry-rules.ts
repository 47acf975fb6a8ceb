import { shiftDay, weekdayOf } from '@/core/days'
import { amountText } from '../amounts'
import { CATEGORIES, type MoneyCategory, PAID_WITH, type PaidWith, paidWithChoices } from '../categories'
import type { MoneyEntryRecord, MoneyRule } from '../records'
import { ruleLine } from '../repeat-rules'

/** What can be changed of an entry, as its fields hold it. */
export type EntryForm = {
  amount: string
  category: string
  localDate: string
  note: string
  paidWith: string | null
  repeat: 'none' | MoneyRule['every']
}

/** `rule` is what repeats since somebody said so here. */
export const formOf = (entry: MoneyEntryRecord, rule?: MoneyRule): EntryForm => ({
  amount: amountText(entry.amountMinor, entry.currency),
  category: entry.category,
  localDate: entry.localDate,
  note: entry.note ?? '',
  paidWith: entry.paidWith,
  repeat: rule?.every ?? 'none',
})

/** The built-in categories, then a person's own. One that was put away stays where it is in use. */
export const categoriesFor = (own: readonly MoneyCategory[], used: readonly string[]): MoneyCategory[] => [
  ...CATEGORIES,
  ...own.filter(({ key, archived }) => !archived || used.includes(key)),
]

/** What an entry was paid with stays among the choices, also where its currency doesn't offer it. */
export function paidWithFor(currency: string, chosen: string | null): PaidWith[] {
  const choices = paidWithChoices(currency)
  const other = PAID_WITH.find(({ key }) => key === chosen)
  return other && !choices.includes(other) ? [...choices, other] : choices
}

/** What begins with an entry falls due on the same weekday or date, from the next day on. */
export const ruleFrom = (every: MoneyRule['every'], day: string) => ({
  every,
  dayOfMonth: every === 'month' ? Number(day.slice(8, 10)) || 1 : null,
  weekday: every === 'week' ? weekdayOf(day) : null,
  startsOn: shiftDay(day, 1),
})

export const repeatWords = (every: MoneyRule['every'], day: string): string => ruleLine(ruleFrom(every, day))

/** Some months don't have the day. */
export const isLateInMonth = (rule: Pick<MoneyRule, 'every' | 'dayOfMonth'>): boolean =>
  rule.every === 'month' && (rule.dayOfMonth ?? 0) >= 29
