import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { addOnce, rowName, updateOne } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import { ENTRY_COLUMNS, noteOf, toEntry } from './entries-store'
import type { MoneyEntryRecord, MoneyRule, RuleSkip } from './records'

const COLUMNS = [
  'id',
  'amount_minor',
  'currency',
  'category',
  'note',
  'every',
  'day_of_month',
  'weekday',
  'starts_on',
  'paused_at',
  'ended_at',
] as const

type Row = Pick<Database['public']['Tables']['money_recurring']['Row'], (typeof COLUMNS)[number]>

const toRule = (row: Row): MoneyRule => ({
  id: row.id,
  amountMinor: row.amount_minor,
  currency: row.currency,
  category: row.category,
  note: row.note,
  every: row.every === 'week' ? 'week' : 'month',
  dayOfMonth: row.day_of_month,
  weekday: row.weekday,
  startsOn: row.starts_on,
  pausedAt: row.paused_at,
  endedAt: row.ended_at,
})

/** What repeats and wasn't stopped, with the due days since `from` that were let go. */
export async function loadRecurring(
  uid: string,
  from: string,
): Promise<Answer<{ rules: MoneyRule[]; skips: RuleSkip[] }>> {
  type WithSkips = Row & { money_recurring_skips: { local_date: string }[] }
  const rows = await ask<WithSkips[]>(
    backend
      .from('money_recurring')
      .select(`${COLUMNS.join()}, money_recurring_skips(local_date)`)
      .eq('user_id', uid)
      .is('ended_at', null)
      .gte('money_recurring_skips.local_date', from)
      .order('created_at')
      .overrideTypes<WithSkips[], { merge: false }>(),
    isMissingSchema,
  )
  return mapAnswer(rows, (found) => ({
    rules: found.map(toRule),
    skips: found.flatMap(({ id, money_recurring_skips }) =>
      money_recurring_skips.map((skip) => ({ recurringId: id, localDate: skip.local_date })),
    ),
  }))
}

/** What repeats under this id by now; null where nothing does, or it was stopped. */
export async function loadRule(id: string): Promise<Answer<MoneyRule | null>> {
  const rows = backend.from('money_recurring').select(COLUMNS.join()).eq('id', id).is('ended_at', null)
  const row = await ask(rows.maybeSingle().overrideTypes<Row, { merge: false }>(), isMissingSchema)
  return mapAnswer(row, (found) => found && toRule(found))
}

export type RuleWords = Omit<MoneyRule, 'id' | 'pausedAt' | 'endedAt'>

const columnsOf = (words: RuleWords) => ({
  amount_minor: Math.round(words.amountMinor),
  currency: words.currency.toUpperCase(),
  category: words.category || 'other',
  note: noteOf(words.note),
  every: words.every,
  day_of_month: words.every === 'month' ? words.dayOfMonth : null,
  weekday: words.every === 'week' ? words.weekday : null,
  starts_on: words.startsOn,
})

/**
 * Adds what repeats, or writes over it. What began as an entry has `uuidOf` the entry's id: so there is never a second
 * one of it, and one that was stopped begins anew, also if it was paused before.
 */
export async function saveRecurring(uid: string, id: string, words: RuleWords): Promise<Answer<MoneyRule>> {
  const row = { id, user_id: uid, ...columnsOf(words), paused_at: null, ended_at: null }
  // It may have been paused or stopped since.
  const saved = await surely(rowName('money_recurring', { id }), () =>
    addOnce('money_recurring', row, { isOurs: () => true, back: COLUMNS, isMissing: isMissingSchema }),
  )
  return mapAnswer(saved, toRule)
}

const now = () => new Date().toISOString()

export const setRecurringPaused = (id: string, paused: boolean): Promise<Answer<unknown>> =>
  updateOne('money_recurring', id, { paused_at: paused ? now() : null })

/** Entries that were added from it stay. */
export const stopRecurring = (id: string): Promise<Answer<unknown>> =>
  updateOne('money_recurring', id, { ended_at: now() })

const ENTRY = ENTRY_COLUMNS.join()
type EntryRow = Parameters<typeof toEntry>[0]

const aboutDue = (ruleId: string, day: string) => `due ${ruleId} ${day}`

/** Adds the entry of a due day, which there is once: from another phone it may be there already. */
export async function addFromRule(uid: string, rule: MoneyRule, day: string): Promise<Answer<MoneyEntryRecord>> {
  const row = {
    id: uuidOf(`${rule.id}:${day}`),
    user_id: uid,
    local_date: day,
    amount_minor: rule.amountMinor,
    currency: rule.currency,
    category: rule.category,
    note: rule.note,
    recurring_id: rule.id,
  }
  const add = () =>
    backend.from('money_entries').insert(row).select(ENTRY).single().overrideTypes<EntryRow, { merge: false }>()
  const added = await surely(aboutDue(rule.id, day), () => ask(add(), isMissingSchema))
  if (added.state !== 'failed' || added.why !== 'taken') return mapAnswer(added, toEntry)
  const there = await ask(
    backend
      .from('money_entries')
      .select(ENTRY)
      .eq('user_id', uid)
      .eq('recurring_id', rule.id)
      .eq('due_on', day)
      .single()
      .overrideTypes<EntryRow, { merge: false }>(),
  )
  return mapAnswer(there, toEntry)
}

/** Letting the same day go twice is harmless. */
export const skipRule = (uid: string, ruleId: string, day: string): Promise<Answer<null>> => {
  const row = { user_id: uid, recurring_id: ruleId, local_date: day }
  const options = { onConflict: 'user_id,recurring_id,local_date', ignoreDuplicates: true }
  return surely(aboutDue(ruleId, day), () => ask(backend.from('money_recurring_skips').upsert(row, options)))
}
