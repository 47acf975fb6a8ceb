import { backend } from '../data/backend'
import { isOffline } from '../data/copies'
import { isMissing } from '../data/missing'
import { createdDay } from '../days'
import type { DayItem } from './day-lines'
import type { DayRows, DaySource } from './day-source'

type Rows = Record<string, unknown>
type Wanted = Record<string, DayRows>

/** So many sources share a request: its address may not grow without end. */
const TOGETHER = 8
/** Tables, filters and orders of a request: a server takes a hundred, and refuses all of it when there are more. */
const MOST_PARTS = 90

/** How many of a table's column lists this server refused; all of them when it doesn't have the table. */
const refused = new Map<string, number>()

const listsOf = ({ columns }: DayRows) => (typeof columns === 'string' ? [columns] : columns)
const listFor = (table: string, rows: DayRows): string | undefined => listsOf(rows)[refused.get(table) ?? 0]

/** The person's own row with the day's rows of these tables in it. */
function ask(userId: string, day: string, wanted: Wanted) {
  const there = Object.entries(wanted).filter(([table, rows]) => listFor(table, rows) !== undefined)
  const columns = there.map(([table, rows]) => {
    const owner = rows.owner ? `!${rows.owner}` : ''
    return `${table}${owner}(${listFor(table, rows)})`
  })
  let query = backend
    .from('users')
    .select(['id', ...columns].join(', '))
    .eq('id', userId)
  for (const [referencedTable, rows] of there) {
    for (const [column, operator, value] of rows.where?.(day) ?? []) {
      if (operator === 'or') {
        query = query.or(value ?? '', { referencedTable })
        continue
      }
      const [inside] = column.split('.')
      // What an older server doesn't bring along can't be filtered either.
      const brought = listFor(referencedTable, rows)?.replaceAll('!inner', '')
      if (inside !== column && !brought?.includes(`${inside}(`)) continue
      query = query.filter(`${referencedTable}.${column}`, operator, value)
    }
    for (const by of [rows.order ?? []].flat()) {
      const [column = '', way] = by.split('.')
      query = query.order(column, { referencedTable, ascending: way !== 'desc' })
    }
  }
  return query.maybeSingle<Rows>()
}

/** A table by itself, with fewer columns until the server knows them all. Undefined: it has no such table. */
async function askAlone(userId: string, day: string, table: string, rows: DayRows): Promise<unknown> {
  while (listFor(table, rows) !== undefined) {
    const next = (refused.get(table) ?? 0) + 1
    const { data, error } = await ask(userId, day, { [table]: rows })
    if (!error) return data?.[table]
    if (!isMissing(error)) throw new Error(error.message)
    refused.set(table, next)
  }
  return undefined
}

/**
 * Begins to read what these sources tell of a day, and answers how to get the lines of each. Where the common request is
 * refused they are asked by themselves, so that one table's failure takes no other's lines.
 */
export function readDay(userId: string, day: string, sources: readonly DaySource[]) {
  const groups = inGroups(sources).map((group) => ({ ...group, answer: ask(userId, day, group.wanted).then() }))
  const besides = new Map(sources.map((source) => [source, source.beside?.(day, userId)]))
  // Nobody waits for it where the rows can't be read.
  for (const beside of besides.values()) beside?.catch(() => {})
  const linesOf = async (source: DaySource, rows: Rows) =>
    (await source.lines(rows, day, userId, await besides.get(source))).map((line) => timedOn(day, line))

  return async (source: DaySource): Promise<DayItem[]> => {
    const group = groups.find((one) => one.sources.includes(source))
    if (!group) return linesOf(source, {})
    const together = await group.answer
    if (!together.error) return linesOf(source, together.data ?? {})
    if (isOffline(together)) throw new Error(together.error.message)
    const alone = Object.entries(source.rows).map(async ([table, rows]) => [
      table,
      await askAlone(userId, day, table, rows),
    ])
    const rows: Rows = Object.fromEntries(await Promise.all(alone))
    if (Object.values(rows).every((found) => found === undefined)) return []
    return linesOf(source, rows)
  }
}

/** What began or was written down on another day has no time on this one. */
const timedOn = (day: string, line: DayItem): DayItem =>
  line.at && createdDay(line.at) !== day ? { ...line, at: null } : line

const partsOf = (wanted: Wanted): number =>
  Object.values(wanted).reduce((sum, rows) => {
    const [widest = ''] = listsOf(rows)
    const filters = rows.where?.('2000-01-01').length ?? 0
    return sum + 1 + (widest.match(/\(/g)?.length ?? 0) + filters + [rows.order ?? []].flat().length
  }, 0)

/** Two sources may share a table only when they want the same of it, such as a setting. */
function inGroups(sources: readonly DaySource[]): { sources: DaySource[]; wanted: Wanted }[] {
  const groups: { sources: DaySource[]; wanted: Wanted }[] = []
  const fits = (wanted: Wanted, { rows }: DaySource) =>
    Object.entries(rows).every(([table, { columns, where }]) => {
      const other = wanted[table]
      return !other || (!where && !other.where && `${columns}` === `${other.columns}`)
    })
  for (const source of sources) {
    if (Object.keys(source.rows).length === 0) continue
    const group = groups.find(
      ({ sources, wanted }) =>
        sources.length < TOGETHER && fits(wanted, source) && partsOf({ ...wanted, ...source.rows }) <= MOST_PARTS,
    )
    if (group) {
      group.sources.push(source)
      Object.assign(group.wanted, source.rows)
    } else groups.push({ sources: [source], wanted: { ...source.rows } })
  }
  return groups
}
