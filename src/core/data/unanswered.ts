import { isId, uuidOf } from '../ids'
import { type Answer, ask, failed } from './answer'
import { anyTable } from './backend'
import { onRead, readsOf, type TableName, UNSEEN } from './changed'
import { draftsKept } from './drafts'
import { FIRST_STAYS } from './failure-words'
import { isSame } from './same'

export type Words = Record<string, unknown>

/**
 * What this phone has sent under an id, most of all what got no answer: its row may stand there all the same. It lies here
 * while the app runs, and in the form's draft until that is over (`onSent`, `recall`).
 */
const tries = new Map<string, Try>()
const MOST = 200
type Try = {
  /** What was sent, the newest last. Empty where that isn't known, as in drafts of older versions. */
  sent: Words[]
  /** How often the table had been read by then: from the next time on the person may have seen the row. */
  reads: number
  /** The table was read since, but under the form's own sheet: seen once that is closed. */
  isCovered?: boolean
  /** The id of the entry that followed under the same draft. */
  next: string | null
  /** Sent by an earlier run that didn't keep its words. */
  isUnknown?: boolean
  /** It is being withdrawn, and perhaps gone: nothing more is sent under its id. */
  isLeaving?: boolean
  /** What stood there when that began. */
  left?: Words
  /** What the person wanted in place of words that they may have seen there: another entry doesn't go before it. */
  owed?: Words
  /** The form's words wait until those are there (true), or have yet to follow the entry under this id: it isn't theirs. */
  waits?: true | string
  /** When this was so: two forms that were sent at once each keep what they heard of the other. */
  at?: number
}
/** One that another run of the app has sent may have been seen. */
const LONG_AGO = -1

/** What a draft keeps of it, by the places where it went. */
export type Sent = Record<string, Try | undefined>

const placeOf = (table: string, id: unknown) => `${table} ${id}`
const columnsOf = (words: Words) => Object.keys(words)
const differ = (a: Words, b: Words) => columnsOf(a).some((column) => !isSame(a[column], b[column]))
const maybeSeen = (table: string, { reads }: Pick<Try, 'reads'>) => reads !== readsOf(table)

const listeners = new Set<(sent: Sent) => void>()
/** Tells what is being sent, and what becomes of it: the form's draft keeps that. */
export function onSent(listener: (sent: Sent) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function put(place: string, now?: Try) {
  const tried = now && { ...now, at: Date.now() }
  // Put behind all others: the oldest goes first.
  tries.delete(place)
  if (tried) tries.set(place, tried)
  for (const oldest of tries.keys()) if (tries.size > MOST) tries.delete(oldest)
  for (const listener of listeners) listener({ [place]: tried && { ...tried, reads: LONG_AGO } })
}

function note(table: string, id: unknown, part: Partial<Try>) {
  const place = placeOf(table, id)
  put(place, { sent: [], reads: readsOf(table), next: null, ...tries.get(place), ...part })
}

/** What a draft has kept is known again, also after a new start. */
export function recall(sent: Sent) {
  for (const [place, tried] of Object.entries(sent)) {
    const known = tries.get(place)
    if (tried && (!known || (known.at ?? 0) < (tried.at ?? 0))) tries.set(place, tried)
  }
}

/** For a draft of an older version, which only knows that something was sent. */
export const sentSomething = (table: string, id: string): Sent => ({
  [placeOf(table, id)]: { sent: [], reads: LONG_AGO, next: null, isUnknown: true },
})

/**
 * The id under which these words go: the form's own, while they are what was sent or correct it. Other words after the row
 * may have been seen are another entry, or they would be written over one that the person takes for saved. Where only who
 * reads them has changed, a column of `apart`, they never stand beside the first ones.
 */
export function idOfWords(table: TableName, id: string, words: Words, apart: readonly string[] = []): string {
  const tried = tries.get(placeOf(table, id))
  if (!tried) return id
  const last = tried.sent.at(-1)
  const isNext = last && differ(words, last) && !tried.sent.some((sent) => isMoved(words, sent, apart))
  if (tried.next === null && isNext && maybeSeen(table, tried)) return nextEntry(table, id, words)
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
  note(table, id, { next })
  return next
}

/** Whether the newest words of a draft have gone out at all: others may have to arrive first. */
export function isWaiting(table: TableName, id: string): boolean {
  const waits = tries.get(placeOf(table, id))?.waits
  return waits === true || waits === latestId(table, id)
}

/** Whether the person may have seen what went out last under a draft. What nobody knows of counts as seen. */
export function maybeRead(table: TableName, id: string): boolean {
  const tried = tries.get(placeOf(table, latestId(table, id)))
  return !tried || maybeSeen(table, tried)
}

/**
 * For a form on a sheet that lies over the list of what it adds: what this phone reads there meanwhile is seen once the sheet is
 * closed, which the answer tells.
 */
export function cover(table: TableName, idOf: () => string): () => void {
  const change = (isRight: (tried: Try) => boolean, part: Partial<Try>) => {
    for (const { id, ...tried } of sentUnder(table, idOf()))
      if (isRight(tried)) tries.set(placeOf(table, id), { ...tried, ...part })
  }
  const stop = onRead((read) => {
    if (read === table) change(({ reads }) => reads === readsOf(table) - 1, { reads: readsOf(table), isCovered: true })
  })
  return () => {
    stop()
    change(({ isCovered = false }) => isCovered, { reads: LONG_AGO, isCovered: false })
  }
}

/** Whether an earlier version of the app has sent something under this id, and nobody knows what. */
export const isUnknown = (table: TableName, id: unknown) => tries.get(placeOf(table, id))?.isUnknown === true

/** Which columns have other words than what was sent before; null where nothing was, or nobody knows what. */
export function changedSince(table: TableName, id: unknown, words: Words): string[] | null {
  const tried = tries.get(placeOf(table, id))
  if (!tried || tried.isUnknown || tried.sent.length === 0) return null
  return columnsOf(words).filter((column) => tried.sent.some((sent) => !isSame(sent[column], words[column])))
}

/**
 * Whether a row still says in these columns what this phone has sent. One that may have been seen, here or on another phone of
 * theirs while this form's sheet lay over it, may have been changed, too.
 */
export function isAsSent(table: TableName, id: unknown, stored: Words, columns: readonly string[]): boolean {
  const tried = tries.get(placeOf(table, id))
  if (!tried || !(tried.isCovered || maybeSeen(table, tried))) return true
  return columns.every((column) => tried.sent.some((sent) => isSame(sent[column], stored[column])))
}

/** Begins a try, and remembers it. What it answers takes the outcome: what was refused is forgotten. */
export function beginTry(table: TableName, id: unknown, words: Words): <T>(answer: Answer<T>) => Answer<T> {
  const before = tries.get(placeOf(table, id))
  const sent = before?.sent ?? []
  const last = sent.at(-1)
  note(table, id, { sent: last && !differ(words, last) ? sent : [...sent, words] })
  return (answer) => {
    if (answer.state === 'ready') note(table, id, { sent: [words], isUnknown: false })
    else if (answer.state === 'missing' || answer.why !== 'offline') put(placeOf(table, id), before)
    return answer
  }
}

/** All that went out under an id and those that followed it. */
function sentUnder(table: TableName, id: string | null): (Try & { id: string })[] {
  const tried = id && tries.get(placeOf(table, id))
  return id && tried ? [{ id, ...tried }, ...sentUnder(table, tried.next)] : []
}

/** Where nobody can correct a row, it is withdrawn before newer words go: nothing more is sent under its id. */
export const leave = (table: TableName, id: unknown) => note(table, id, { isLeaving: true })

/** What an entry can't stand beside: what is on its way out, and what its words left behind under another name (`apart`). */
function leavingUnder(table: TableName, first: string, words: Words, apart: readonly string[]) {
  return sentUnder(table, first).filter(
    ({ sent, next, isLeaving }) => isLeaving || (next !== null && sent.some((one) => isMoved(words, one, apart))),
  )
}

type Teller = (table: TableName, before: Words, now: Words) => void
const tellers = new Set<Teller>()
/**
 * Tells of what was withdrawn for words that say nearly the same to other readers, or under another name. It may have been
 * corrected, or something else that was to stay: nobody can tell "Day 12" from a correction of "Day 11". The listener is given
 * what stood there, and what takes its place.
 */
export function onTakenBack(listener: Teller): () => void {
  tellers.add(listener)
  return () => void tellers.delete(listener)
}

const isMovedAndChanged = (words: Words, earlier: Words, apart: readonly string[]) =>
  isMoved(words, earlier, apart) &&
  columnsOf(words).some((one) => !apart.includes(one) && !isSame(words[one], earlier[one]))

/** What stands under an id that is to be withdrawn, where its writer has to hear of that. */
async function standingUnder(table: TableName, id: string, words: Words, apart: readonly string[]) {
  const { sent = [], left } = tries.get(placeOf(table, id)) ?? {}
  const isTold = sent.some((one) => isMovedAndChanged(words, one, apart))
  if (left || !isTold) return { state: 'ready' as const, value: left ?? null }
  const found = await lookFor(table, columnsOf(words).join(), 'id', id)
  // The answer to its withdrawal may get lost: then nobody could read it any more.
  if (found.state === 'ready' && found.value) note(table, id, { left: found.value })
  return found
}

/**
 * Withdraws what these words can't stand beside. Answers only where that failed: nothing else is sent then.
 *
 * A person who has seen their words takes them for saved, also while these are to stand there under another name. If that
 * fails and another entry follows, it waits for them: they are `owed`.
 */
export async function makeRoom<T>(
  table: TableName,
  first: string,
  { entry, words, apart }: { entry: Words; words: Words; apart: readonly string[] },
  withdraw: (id: string) => Promise<Answer<unknown>>,
  send: (entry: Words) => Promise<Answer<T>>,
): Promise<Answer<T> | null> {
  const { owed, waits, ...tried } = tries.get(placeOf(table, first)) ?? { reads: readsOf(table) }
  if (owed && maybeSeen(table, tried) && !isVersionOf(words, owed, apart)) {
    note(table, first, { waits: true })
    const answer = await send(owed)
    if (answer.state === 'failed' && answer.why === 'offline') return answer
    note(table, first, { owed: undefined, waits: latestId(table, first) })
    note(table, latestId(table, first), { reads: LONG_AGO })
  } else if (owed || sentUnder(table, first).some(({ sent }) => sent.some((one) => isMoved(words, one, apart))))
    note(table, first, { owed: entry, waits: owed && !differ(entry, owed) ? waits : undefined })

  for (const { id, next } of leavingUnder(table, first, words, apart)) {
    leave(table, id)
    const standing = await standingUnder(table, id, words, apart)
    const isCut = standing.state === 'failed' && standing.why === 'offline'
    const away = isCut ? standing : await withdraw(id)
    if (away.state === 'failed' && away.why !== 'gone') {
      if (away.why !== 'offline') note(table, id, { isLeaving: false })
      return failed(away.why, FIRST_STAYS, away.code)
    }
    note(table, id, {
      sent: [],
      left: undefined,
      isUnknown: false,
      isLeaving: false,
      next: next ?? anotherId(id, words),
    })
    const before = standing.state === 'ready' && standing.value
    if (before && isMovedAndChanged(words, before, apart)) for (const tell of tellers) tell(table, before, words)
  }
  return null
}

/** The texts among words, without what any two may share, such as the address of a picture. */
const textOf = (words: Words, columns: readonly string[]) =>
  columns
    .map((column) => words[column])
    .filter((value): value is string => typeof value === 'string' && !isId(value) && !value.startsWith('http'))
    .join(' ')

const PIECE = 3
function piecesOf(text: string): Set<string> {
  const padded = ` ${text.toLowerCase()} `
  return new Set(Array.from({ length: text.length }, (_, at) => padded.slice(at, at + PIECE)))
}

/** Whether these words say the same as earlier ones, or correct them: whoever reads both sees that one person wrote them. */
function isVersionOf(words: Words, earlier: Words, apart: readonly string[]): boolean {
  const columns = columnsOf(words).filter((column) => !apart.includes(column))
  if (columns.every((column) => isSame(words[column], earlier[column]))) return true
  const [one, other] = [piecesOf(textOf(words, columns)), piecesOf(textOf(earlier, columns))]
  const shared = [...one].filter((piece) => other.has(piece)).length
  return shared > Math.min(one.size, other.size) / 2
}

/** Whether these are earlier words for other readers, or under another name. */
export const isMoved = (words: Words, earlier: Words, apart: readonly string[]) =>
  apart.some((column) => !isSame(words[column], earlier[column])) && isVersionOf(words, earlier, apart)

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
  await draftsKept()
  return end(await call(now))
}

/** What stands under an id, asked for by the app alone: the person sees nothing of it. Of several rows one is enough. */
export function lookFor(table: TableName, columns: string, by: string, id: unknown): Promise<Answer<Words | null>> {
  return ask<Words | null>(anyTable(table).select(columns).eq(by, id).limit(1).setHeader(UNSEEN, '1').maybeSingle())
}
