import { useEffect, useMemo, useState } from 'react'
import { anyTable } from '@/core/data/backend'
import type { TableName } from '@/core/data/changed'
import { isMissing } from '@/core/data/missing'
import type { OutboxItem } from '@/core/data/outbox'
import { type DayItem, type DayKind, dayKinds } from '@/core/day/day-lines'
import { readDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { daySources, inOrder } from '@/core/joins'
import { hasPath } from '@/core/paths'

export type DayItemsResult = {
  items: DayItem[]
  /** The keys of the sources that couldn't be asked. */
  failed: string[]
}

/** Lines of the same time stand in this order of their sources. */
const ORDER = [
  'habits',
  'pacts',
  'activity',
  'food',
  'health',
  'library',
  'letters',
  'writing',
  'circles',
  'saved',
  'community',
  'plans',
  'week steps',
  'teams',
  'review',
  'challenges',
  'missions',
  'thoughts',
  'routine',
  'skin',
  'money',
  'friends',
  'photos',
  'todo',
  'faith',
]

/** The tables that a day's lines come from, with those whose names stand in them. Known once a day was read. */
export const dayTables: TableName[] = []

/** Whoever has something to tell of a day. */
export async function sourcesOfDay(): Promise<DaySource[]> {
  const sources = inOrder(await daySources(), ORDER, ({ key }) => key)
  if (dayTables.length === 0) dayTables.push(...new Set(sources.flatMap(tablesOf)))
  return sources
}

const tablesOf = ({ rows }: DaySource): TableName[] =>
  Object.entries(rows).flatMap(([table, { columns }]) => {
    const brought = `${columns}`.matchAll(/(\w+)(?:!\w+)*\(/g)
    return [table, ...Array.from(brought, ([, name]) => name)] as TableName[]
  })

/** Asks every source at once; one that fails takes none of the others' lines. Unsorted, and never fails as a whole. */
export async function loadDayItems(
  userId: string,
  day: string,
  leaveOut: readonly DayKind[] = [],
  sources?: readonly DaySource[],
): Promise<DayItemsResult> {
  const asked = (sources ?? (await sourcesOfDay())).filter(({ kind }) => !leaveOut.includes(kind))
  const told = await linesOf(userId, day, asked)
  return {
    items: told.flatMap(({ items }) => items ?? []),
    failed: told.flatMap(({ key, items }) => (items ? [] : key)),
  }
}

/** Null: it couldn't be asked. */
async function linesOf(userId: string, day: string, sources: readonly DaySource[]) {
  const answers = await Promise.allSettled(sources.map(readDay(userId, day, sources)))
  return sources.map(({ key }, place) => {
    const answer = answers[place]
    return { key, items: answer?.status === 'fulfilled' ? answer.value : null }
  })
}

const NONE: DayItem[] = []

/** What waits on this phone of a day, over the lines that are known of it. */
export function useWithWaiting(outbox: readonly OutboxItem[], day: string, items: DayItem[]): DayItem[] {
  const [sources, setSources] = useState<DaySource[]>([])
  const isEmpty = outbox.length === 0
  useEffect(() => {
    if (!isEmpty) void sourcesOfDay().then(setSources)
  }, [isEmpty])
  return useMemo(() => {
    const waiting = isEmpty ? NONE : sources.flatMap((source) => source.waiting?.(outbox, day) ?? NONE)
    const more = waiting.filter(({ id }) => !items.some((item) => item.id === id))
    return more.length > 0 ? [...items, ...more] : items
  }, [isEmpty, sources, outbox, day, items])
}

type Told = { of: string; lines: Map<string, DayItem[]>; asked: Map<string, symbol> }
/** What each source told last, until its tables are written to. */
let told: Told = { of: '', lines: new Map(), asked: new Map() }

/** As `loadDayItems`; after a write to these tables only those sources are asked that have to do with them. */
export async function followDayItems(
  userId: string,
  day: string,
  leaveOut: readonly DayKind[],
  written?: ReadonlySet<TableName>,
): Promise<DayItemsResult> {
  const sources = (await sourcesOfDay()).filter(({ kind }) => !leaveOut.includes(kind))
  const of = `${userId} ${day} ${leaveOut}`
  if (!written || told.of !== of) told = { of, lines: new Map(), asked: new Map() }
  const { lines, asked } = told
  for (const source of sources) if (tablesOf(source).some((table) => written?.has(table))) lines.delete(source.key)
  const due = sources.filter(({ key }) => !lines.has(key))
  const turn = Symbol()
  for (const { key } of due) asked.set(key, turn)
  const answers = await linesOf(userId, day, due)
  // An answer that was overtaken may lack the latest write.
  for (const { key, items } of answers) if (items && asked.get(key) === turn) lines.set(key, items)
  return {
    items: sources.flatMap(({ key }) => lines.get(key) ?? []),
    failed: answers.flatMap(({ key, items }) => (items ? [] : key)),
  }
}

/** The kinds of line that this account can't have at all, so that no setting offers to hide them. Rejects when nobody can tell. */
export async function unavailableKinds(): Promise<DayKind[]> {
  const available = await Promise.all(
    (await sourcesOfDay()).map(async ({ kind, rows, optional, page }) => {
      if (page && !hasPath(page)) return null
      const [table = ''] = Object.keys(rows)
      const { error } = optional ? await anyTable(table).select('*').limit(0) : { error: null }
      if (error && !isMissing(error)) throw error
      return error ? null : kind
    }),
  )
  return dayKinds().flatMap(({ kind }) => (available.includes(kind) ? [] : kind))
}
