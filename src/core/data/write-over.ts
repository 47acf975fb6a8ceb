import { type Answer, ask, failed } from './answer'
import { anyTable } from './backend'
import { changed, type TableName, UNSEEN } from './changed'
import { surely } from './last-press'
import { CLASH, merged } from './merged'
import { inTurnOf } from './one-at-a-time'
import { rewrite } from './rewrite'
import { isSame } from './same'
import type { Asked, Column, Match, Row, Tables, Values } from './writes'
import { matchOf, only, rowName } from './writes'

/** What is left out, or undefined, isn't spoken of. */
type Stored<T extends TableName> = Partial<Row<T>>

const told = (words: object): Values =>
  Object.fromEntries(Object.entries(words).filter(([, value]) => value !== undefined))

type Over<T extends TableName, C> = Asked<C> & {
  /** Where there is no row, as in a table with one a day, it is made: with these columns besides. Else that is "gone". */
  anew?: Stored<T>
}

type Seen<T extends TableName> = {
  seen: readonly Stored<T>[]
  /** For what a tap sets: nobody is asked then. */
  lastCounts?: boolean
}

/**
 * Writes words over stored ones that the person has `seen`: the row as their form began with it, and what was sent since
 * without an answer. `useChanges` gives both. Words that are as they were aren't sent. Where other ones than those that were
 * seen stand by now, written on another phone, nothing is written: the answer is "newer", and every load of the table shows
 * what stands there. Lists change by the entry, and what was added elsewhere stays (`merged`).
 *
 *   form.save((changes, seen) => writeOver('todos', id, changes, { seen }))
 */
export async function writeOver<T extends TableName, C extends Column<T> = never>(
  table: T,
  which: Match<T>,
  words: Stored<T>,
  { seen, anew, lastCounts, ...asked }: Over<T, C> & Seen<T>,
): Promise<Answer<Pick<Row<T>, C>>> {
  const { sent, next } = overSeen(told(words), seen.map(told), lastCounts)
  const made = anew && { ...told(anew), ...told(words) }
  const match = matchOf(which)
  const write = () => rewrite(table, match, sent, next, { ...asked, anew: made })
  return only(asked.back, await surely(rowName(table, match), write))
}

/** Which columns were changed, and what comes of them where something else may stand by now; null: they clash. */
function overSeen(whole: Values, versions: readonly Values[], lastCounts = false) {
  const seenOf = (column: string) => versions.flatMap((one) => (column in one ? [one[column]] : []))
  /** What a tap sets without having seen anything is set. Under words that nobody has seen nothing may stand. */
  const isSet = (column: string) => lastCounts && seenOf(column).length === 0
  const knownOf = (column: string) => (seenOf(column).length > 0 ? seenOf(column) : [null])
  const sent = Object.keys(whole).filter(
    (column) => isSet(column) || !knownOf(column).every((one) => isSame(one, whole[column])),
  )

  const next = (stored: Values): Values | null => {
    const changes: Values = {}
    for (const column of sent) {
      const now = whole[column]
      const both = isSet(column) ? now : merged(now, knownOf(column), stored[column])
      if (both === CLASH && !lastCounts) return null
      const value = both === CLASH ? now : both
      if (!isSame(value, stored[column])) changes[column] = value
    }
    return changes
  }
  return { sent, next }
}

/**
 * The same for what a procedure writes: it is called with what differs from the row, unless the person must see first what
 * stands there.
 *
 *   callOver('circles', id, { name }, seen, ({ name }) => ask(backend.rpc('rename_circle', { _circle: id, _name: name })))
 */
export async function callOver<T extends TableName>(
  table: T,
  which: Match<T>,
  words: Stored<T>,
  seen: readonly Stored<T>[],
  call: (changes: Stored<T>) => Promise<Answer<unknown>>,
  isMissing?: Asked<never>['isMissing'],
): Promise<Answer<unknown>> {
  const { sent, next } = overSeen(told(words), seen.map(told))
  if (sent.length === 0) return { state: 'ready', value: null }
  const read = anyTable(table).select(sent.join()).match(matchOf(which)).setHeader(UNSEEN, '1').maybeSingle()
  const found = await ask<Values | null>(read, isMissing)
  if (found.state !== 'ready') return found
  const changes = found.value && next(found.value)
  if (found.value && !changes) {
    changed(table)
    return failed('newer')
  }
  const called = !changes || Object.keys(changes).length > 0 ? await call((changes ?? words) as Stored<T>) : found
  if (called.state === 'ready') changed(table)
  return called
}

/** Deletes a row whose words the person has `seen`, as where an emptied text goes. Gone already is as good. */
export async function deleteSeen<T extends TableName>(
  table: T,
  which: Match<T>,
  seen: readonly Stored<T>[],
  asked: Pick<Asked<never>, 'isMissing'> = {},
): Promise<Answer<unknown>> {
  const versions = seen.map(told)
  const columns = [...new Set(versions.flatMap(Object.keys))]
  const isKnown = (stored: Values) =>
    columns.every((column) => versions.some((one) => column in one && isSame(one[column], stored[column])))
  const next = (stored: Values) => (isKnown(stored) ? ('delete' as const) : null)
  const match = matchOf(which)
  const gone = await surely(rowName(table, match), () => rewrite(table, match, columns, next, asked))
  return gone.state === 'failed' && gone.why === 'gone' ? { state: 'ready', value: null } : gone
}

/**
 * Changes a row by what is stored in this moment: a count by its step, a list by its entry. So neither a quick second tap
 * nor another phone's gets lost. `columns` are those that the change looks at.
 *
 *   changeFrom('library_items', id, ['progress'], ({ progress }) => ({ progress: (progress ?? 0) + 1 }))
 */
export async function changeFrom<T extends TableName, L extends Column<T>, C extends Column<T> = never>(
  table: T,
  which: Match<T>,
  columns: readonly L[],
  change: (stored: Pick<Row<T>, L>) => Tables[T]['Update'],
  { anew, ...asked }: Over<T, C> = {},
): Promise<Answer<Pick<Row<T>, C>>> {
  const match = matchOf(which)
  const next = (stored: Values) => {
    const words = change(stored as never) as Values
    return Object.fromEntries(Object.entries(words).filter(([column, value]) => !isSame(value, stored[column])))
  }
  const write = () => rewrite(table, match, columns, next, { ...asked, anew })
  return only(asked.back, await inTurnOf(rowName(table, match), write))
}

/** Changes a list that a row holds, by the entry, and answers the new one. */
export async function changeList<T extends TableName, L extends Column<T>>(
  table: T,
  which: Match<T>,
  list: L,
  change: (stored: NonNullable<Row<T>[L]>) => NonNullable<Row<T>[L]>,
  asked: Omit<Over<T, L>, 'back'> = {},
): Promise<Answer<NonNullable<Row<T>[L]>>> {
  const next = (stored: Pick<Row<T>, L>) => ({ [list]: change(stored[list] ?? ([] as never)) })
  const answer = await changeFrom(table, which, [list], next as never, { ...asked, back: [list] })
  return answer.state === 'ready' ? { state: 'ready', value: answer.value[list] as never } : answer
}
