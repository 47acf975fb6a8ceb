import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { noteOf } from '../entries-store'
import { nameOf } from '../name-of'
import type { OweRecord } from './owe-rules'

const COLUMNS = ['id', 'person', 'direction', 'amount_minor', 'currency', 'note', 'local_date', 'settled_on'] as const

type Row = Pick<Database['public']['Tables']['money_owe']['Row'], (typeof COLUMNS)[number]>

const toOwe = (row: Row): OweRecord => ({
  id: row.id,
  person: row.person,
  direction: row.direction === 'borrowed' ? 'borrowed' : 'lent',
  amountMinor: row.amount_minor,
  currency: row.currency,
  note: row.note,
  localDate: row.local_date,
  settledOn: row.settled_on,
})

const notes = (uid: string) => backend.from('money_owe').select(COLUMNS.join()).eq('user_id', uid)

/** All that is open, the newest day first: its totals need every one. */
export async function loadOpen(uid: string): Promise<Answer<OweRecord[]>> {
  const rows = await askAll((from, to) =>
    notes(uid)
      .is('settled_on', null)
      .order('local_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to)
      .overrideTypes<Row[], { merge: false }>(),
  )
  return mapAnswer(rows, (found) => found.map(toOwe))
}

/** The latest settled first. */
export async function loadSettled(uid: string): Promise<Answer<OweRecord[]>> {
  const rows = await askAll((from, to) =>
    notes(uid)
      .not('settled_on', 'is', null)
      .order('settled_on', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to)
      .overrideTypes<Row[], { merge: false }>(),
  )
  return mapAnswer(rows, (found) => found.map(toOwe))
}

export type SettledFacts = { count: number; currency: string | null }

/** How many are settled, and the currency of the newest: enough until somebody wants to see them. */
export const countSettled = (uid: string): Promise<Answer<SettledFacts>> =>
  ask(
    backend
      .from('money_owe')
      .select('currency', { count: 'exact' })
      .eq('user_id', uid)
      .not('settled_on', 'is', null)
      .order('local_date', { ascending: false })
      .limit(1)
      .then((answer) =>
        answer.error
          ? answer
          : { ...answer, data: { count: answer.count ?? 0, currency: answer.data[0]?.currency ?? null } },
      ) as Response<SettledFacts>,
    isMissingSchema,
  )

export type OweWords = Omit<OweRecord, 'id' | 'settledOn'>

/** Adds a note with the id that was made for its form. While nobody has seen it stored, newer words are the same note's. */
export async function addOwe(uid: string, id: string, words: OweWords): Promise<Answer<OweRecord>> {
  const row = {
    id,
    user_id: uid,
    person: nameOf(words.person),
    direction: words.direction,
    amount_minor: words.amountMinor,
    currency: words.currency,
    note: noteOf(words.note),
    local_date: words.localDate,
  }
  const added = await addOnce('money_owe', row, { back: COLUMNS, isMissing: isMissingSchema })
  return mapAnswer(added, toOwe)
}

/** Null opens it again. */
export const setOweSettled = (id: string, settledOn: string | null): Promise<Answer<unknown>> =>
  updateOne('money_owe', id, { settled_on: settledOn })

export const removeOwe = (id: string): Promise<Answer<boolean>> => deleteOne('money_owe', id)
