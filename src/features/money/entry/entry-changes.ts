import { type Answer, failed } from '@/core/data/answer'
import { uuidOf } from '@/core/ids'
import { parseAmount } from '../amounts'
import { changeEntry } from '../entries-store'
import type { MoneyEntryRecord, MoneyRule } from '../records'
import { loadRule, saveRecurring } from '../repeat-store'
import { type EntryForm, ruleFrom } from './entry-rules'

/** The same for an entry at every time: it never repeats twice. */
export const ruleIdOf = (entryId: string) => uuidOf(entryId)

export const NO_REPEAT = 'money:no-repeat'

type Saved = { entry: MoneyEntryRecord; rule: MoneyRule | null }

/** Writes what was changed of an entry, over what was `seen` of it, and then what it gives rise to. */
export async function saveChanges(
  uid: string,
  entry: MoneyEntryRecord,
  { repeat = 'none', ...form }: Partial<EntryForm>,
  seen: Partial<EntryForm>[],
): Promise<Answer<Saved>> {
  const wordsOf = ({ amount, repeat: _repeat, ...words }: Partial<EntryForm>) => ({
    ...words,
    amountMinor: amount === undefined ? undefined : (parseAmount(amount, entry.currency) ?? undefined),
  })
  const changed: Answer<MoneyEntryRecord> =
    Object.keys(form).length > 0
      ? await changeEntry(entry.id, wordsOf(form), seen.map(wordsOf))
      : { state: 'ready', value: entry }
  if (changed.state !== 'ready') return changed
  const stored = changed.value
  if (repeat === 'none' || stored.kind === 'received' || stored.recurringId) {
    return { state: 'ready', value: { entry: stored, rule: null } }
  }
  const { amountMinor: minor, currency, category, note, localDate } = stored
  const rule = { amountMinor: minor, currency, category, note, ...ruleFrom(repeat, localDate) }
  const id = ruleIdOf(entry.id)
  // How it repeats may have been said on another phone, or before this one had read that: it stays.
  const there = await loadRule(id)
  const saved = there.state === 'ready' && !there.value ? await saveRecurring(uid, id, rule) : there
  if (saved.state === 'ready') return { state: 'ready', value: { entry: stored, rule: saved.value } }
  return failed(saved.state === 'failed' ? saved.why : 'refused', NO_REPEAT)
}
