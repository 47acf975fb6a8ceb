import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { addPhotoRow, type PhotoOutcome } from '@/core/files/photo-rows'
import { makePhotoStore, type PickedPhoto } from '@/core/files/photo-store'
import { type MoneyEntryRecord, toKind } from './records'

export const ENTRY_COLUMNS = [
  'id',
  'local_date',
  'kind',
  'amount_minor',
  'currency',
  'category',
  'note',
  'receipt_path',
  'created_at',
  'paid_with',
  'recurring_id',
  'due_on',
] as const

type Row = Pick<Database['public']['Tables']['money_entries']['Row'], (typeof ENTRY_COLUMNS)[number]>

export const toEntry = (row: Row): MoneyEntryRecord => ({
  id: row.id,
  localDate: row.local_date,
  kind: toKind(row.kind),
  amountMinor: row.amount_minor,
  currency: row.currency,
  category: row.category,
  note: row.note,
  receiptPath: row.receipt_path,
  createdAt: row.created_at,
  paidWith: row.paid_with,
  recurringId: row.recurring_id,
  dueOn: row.due_on,
})

/** From one day to another, the newest first. */
export async function loadEntries(uid: string, from: string, to: string): Promise<Answer<MoneyEntryRecord[]>> {
  const rows = await askAll((first, last) =>
    backend
      .from('money_entries')
      .select(ENTRY_COLUMNS.join())
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .order('local_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .range(first, last)
      .overrideTypes<Row[], { merge: false }>(),
  )
  return mapAnswer(rows, (found) => found.map(toEntry))
}

export type Paid = Pick<
  MoneyEntryRecord,
  'id' | 'localDate' | 'kind' | 'amountMinor' | 'currency' | 'category' | 'createdAt'
>

/** The same with no more than tells what is usually paid. */
export async function loadPaid(uid: string, from: string, to: string): Promise<Answer<Paid[]>> {
  const rows = await askAll((first, last) =>
    backend
      .from('money_entries')
      .select('id, local_date, kind, amount_minor, currency, category, created_at')
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .order('local_date', { ascending: false })
      .order('id')
      .range(first, last),
  )
  return mapAnswer(rows, (found) =>
    found.map(({ id, local_date, kind, amount_minor, currency, category, created_at }) => ({
      id,
      localDate: local_date,
      kind: toKind(kind),
      amountMinor: amount_minor,
      currency,
      category,
      createdAt: created_at,
    })),
  )
}

/** Null: it is gone. */
export async function loadEntry(id: string): Promise<Answer<MoneyEntryRecord | null>> {
  const row = await ask<Row | null>(
    backend
      .from('money_entries')
      .select(ENTRY_COLUMNS.join())
      .eq('id', id)
      .maybeSingle()
      .overrideTypes<Row, { merge: false }>(),
    isMissingSchema,
  )
  return mapAnswer(row, (found) => found && toEntry(found))
}

export type EntryWords = {
  localDate: string
  amountMinor: number
  currency: string
  category: string
  note: string | null
  /** Left out, the stored ones stay. */
  paidWith?: string | null
  kind?: MoneyEntryRecord['kind']
}

export const noteOf = (note: string | null): string | null => cutText((note ?? '').trim(), 280).trim() || null

type Columns = Pick<
  Database['public']['Tables']['money_entries']['Insert'],
  'local_date' | 'amount_minor' | 'currency' | 'category' | 'note' | 'paid_with' | 'kind'
>

/** As the row names them. What isn't said has no column. */
function columnsOf(words: EntryWords): Columns
function columnsOf(words: Partial<EntryWords>): Partial<Columns>
function columnsOf({ localDate, amountMinor, currency, category, note, paidWith, kind }: Partial<EntryWords>) {
  const columns = {
    local_date: localDate,
    amount_minor: amountMinor && Math.round(amountMinor),
    currency: currency?.toUpperCase(),
    category: category === '' ? 'other' : category,
    note: note === undefined ? undefined : noteOf(note),
    paid_with: paidWith,
    kind,
  }
  return Object.fromEntries(Object.entries(columns).filter(([, value]) => value !== undefined))
}

/** Adds an entry; `id` is kept with its form. */
export async function addEntry(uid: string, id: string, words: EntryWords): Promise<Answer<MoneyEntryRecord>> {
  const row = { id, user_id: uid, ...columnsOf(words) }
  const added = await addOnce('money_entries', row, {
    back: ENTRY_COLUMNS,
    isMissing: isMissingSchema,
  })
  return mapAnswer(added, toEntry)
}

/** Writes the given words over those that were `seen` of an entry, and leaves all others as they are. */
export async function changeEntry(
  id: string,
  words: Partial<EntryWords>,
  seen: Partial<EntryWords>[],
): Promise<Answer<MoneyEntryRecord>> {
  const changed = await writeOver('money_entries', id, columnsOf(words), {
    seen: seen.map(columnsOf),
    back: ENTRY_COLUMNS,
    isMissing: isMissingSchema,
  })
  return mapAnswer(changed, toEntry)
}

/** The row goes first: a file whose row stayed would be a broken picture. */
export async function deleteEntry(entry: Pick<MoneyEntryRecord, 'id' | 'receiptPath'>): Promise<Answer<boolean>> {
  const gone = await deleteOne('money_entries', entry.id)
  if (gone.state === 'ready' && entry.receiptPath) await receiptPhotos.remove([entry.receiptPath])
  return gone
}

/**
 * Takes back what was added just now. Where the answer got lost it is asked for once more: the entry may be gone, and would
 * go on standing in the lists.
 */
export async function takeBack(entry: Pick<MoneyEntryRecord, 'id' | 'receiptPath'>): Promise<Answer<boolean>> {
  const gone = await deleteEntry(entry)
  return gone.state === 'failed' && gone.why === 'offline' ? deleteEntry(entry) : gone
}

export const notTakenBack = (what: string) => `${what} wasn't taken back. Check your connection and try again.`

// Receipts --------------------------------------------------------------------------------------------------------------

export const receiptPhotos = makePhotoStore('money-receipts', { quality: 0.6 })

/** Gives an entry a receipt, in place of the one that it has. */
export async function addReceipt(uid: string, entry: MoneyEntryRecord, photo: PickedPhoto): Promise<PhotoOutcome> {
  const file = await receiptPhotos.upload(`${uid}/${entry.localDate}-`, photo)
  const stored = await addPhotoRow(
    file,
    async (path) => mapAnswer(await updateOne('money_entries', entry.id, { receipt_path: path }), () => path),
    (path) => receiptPhotos.remove([path]),
  )
  if ('path' in stored && entry.receiptPath && entry.receiptPath !== stored.path) {
    await receiptPhotos.remove([entry.receiptPath])
  }
  return stored
}

/** Removes the receipt that is shown. One that another phone has put in its place stays. */
export async function removeReceipt({
  id,
  receiptPath,
}: Pick<MoneyEntryRecord, 'id' | 'receiptPath'>): Promise<Answer<unknown>> {
  if (!receiptPath) return { state: 'ready', value: null }
  const changed = await surely(rowName('money_entries', { id }), () =>
    updateOne('money_entries', { id, receipt_path: receiptPath }, { receipt_path: null }),
  )
  if (changed.state !== 'ready' && !(changed.state === 'failed' && changed.why === 'gone')) return changed
  await receiptPhotos.remove([receiptPath])
  return { state: 'ready', value: null }
}
