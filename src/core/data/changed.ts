import { isInFront } from '@/platform/app-state'
import type { Database } from './schema.gen'

type Public = Database['public']
export type TableName = keyof Public['Tables'] | keyof Public['Views']

type Listener = (tables: ReadonlySet<TableName>) => void

/** Writes that come together are told together, and many in a row not one by one. */
const TOGETHER_MS = 30
const BETWEEN_MS = 500

const listeners = new Set<Listener>()
let waiting = new Set<TableName>()
let writes = 0
/** The count at the last write to each table. */
const lastWrites = new Map<TableName, number>()
let toldAt = 0
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Says that rows of these tables have changed: every load on the screen that follows one of them loads again. The backend's
 * client says it of each write (`tellingWrites`); a store says it after a procedure, or when it hears of another's write.
 */
export function changed(...tables: TableName[]) {
  writes += 1
  if (waiting.size === 0) timer = setTimeout(tell, Math.max(TOGETHER_MS, toldAt + BETWEEN_MS - Date.now()))
  for (const table of tables) {
    waiting.add(table)
    lastWrites.set(table, writes)
  }
}

/** The tables that were written to after so many writes. */
export const writtenSince = (count: number): ReadonlySet<TableName> =>
  new Set([...lastWrites].flatMap(([table, write]) => (write > count ? [table] : [])))

function tell() {
  const tables = waiting
  waiting = new Set()
  toldAt = Date.now()
  for (const listener of listeners) listener(tables)
}

/** For whoever is about to read what was written. */
export function tellNow() {
  if (waiting.size === 0) return
  clearTimeout(timer)
  tell()
}

export function onChanged(listener: Listener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** An answer that was asked for at a lower count may lack the latest write. */
export const writesSoFar = () => writes

const reads = new Map<string, number>()
const readListeners = new Set<(table: string) => void>()

/** How often this phone has read a table: a row of it may have been seen by then. */
export const readsOf = (table: string): number => reads.get(table) ?? 0

/** Says that a table's rows have come to this phone. Requests tell it by themselves, and loads for what they follow. */
export function hasRead(...tables: string[]) {
  for (const table of tables) reads.set(table, readsOf(table) + 1)
  for (const table of tables) for (const listener of readListeners) listener(table)
}

export function onRead(listener: (table: string) => void): () => void {
  readListeners.add(listener)
  return () => void readListeners.delete(listener)
}

/** Marks a request that only asks what became of a write: nobody sees its answer. */
export const UNSEEN = 'x-unseen'

/** The tables whose rows an address brings: its own, and those that are read along with it. */
function tablesRead(url: string): string[] {
  const [, table = ''] = /\/rest\/v1\/(\w+)\?/.exec(url) ?? []
  const select = decodeURIComponent(/[?&]select=([^&]*)/.exec(url)?.[1] ?? '')
  const along = [...select.matchAll(/(\w+)(?:!\w+)*\(/g)].map(([, name = '']) => name)
  return [...new Set([table, ...along])].filter(Boolean)
}

const answered = new Set<string>()

/** Whether a table has answered in this run: the server has it then, and nobody need ask. */
export const hasAnswered = (table: string): boolean => answered.has(table)

/** Requests as they are, and of each write that is done its table is told. */
export const tellingWrites =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const headers = new Headers(init?.headers)
    const isUnseen = headers.has(UNSEEN)
    if (isUnseen) headers.delete(UNSEEN)
    const answer = await send(input, isUnseen ? { ...init, headers } : init)
    const [url, method] = input instanceof Request ? [input.url, input.method] : [String(input), init?.method ?? 'GET']
    const table = /\/rest\/v1\/(\w+)(?:\?|$)/.exec(url)?.[1]
    if (!table || !answer.ok) return answer
    answered.add(table)
    if (!/^(GET|HEAD)$/.test(method)) {
      changed(table as TableName)
      // A phone that was put away meanwhile has stopped the app's clocks.
      if (!isInFront()) tellNow()
    } else if (method === 'GET' && !isUnseen) hasRead(...tablesRead(url))
    return answer
  }
