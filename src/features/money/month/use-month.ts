import type { Answer } from '@/core/data/answer'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { monthDays, monthOf, shiftDay, shiftMonth } from '@/core/days'
import { useCategories } from '../categories-store'
import { loadEntries } from '../entries-store'
import { moodDays } from '../mood-days'
import { usePrefs } from '../prefs-store'
import type { MoneyEntryRecord } from '../records'
import { loadRecurring } from '../repeat-store'
import { loadBillShares } from './bill-shares'
import { LATELY_DAYS, latelyFrom, ofMonth, withEntry } from './month-figures'

/** What isn't loaded, or isn't there, is null. */
const known = <T>(shown: Exclude<Answer<T>, { state: 'failed' }> | null): T | null =>
  shown?.state === 'ready' ? shown.value : null

/** Everything that the month's screen shows. It asks for all of it at once, and for each entry once. */
export function useMonth(uid: string, today: string, month: string) {
  const thisMonth = monthOf(today)
  const isNow = month === thisMonth
  const { from, to } = monthDays(month)

  const prefs = usePrefs()
  const categories = useCategories(uid)
  const lately = useLoad(
    `money-lately:${uid}:${thisMonth}`,
    () => loadEntries(uid, latelyFrom(today), monthDays(thisMonth).to),
    ['money_entries'],
    'money-lately',
  )
  const earlier = useLoad(
    isNow ? null : `money-month:${uid}:${month}`,
    () => loadEntries(uid, monthDays(shiftMonth(month, -1)).from, to),
    ['money_entries'],
    `money-month:${month}`,
  )
  const rules = useLoad(
    `money-rules:${uid}`,
    () => loadRecurring(uid, shiftDay(today, -6)),
    ['money_recurring', 'money_recurring_skips'],
    'money-rules',
  )
  const moods = useLoad(`money-moods:${uid}:${month}`, () => moodDays(uid, from, to), ['journal_entries'])
  const bills = useLoad(
    `money-bills:${uid}:${month}`,
    () => loadBillShares(from, to),
    ['circle_bills'],
    `money-bills:${month}`,
  )

  const shown = isNow ? lately : earlier
  const latest = known(lately.data)
  const entries = known(shown.data)
  const all = [prefs, categories, lately, rules, moods, bills, ...(isNow ? [] : [earlier])]
  const change = (update: (entries: MoneyEntryRecord[]) => MoneyEntryRecord[]) => {
    for (const load of [lately, earlier]) load.change((data) => withValue(data, update))
  }
  return {
    prefs,
    categories,
    rules,
    /** The server doesn't have money yet. */
    isMissing: prefs.data?.state === 'missing' || shown.data?.state === 'missing',
    /** The month's, or null while they aren't known. */
    entries: entries && ofMonth(entries, month),
    monthBefore: ofMonth(entries ?? [], shiftMonth(month, -1)),
    /** All since the month before this one, or longer. */
    latest,
    /** Those of the last weeks. */
    recent: latest?.filter(({ localDate }) => localDate >= shiftDay(today, -LATELY_DAYS) && localDate <= today),
    moods: known(moods.data),
    bills: known(bills.data),
    /** As a page takes it: without the settings nobody knows whether amounts may be shown. */
    load: {
      data: prefs.data && shown.data,
      failed: prefs.failed || shown.failed,
      refreshing: all.some(({ refreshing }) => refreshing),
      savedAt: shown.savedAt ?? prefs.savedAt,
      reload: () => Promise.all(all.map(({ reload }) => reload())),
      refresh: () => Promise.all(all.map(({ refresh }) => refresh())),
    },
    /** Whether an entry of this day would be among the entries, were it still there. */
    shows: (day: string) => entries !== null && monthOf(day) === month,
    place: (entry: MoneyEntryRecord) => change((entries) => withEntry(entries, entry)),
    remove: (id: string) => change((entries) => entries.filter((entry) => entry.id !== id)),
  }
}

export type Month = ReturnType<typeof useMonth>
