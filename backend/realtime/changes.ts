import type { Tx } from '../db.ts'

/** What a channel asked to hear of a table, with the number under which the client knows it. */
export type Wish = { id: number; event: string; schema?: string; table?: string; filter?: string }

export type Change = {
  table_name: string
  operation: 'INSERT' | 'UPDATE' | 'DELETE'
  new_row: Record<string, unknown> | null
  old_row: Record<string, unknown> | null
  readers: string[]
  at: Date
}

/** Changes with those columns of their rows that the app may read. */
export function readChanges(tx: Tx, ids: string[]): Promise<Change[]> {
  const readable = (row: string) =>
    `(select jsonb_object_agg(key, value) from jsonb_each(${row}) where key = any (columns)) as ${row}`
  return tx.query<Change>(
    `select table_name, operation, readers, at, ${readable('new_row')}, ${readable('old_row')}
     from realtime.changes, lateral (
       select array_agg(attname::text) as columns from pg_attribute
       where attrelid = to_regclass(format('public.%I', table_name)) and attnum > 0
         and has_column_privilege('authenticated', attrelid, attnum, 'select')
     ) readable where id = any ($1::bigint[]) order by id`,
    [ids],
  )
}

const compare: Record<string, (a: string, b: string) => boolean> = {
  eq: (a, b) => a === b,
  neq: (a, b) => a !== b,
  lt: (a, b) => order(a, b) < 0,
  lte: (a, b) => order(a, b) <= 0,
  gt: (a, b) => order(a, b) > 0,
  gte: (a, b) => order(a, b) >= 0,
  in: (a, b) =>
    b
      .replace(/^\(|\)$/g, '')
      .split(',')
      .includes(a),
}

const order = (a: string, b: string) => Number(a) - Number(b) || (a < b ? -1 : a > b ? 1 : 0)

/** "column=eq.value", as the client writes it; null when it can't be understood. */
export function readFilter(text: string) {
  const [, column = '', word = '', value = ''] = /^(\w+)=(\w+)\.(.*)$/s.exec(text) ?? []
  const fits = compare[word]
  if (!fits) return null
  return (row: Record<string, unknown>) => row[column] != null && fits(String(row[column]), value)
}

export function isWished({ event, schema, table, filter }: Wish, change: Change) {
  const row = change.new_row ?? change.old_row ?? {}
  return (
    (event === '*' || event === change.operation) &&
    (schema ?? 'public') === 'public' &&
    (!table || table === '*' || table === change.table_name) &&
    (!filter || readFilter(filter)?.(row) === true)
  )
}

/** Of an updated row's past only the id goes out: words that were taken back stay taken back. */
export function describe({ table_name, operation, new_row, old_row, at }: Change) {
  return {
    schema: 'public',
    table: table_name,
    type: operation,
    commit_timestamp: at.toISOString(),
    columns: [],
    record: new_row,
    old_record: operation === 'UPDATE' ? { id: old_row?.id } : old_row,
    errors: null,
  }
}
