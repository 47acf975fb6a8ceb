import { monthName, monthOf, shiftDay, shiftMonth } from '@/core/days'
import { grouped } from '@/core/grouped'
import type { MoneyEntryRecord } from '../records'
import { byCategory, type CategoryShare, type CurrencyTotal, mainCurrency, receivedTotals, totals } from '../totals'

/** So many days back count for what is paid again and again. */
export const LATELY_DAYS = 60

export type DayEntries = {
  /** The day. */
  id: string
  entries: MoneyEntryRecord[]
}

export type MonthFigures = {
  /** The one that most was spent in: its total leads. */
  currency: string
  total: number
  /** The same of the month before. */
  before: number
  others: CurrencyTotal[]
  received: CurrencyTotal[]
  categories: CategoryShare[]
}

/** "March", where the year stands above. */
export const monthWord = (month: string): string => monthName(month).split(' ')[0] ?? ''

const down = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1)

export const newestFirst = (entries: readonly MoneyEntryRecord[]): MoneyEntryRecord[] =>
  [...entries].sort((a, b) => down(a.localDate, b.localDate) || down(a.createdAt, b.createdAt))

/** The list with an entry that was just written, in its place. */
export const withEntry = (entries: readonly MoneyEntryRecord[], entry: MoneyEntryRecord): MoneyEntryRecord[] =>
  newestFirst([entry, ...entries.filter(({ id }) => id !== entry.id)])

export const ofMonth = (entries: readonly MoneyEntryRecord[], month: string): MoneyEntryRecord[] =>
  entries.filter(({ localDate }) => monthOf(localDate) === month)

/** The first day that the screen needs for this month: the one before is compared, and the last weeks tell what is usual. */
export function latelyFrom(today: string): string {
  const before = `${shiftMonth(monthOf(today), -1)}-01`
  const weeks = shiftDay(today, -LATELY_DAYS)
  return before < weeks ? before : weeks
}

export function monthFigures(
  entries: readonly MoneyEntryRecord[],
  monthBefore: readonly MoneyEntryRecord[],
  chosen: string | null,
): MonthFigures {
  const currency = mainCurrency(entries, chosen ?? entries[0]?.currency ?? 'USD')
  const sums = totals(entries)
  const of = (all: readonly CurrencyTotal[]) => all.find((one) => one.currency === currency)?.minor ?? 0
  return {
    currency,
    total: of(sums),
    before: of(totals(monthBefore)),
    others: sums.filter((one) => one.currency !== currency),
    received: receivedTotals(entries),
    categories: byCategory(entries, currency),
  }
}

/** Entries by day, as they come. */
export const byDay = (entries: readonly MoneyEntryRecord[]): DayEntries[] =>
  [...grouped(entries, ({ localDate }) => localDate)].map(([id, own]) => ({ id, entries: own }))
