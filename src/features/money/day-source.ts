/*
 * Turns a day's money rows into at most two lines for the day view: one for what was spent, one
 * for what came in. `rows` names the columns and filters to fetch, and `lines` gets the result.
 * Whether amounts are hidden is settled first, since it changes both the notes and the writer that
 * the two sentences share.
 */
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { formatMoney, maskedMoney, maskedWords } from './amounts'
import { toKind } from './records'
import { daySentence, receivedSentence } from './totals'

type Entry = { kind: string; amount_minor: number; currency: string; category: string; note: string | null }

type Rows = {
  money_entries?: (Entry & { created_at: string })[]
  money_categories?: { id: string; name: string; emoji: string | null }[]
  money_prefs?: { hide_amounts: boolean } | null
}

const toEntry = ({ kind, amount_minor, currency, category, note }: Entry) => ({
  kind: toKind(kind),
  amountMinor: amount_minor,
  currency,
  category,
  note,
})

/** What was spent on a day, and what came in. */
export default {
  key: 'money',
  kind: 'money',
  optional: true,
  page: '/money',
  rows: {
    money_entries: {
      columns: 'kind, amount_minor, currency, category, note, created_at',
      // Only the entries are narrowed to the day; categories and settings hold for all days.
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at.desc',
    },
    money_categories: { columns: 'id, name, emoji' },
    money_prefs: { columns: 'hide_amounts' },
  },
  lines: ({ money_entries = [], money_categories, money_prefs }: Rows, day): DayItem[] => {
    // Settings that are absent or null leave amounts visible.
    const hides = money_prefs?.hide_amounts === true
    // Notes are masked before the sentences are made, as a note can carry a sum of its own.
    const entries = money_entries
      .map(toEntry)
      .map((entry) => (hides && entry.note ? { ...entry, note: maskedWords(entry.note) } : entry))
    const own = (money_categories ?? []).map(({ id, name, emoji }) => ({ key: id, label: name, emoji: emoji ?? '🏷️' }))
    // Takes the amount but ignores it, so it fits where formatMoney does.
    const write = hides ? (_minor: number, currency: string) => maskedMoney(currency) : formatMoney
    // `own` is empty both when there are no categories and when they weren't loaded; the third
    // argument tells these apart.
    const spent = daySentence(entries, own, money_categories !== undefined, write)
    const received = receivedSentence(entries, write)
    // Entries come newest first, so both lines carry the time of the day's latest one, whichever
    // kind it is.
    const line = { kind: 'money', at: money_entries[0]?.created_at ?? null, href: `/money?date=${day}` }
    return [
      ...(spent ? [{ ...line, ...spent, id: `money:${day}`, emoji: '👛' }] : []),
      ...(received ? [{ ...line, id: `money-in:${day}`, emoji: '💵', text: received, uncounted: true as const }] : []),
    ]
  },
} satisfies DaySource
