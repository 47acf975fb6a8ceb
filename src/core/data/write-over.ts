import { type Answer, ask, failed } from './answer'
import { anyTable } from './backend'
import { changed, type TableName, UNSEEN } from './changed'
import { CLASH, merged } from './merged'
import type { Failure } from './missing'
import { oneAtATime } from './one-at-a-time'
import { isSame } from './same'
import type { Asked, Column, Match, Row, Tables, Values } from './writes'
import { matchOf, only } from './writes'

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
  const whole = told(words)
  const versions = seen.map(told)
  const seenOf = (column: string) => versions.flatMap((one) => (column in one ? [one[column]] : []))
  /** What a tap sets without having seen anything is set. Under words that nobody has seen nothing may stand. */
  const isSet = (column: string) => lastCounts === true && seenOf(column).length === 0
  const knownOf = (column: string) => (seenOf(column).length > 0 ? seenOf(column) : [null])
  const sent = Object.keys(whole).filter(
    (column) => isSet(column) || !knownOf(column).every((one) => isSame(one, whole[column])),
  )

  const next = (stored: Values) => {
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
  const made = anew && { ...told(anew), ...whole }
  return only(asked.back, await rewrite(table, matchOf(which), sent, next, { ...asked, anew: made }))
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
  const gone = await rewrite(table, matchOf(which), columns, next, asked)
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
  return only(asked.back, await inTurn(`${table} ${JSON.stringify(match)}`, write))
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

const queues = new Map<string, ReturnType<typeof oneAtATime>>()

/** Taps on one row follow each other: on and off again must end as off. */
function inTurn<A>(row: string, step: () => Promise<A>): Promise<A> {
  const queue = queues.get(row) ?? oneAtATime()
  queues.set(row, queue)
  return queue(step)
}

const NO_COLUMN = '42703'

/**
 * Reads a row, works out what to write, and writes it if the row is still the same: else it begins anew. `next` answers null
 * where the person must see first what stands there.
 */
async function rewrite(
  table: TableName,
  match: Values,
  columns: readonly string[],
  next: (stored: Values) => Values | 'delete' | null,
  { back = [], isMissing, anew }: Asked<string> & { anew?: Values },
): Promise<Answer<Values>> {
  // An older server may not tell yet when a row was changed.
  let stamp = ['updated_at']
  const lacks = (error: Failure) => (stamp.length === 0 || error?.code !== NO_COLUMN) && (isMissing?.(error) ?? false)
  let wasTaken = false
  let before: unknown

  for (;;) {
    const all = [...new Set([...Object.keys(match), ...columns, ...back, ...stamp])].join()
    const read = anyTable(table).select(all).match(match).setHeader(UNSEEN, '1').maybeSingle()
    const found = await ask<Values | null>(read, lacks)
    if (found.state === 'failed' && found.code === NO_COLUMN && stamp.length > 0) {
      stamp = []
      continue
    }
    if (found.state !== 'ready') return found
    const stored = found.value
    if (!stored) {
      if (!anew) return failed('gone')
      const row = { ...match, ...anew, ...(next(anew) as Values | null) }
      const made = await ask<Values>(anyTable(table).insert(row).select(all).single(), isMissing)
      // Another phone was quicker, unless it is something else that is taken.
      if (made.state !== 'failed' || made.why !== 'taken' || wasTaken) return made
      wasTaken = true
      continue
    }
    const words = next(stored)
    if (!words || Object.keys(words).length === 0) {
      // Nobody was told of another phone's write, nor of one whose answer got lost.
      changed(table)
      return words ? { state: 'ready', value: stored } : failed('newer')
    }
    // Nobody has changed it, and still it can't be written: it isn't this person's.
    const version = stored.updated_at ?? null
    if (version === before) return failed(words === 'delete' ? 'refused' : 'gone')
    before = version
    const write = words === 'delete' ? anyTable(table).delete() : anyTable(table).update(words)
    const row = stamp.length > 0 ? { ...match, updated_at: version } : match
    const written = await ask<Values[]>(write.match(row).select(all), isMissing)
    if (written.state !== 'ready') return written
    const [done] = written.value
    if (done) return { state: 'ready', value: done }
  }
}
