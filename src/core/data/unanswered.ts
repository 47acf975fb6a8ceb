import { uuidOf } from '../ids'
import { type Answer, ask } from './answer'
import { anyTable } from './backend'
import { readsOf, type TableName, UNSEEN } from './changed'
import { isSame } from './same'

export type Words = Record<string, unknown>

/** The latest rows that this phone has sent, most of all those without an answer: each may stand there all the same. */
const tries = new Map<string, Try>()
const MOST = 200
type Try = {
  /** What was sent, at each try. */
  sent: Words[]
  /** How often the table had been read by then: from the next time on the person may have seen the row. */
  reads: number
  /** The id of the entry that followed under the same draft. */
  next: string | null
}

const placeOf = (table: string, id: unknown) => `${table} ${id}`
const columnsOf = (words: Words) => Object.keys(words)
const differ = (a: Words, b: Words) => columnsOf(a).some((column) => !isSame(a[column], b[column]))

/**
 * The id under which these words go: the form's own, while they are what was sent or correct it. Other words after the row
 * may have been seen are another entry, or they would be written over one that the person takes for saved. Where a column of
 * `apart` has changed, they never stand beside the first ones.
 */
export function idOfWords(table: TableName, id: string, words: Words, apart: readonly string[] = []): string {
  const tried = tries.get(placeOf(table, id))
  if (!tried) return id
  const last = tried.sent.at(-1) ?? {}
  const isNext = readsOf(table) !== tried.reads && !apart.some((column) => !isSame(words[column], last[column]))
  if (tried.next === null && isNext && differ(words, last)) tried.next = anotherId(id, words)
  return tried.next === null ? id : idOfWords(table, tried.next, words, apart)
}

/** The id under which the newest words of a draft went. */
export function latestId(table: TableName, id: string): string {
  const next = tries.get(placeOf(table, id))?.next
  return next ? latestId(table, next) : id
}

/** It comes from the first one and the words: sent once more, this entry is known again, too. */
export const anotherId = (id: unknown, words: Words) => uuidOf(JSON.stringify([id, ...Object.values(words)]))

/** Lets these words, and whatever is sent under the id from now on, be an entry beside the one that stands there. */
export function nextEntry(table: TableName, id: unknown, words: Words): string {
  const next = anotherId(id, words)
  const place = placeOf(table, id)
  tries.set(place, { sent: [], reads: readsOf(table), ...tries.get(place), next })
  return next
}

/** Which columns have other words than what was sent before; null where nothing was. */
export function changedSince(table: TableName, id: unknown, words: Words): string[] | null {
  const tried = tries.get(placeOf(table, id))
  if (!tried) return null
  return columnsOf(words).filter((column) => tried.sent.some((sent) => !isSame(sent[column], words[column])))
}

/** Begins a try. What it answers takes the outcome, and remembers it where a row may stand there. */
export function beginTry(table: TableName, id: unknown, words: Words): <T>(answer: Answer<T>) => Answer<T> {
  const place = placeOf(table, id)
  const reads = readsOf(table)
  return (answer) => {
    const before = tries.get(place)
    const isUnsure = answer.state === 'failed' && answer.why === 'offline'
    if (isUnsure || answer.state === 'ready') {
      // Put behind all others: the oldest goes first.
      tries.delete(place)
      const sent = isUnsure && before ? [...before.sent, words] : [words]
      tries.set(place, { sent, reads: before?.reads ?? reads, next: before?.next ?? null })
      for (const oldest of tries.keys()) if (tries.size > MOST) tries.delete(oldest)
    }
    return answer
  }
}

/**
 * For a row that a procedure makes under an id from the phone. `words` are what tells one entry from another. The same words
 * under the same id must change nothing there, and other words correct what this phone has sent before.
 *
 *   const made = await callOnce('circle_polls', poll.id, { question, options }, (id) => ask(backend.rpc('create_circle_poll', { _id: id, … })))
 */
export async function callOnce<T>(
  table: TableName,
  id: string,
  words: Words,
  call: (id: string) => Promise<Answer<T>>,
): Promise<Answer<T>> {
  const now = idOfWords(table, id, words)
  const end = beginTry(table, now, words)
  return end(await call(now))
}

/** What stands under an id, asked for by the app alone: the person sees nothing of it. Of several rows one is enough. */
export function lookFor(table: TableName, columns: string, by: string, id: unknown): Promise<Answer<Words | null>> {
  return ask<Words | null>(anyTable(table).select(columns).eq(by, id).limit(1).setHeader(UNSEEN, '1').maybeSingle())
}
