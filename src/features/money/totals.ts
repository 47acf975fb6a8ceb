import { within } from '@/core/cut-text'
import { shiftDay } from '@/core/days'
import { grouped } from '@/core/grouped'
import { joinedList } from '@/core/joined-list'
import { formatMoney } from './amounts'
import { categoryFor, isBuiltIn, type MoneyCategory } from './categories'
import type { MoneyEntryRecord } from './records'

// What entries come to. Two currencies are never added, and what was received is no spending.

type Entry = MoneyEntryRecord
type Amount = Pick<Entry, 'kind' | 'currency' | 'amountMinor'>
type Filed = Amount & Pick<Entry, 'category'>
type Dated = Filed & Pick<Entry, 'localDate' | 'createdAt'>

const ofKind = <T extends Pick<Entry, 'kind'>>(entries: readonly T[], kind: Entry['kind']) =>
  entries.filter((entry) => entry.kind === kind)
const sum = (entries: readonly Amount[]) => entries.reduce((minor, entry) => minor + entry.amountMinor, 0)

export type CurrencyTotal = { currency: string; minor: number }

const totalsOf = (entries: readonly Amount[]): CurrencyTotal[] =>
  [...grouped(entries, ({ currency }) => currency)]
    .map(([currency, own]) => ({ currency, minor: sum(own) }))
    .sort((a, b) => b.minor - a.minor)

/** What was spent in each currency, the largest sum first. */
export const totals = (entries: readonly Amount[]): CurrencyTotal[] => totalsOf(ofKind(entries, 'spent'))
export const receivedTotals = (entries: readonly Amount[]): CurrencyTotal[] => totalsOf(ofKind(entries, 'received'))

/** How an amount is written: as it is, or masked while amounts are hidden. */
export type Write = (minor: number, currency: string) => string

const lineOf = (sums: readonly CurrencyTotal[], write: Write) =>
  sums.length === 0 ? null : joinedList(sums.map(({ minor, currency }) => write(minor, currency)))

/** Null where nothing was spent. */
export const totalsLine = (entries: readonly Amount[], write: Write = formatMoney): string | null =>
  lineOf(totals(entries), write)

export type CategoryShare = { category: string; minor: number; count: number; share: number }

/** One currency's spending by category, the largest first. */
export function byCategory(entries: readonly Filed[], currency: string): CategoryShare[] {
  const spent = ofKind(entries, 'spent').filter((entry) => entry.currency === currency)
  const all = sum(spent)
  return [...grouped(spent, ({ category }) => category)]
    .map(([category, own]) => ({ category, minor: sum(own), count: own.length, share: all === 0 ? 0 : sum(own) / all }))
    .sort((a, b) => b.minor - a.minor)
}

/** The currency of most spendings; of two alike the one that comes first. */
export function mainCurrency(entries: readonly Amount[], fallback: string): string {
  const [most] = [...grouped(ofKind(entries, 'spent'), ({ currency }) => currency)].sort(
    ([, a], [, b]) => b.length - a.length,
  )
  return most?.[0] ?? fallback
}

const momentOf = ({ localDate, createdAt }: Dated) => `${localDate}|${createdAt}`
const latest = (entries: readonly Dated[]) => entries.map(momentOf).sort().at(-1) ?? ''
/** The largest first; texts as they sort, the later ones first. */
const down = (a: string | number, b: string | number) => (a === b ? 0 : a < b ? 1 : -1)

export type UsualAmount = { amountMinor: number; currency: string; times: number }

/** What a category usually costs, as the last weeks tell, in the one currency that is used most for it. */
export function topAmounts(
  entries: readonly Dated[],
  category: string,
  today: string,
  { n = 4, days = 60 }: { n?: number; days?: number } = {},
): UsualAmount[] {
  const from = shiftDay(today, 1 - Math.max(1, Math.trunc(days)))
  const paid = ofKind(entries, 'spent').filter(
    (entry) =>
      entry.category === category &&
      Number.isInteger(entry.amountMinor) &&
      entry.amountMinor > 0 &&
      entry.localDate >= from &&
      entry.localDate <= today.slice(0, 10),
  )
  const [most] = [...grouped(paid, ({ currency }) => currency)].sort(
    ([a, ofA], [b, ofB]) => down(ofA.length, ofB.length) || down(latest(ofA), latest(ofB)) || down(b, a),
  )
  if (!most) return []
  return [...grouped(most[1], ({ amountMinor }) => amountMinor)]
    .sort(([a, ofA], [b, ofB]) => down(ofA.length, ofB.length) || down(latest(ofA), latest(ofB)) || a - b)
    .slice(0, Math.max(0, Math.trunc(n)))
    .map(([amountMinor, own]) => ({ amountMinor, currency: most[0], times: own.length }))
}

export type AgainPair = UsualAmount & { category: string }

/** What was paid more than once: an amount with its category. */
export const againPairs = (entries: readonly Dated[], currency: string, limit = 3): AgainPair[] =>
  [
    ...grouped(
      ofKind(entries, 'spent').filter((entry) => entry.currency === currency),
      (entry) => `${entry.category}|${entry.amountMinor}`,
    ).values(),
  ]
    .filter((own) => own.length >= 2)
    .sort((a, b) => down(a.length, b.length) || down(latest(a), latest(b)))
    .slice(0, limit)
    .flatMap((own) => (own[0] ? [{ ...own[0], times: own.length }] : []))
    .map(({ amountMinor, category, times }) => ({ amountMinor, currency, category, times }))

/**
 * A day's spending in a sentence. While a person's own categories can't be read, `namesKnown` is false, and theirs aren't
 * called "Other".
 */
export function daySentence(
  entries: readonly (Filed & Pick<Entry, 'note'>)[],
  own: readonly MoneyCategory[] = [],
  namesKnown = true,
  write: Write = formatMoney,
): { text: string; detail: string | null } | null {
  const line = totalsLine(entries, write)
  if (line === null) return null
  const spent = ofKind(entries, 'spent')
  const named = spent.filter(({ category }) => namesKnown || isBuiltIn(category))
  const labels = [...new Set(named.map(({ category }) => within(categoryFor(category, own).label)))]
  const [only] = spent
  if (only && spent.length === 1) {
    return { text: `Spent ${line}${labels[0] ? ` on ${labels[0]}` : ''}`, detail: only.note?.trim() || null }
  }
  const more = labels.length > 3 ? ` and ${labels.length - 3} more` : ''
  return { text: `Spent ${line}`, detail: labels.length === 0 ? null : `${labels.slice(0, 3).join(', ')}${more}` }
}

export function receivedSentence(entries: readonly Amount[], write: Write = formatMoney): string | null {
  const line = lineOf(receivedTotals(entries), write)
  return line === null ? null : `Received ${line}`
}

export type MoodDay = { date: string; hard: boolean }
export type HeavyDaySpend = { heavyDays: number; otherDays: number; heavyAvg: number; otherAvg: number }

/** What hard days cost beside the others that have a mood; null while there are too few of either. */
export function heavyDaySpend(
  entries: readonly (Amount & Pick<Entry, 'localDate'>)[],
  moods: readonly MoodDay[],
  currency: string,
  least = 3,
): HeavyDaySpend | null {
  const spent = grouped(
    ofKind(entries, 'spent').filter((entry) => entry.currency === currency),
    ({ localDate }) => localDate,
  )
  const days = [...grouped(moods, ({ date }) => date).values()].flatMap((rows) => rows.slice(0, 1))
  const average = (own: MoodDay[]) =>
    Math.round(own.reduce((all, { date }) => all + sum(spent.get(date) ?? []), 0) / own.length)
  const heavy = days.filter(({ hard }) => hard)
  const other = days.filter(({ hard }) => !hard)
  if (heavy.length < least || other.length < least) return null
  return { heavyDays: heavy.length, otherDays: other.length, heavyAvg: average(heavy), otherAvg: average(other) }
}

export const heavyDayLine = (
  figures: HeavyDaySpend,
  currency: string,
  span = 'this month',
  write: Write = formatMoney,
): string => {
  const days = figures.heavyDays === 1 ? 'heavy day' : `${figures.heavyDays} heavy days`
  const about = (minor: number) => write(minor, currency)
  return `On your ${days} ${span} you spent about ${about(figures.heavyAvg)} a day. On other days, about ${about(figures.otherAvg)}.`
}
