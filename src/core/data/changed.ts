import type { Database } from './schema.gen'

export type TableName = keyof Database['public']['Tables']

type Listener = (tables: ReadonlySet<TableName>) => void

/** So long writes that come together are told together. */
const TOGETHER_MS = 30

const listeners = new Set<Listener>()
let waiting = new Set<TableName>()
let writes = 0

/**
 * Says that rows of these tables were written: every load on the screen that follows one of them loads again.
 * `addOnce`, `updateOne` and `deleteOne` say it by themselves; after any other write, or a procedure, its store does.
 */
export function changed(...tables: TableName[]) {
  writes += 1
  if (waiting.size === 0) setTimeout(tell, TOGETHER_MS)
  for (const table of tables) waiting.add(table)
}

function tell() {
  const tables = waiting
  waiting = new Set()
  for (const listener of listeners) listener(tables)
}

export function onChanged(listener: Listener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** An answer that was asked for at a lower count may lack the latest write. */
export const writesSoFar = () => writes
