import { type Answer, ask, failed, isShutOut } from './answer'
import { anyTable } from './backend'
import { changed, type TableName } from './changed'
import { draftsKept } from './drafts'
import { sentAgain, surely } from './last-press'
import type { Failure } from './missing'
import { isSame } from './same'
import type { Database } from './schema.gen'
import {
  anotherId,
  beginTry,
  changedSince,
  idOfWords,
  isAsSent,
  isMoved,
  isUnknown,
  leave,
  lookFor,
  makeRoom,
  nextEntry,
} from './unanswered'

export type Tables = Database['public']['Tables'] & Database['public']['Views']
export type Row<T extends TableName> = Tables[T]['Row']
export type Column<T extends TableName> = keyof Row<T> & string
export type Values = Record<string, unknown>

export type Asked<C> = {
  /** Columns of the stored row to answer with. */
  back?: readonly C[]
  isMissing?: (error: Failure) => boolean
}

type Once<T extends TableName, C extends Column<T>> = Asked<C> & {
  /** The column that holds the id from the phone. */
  by?: Column<T>
  /** The columns that tell one entry from another: its words, not the moment at which it was sent. */
  tells?: readonly Column<T>[]
  /**
   * For an id that one thing alone can have, such as a walk: its newest words go over what stands there. A function says
   * whether that is what this phone has sent, where the form remembers it longer than the app runs; anything else stays.
   */
  isOurs?: true | ((stored: Pick<Row<T>, C>) => boolean)
  /** Where nobody can correct a row: takes back the one under this id, for its newer words to stand there alone. */
  withdraw?: (id: string) => Promise<Answer<unknown>>
  /**
   * Of `tells`, what decides who reads it or whose it is. Where that was changed, the first words are withdrawn also after
   * they may have been seen: nobody finds the same words with a name and without.
   */
  apart?: readonly Column<T>[]
}

type AnyOnce = Asked<string> & {
  by?: string
  tells?: readonly string[]
  isOurs?: true | ((stored: never) => boolean)
  withdraw?: (id: string) => Promise<Answer<unknown>>
  apart?: readonly string[]
}

/**
 * Adds a row whose id was made on the phone and is kept with the form's draft until this has answered "ready". An answer that
 * got lost and a second press then make one row:
 * the same words write nothing over what is there, since another phone may have changed it;
 * other words correct what was sent, in what they change, until this phone has read the table again or the app was closed;
 * from then on they are another entry, with an id of its own: ask it back where it matters.
 */
export async function addOnce<T extends TableName, C extends Column<T> = never>(
  table: T,
  row: Tables[T]['Insert'],
  options: Once<T, C> = {},
): Promise<Answer<Pick<Row<T>, C>>> {
  return only(options.back, await add(table, row as Values, options as unknown as AnyOnce))
}

async function add(table: TableName, entry: Values, options: AnyOnce): Promise<Answer<Values>> {
  const { by = 'id', back = [], isMissing, isOurs, withdraw, apart = [] } = options
  const { [by]: root, ...whole } = entry
  const first = root as string
  const tells = options.tells ?? Object.keys(whole)
  const words = Object.fromEntries(tells.map((column) => [column, entry[column] ?? null]))
  const again = (one: Values) => add(table, one, options)
  const isStuck = withdraw && (await makeRoom(table, first, { entry, words, apart }, withdraw, again))
  if (isStuck) return isStuck
  const id = isOurs ? first : idOfWords(table, first, words, apart)
  const goBeside = () => {
    const next = nextEntry(table, id, words)
    return again(isOurs ? { ...entry, [by]: next } : entry)
  }
  const row = { ...entry, [by]: id }
  const columns = [...new Set([by, ...back, ...tells])].join()
  if (withdraw && isUnknown(table, id)) {
    // An older version of the app may have put these words in the place of others, and didn't keep that.
    const known = await lookFor(table, columns, by, anotherId(id, words))
    if (known.state === 'failed' && known.why === 'offline') return known
    if (known.state === 'ready' && known.value) {
      changed(table)
      return { state: 'ready', value: known.value }
    }
  }
  const sent = typeof isOurs === 'function' ? null : changedSince(table, id, whole)
  const end = beginTry(table, id, whole)
  // Ended before, the app would send them under another id.
  await draftsKept()
  const insert = anyTable(table).insert(row)
  // Not every table that takes a row lets it be read.
  const added = await ask<Values | null>(back.length > 0 ? insert.select(back.join()).single() : insert, isMissing)
  if (added.state === 'ready') return end({ state: 'ready', value: added.value ?? {} })
  if (added.state === 'missing' || added.why === 'offline') return end(added)

  // Also a refusal may come of an earlier try: it was the last for which there was room.
  const found = await lookFor(table, columns, by, id)
  if (found.state !== 'ready') return end(found.state === 'failed' && found.why === 'offline' ? found : added)
  const stored = found.value
  if (!stored) return end(added)
  const newer = tells.filter((column) => !isSame(row[column], stored[column]))
  const told = sent ? newer.filter((column) => sent.includes(column)) : newer
  const isKnown =
    newer.length === 0 ||
    isOurs === true ||
    isOurs?.(stored as never) ||
    (sent !== null && isAsSent(table, id, stored, told)) ||
    isMoved(words, stored, apart)
  if (!isKnown) {
    // Sent by an older version of the app, or changed since: nobody knows which words are the newer ones, so both stay.
    end(added)
    return goBeside()
  }
  if (told.length === 0) {
    // Nobody was told of a write whose answer got lost.
    changed(table)
    return end({ state: 'ready', value: stored })
  }
  if (withdraw) {
    end(added)
    leave(table, id)
    return again(entry)
  }
  // What hangs on the words changes with them, as the end of a run with its minutes.
  const changes = [...new Set([...told, ...(sent ?? []).filter((column) => !tells.includes(column))])]
  const corrected = Object.fromEntries(changes.map((column) => [column, row[column] ?? null]))
  const answer = end(await change(table, { [by]: id }, corrected, { back, isMissing }))
  return isOurs || !isShutOut(answer) ? answer : goBeside()
}

/** An answer with the columns that were asked for, and no others. */
export function only(columns: readonly string[] = [], answer: Answer<Values>) {
  if (answer.state !== 'ready') return answer
  const value = Object.fromEntries(columns.map((column) => [column, answer.value[column]]))
  return { state: 'ready', value } as never
}

/** Which row: by its id, or by other columns that only one row has. */
export type Match<T extends TableName> = string | Partial<Row<T>>

export const matchOf = (which: unknown) => (typeof which === 'string' ? { id: which } : which) as Values

/** What writes about one row are in order by. */
export const rowName = (table: string, match: Values) => `${table} ${JSON.stringify(match)}`

/**
 * Changes one row. Row rules refuse without an error; here that is "gone". Words that another phone may have changed go by
 * `writeOver`. By its id alone it is sent once more where no answer came: other columns may name the row as it was before.
 */
export async function updateOne<T extends TableName, C extends Column<T> = never>(
  table: T,
  which: Match<T>,
  words: Tables[T]['Update'],
  { back = [], isMissing }: Asked<C> = {},
): Promise<Answer<Pick<Row<T>, C>>> {
  const match = matchOf(which)
  const write = () => change(table, match, words, { back, isMissing })
  return only(back, await (typeof which === 'string' ? surely(rowName(table, match), write) : write()))
}

async function change(table: TableName, match: Values, words: Values, { back = [], isMissing }: Asked<string>) {
  const columns = [...new Set([...Object.keys(match), ...back])].join()
  const answer = await ask<Values[]>(anyTable(table).update(words).match(match).select(columns), isMissing)
  if (answer.state !== 'ready') return answer
  const [row] = answer.value
  return row ? { state: 'ready' as const, value: row } : failed('gone')
}

/**
 * Deletes one row. The value tells whether it went just now: "ready" also means that it was gone already, as after an
 * answer that got lost. One that stays because rules keep it is "refused".
 */
export async function deleteOne<T extends TableName>(
  table: T,
  which: Match<T>,
  { isMissing }: Pick<Asked<never>, 'isMissing'> = {},
): Promise<Answer<boolean>> {
  const match = matchOf(which)
  const columns = Object.keys(match).join()
  let isUnsure = false
  const remove = async (): Promise<Answer<boolean>> => {
    const answer = await ask<Values[]>(anyTable(table).delete().match(match).select(columns), isMissing)
    if (answer.state !== 'ready') {
      isUnsure = true
      return answer
    }
    const went = answer.value.length > 0
    if (!went) {
      const left = await ask<Values[]>(anyTable(table).select(columns).match(match).limit(1), isMissing)
      if (left.state !== 'ready') return left
      if (left.value.length > 0) return failed('refused')
      changed(table)
    }
    return { state: 'ready', value: went || isUnsure }
  }
  // A mark with a name of its own, such as a day's, may be set again at once. What has an id goes for good.
  return typeof which === 'string' ? sentAgain(remove) : surely(rowName(table, match), remove)
}
