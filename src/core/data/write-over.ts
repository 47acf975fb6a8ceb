import { type Answer, ask, failed } from './answer'
import { anyTable } from './backend'
import { changed, type TableName, UNSEEN } from './changed'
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

/**
 * Writes words over stored ones that the person has `seen`: the row as their form began with it, and what was sent since
 * without an answer. `useChanges` gives both. Words that are as they were aren't sent. Where other ones than those that were
 * seen stand by now, written on another phone, nothing is written: the answer is "newer", and every load of the table shows
 * what stands there.
 *
 *   form.save((changes, seen) => writeOver('todos', id, changes, { seen }))
 */
export async function writeOver<T extends TableName, C extends Column<T> = never>(
  table: T,
  which: Match<T>,
  words: Stored<T>,
  { seen, anew, ...asked }: Over<T, C> & { seen: readonly Stored<T>[] },
): Promise<Answer<Pick<Row<T>, C>>> {
  const whole = told(words)
  const versions = seen.map(told)
  const knownOf = (column: string) => {
    const known = versions.flatMap((one) => (column in one ? [one[column]] : []))
    // Of what nobody has seen nothing may stand there.
    return known.length > 0 ? known : [null]
  }
  const sent = Object.keys(whole).filter((column) => !knownOf(column).every((one) => isSame(one, whole[column])))

  const next = (stored: Values) => {
    const newer = sent.filter((column) => !isSame(whole[column], stored[column]))
    const isKnown = newer.every((column) => knownOf(column).some((one) => isSame(one, stored[column])))
    return isKnown ? Object.fromEntries(newer.map((column) => [column, whole[column]])) : null
  }
  const made = anew && { ...told(anew), ...whole }
  return only(asked.back, await rewrite(table, matchOf(which), sent, next, { ...asked, anew: made }))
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
  next: (stored: Values) => Values | null,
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
      const row = { ...match, ...anew, ...next(anew) }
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
    if (before !== undefined && stored.updated_at === before) return failed('gone')
    before = stored.updated_at ?? null
    const version = stamp.length > 0 ? { updated_at: before } : {}
    const written = await ask<Values[]>(
      anyTable(table)
        .update(words)
        .match({ ...match, ...version })
        .select(all),
      isMissing,
    )
    if (written.state !== 'ready') return written
    const [row] = written.value
    if (row) return { state: 'ready', value: row }
  }
}
