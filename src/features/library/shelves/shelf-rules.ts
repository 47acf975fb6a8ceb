import { type LibraryEvent, type LibraryItem, statusSince } from '../item-rules'
import type { LibraryNote } from '../lines/notes-store'
import type { Finish } from '../moves-store'
import { type Niche, progressUnit } from '../shelf-names'
import type { StatusFilter } from '../status-chips'

/** What a person has on their shelves is counted, grouped and cut into rows here. */

export const PRIVATE =
  'Private to you. Titles you add from the catalogue help others find the same title; your shelf, notes and ratings are never shown.'

/**
 * For lists that are searched and filtered: what comes is seen from its beginning. Else the list looks for the row that was
 * on top before, and fails where all had gone meanwhile.
 */
export const FROM_ITS_TOP = { disabled: true }

function grouped<Item>(items: readonly Item[], keyOf: (item: Item) => string): [key: string, items: Item[]][] {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const group = groups.get(keyOf(item))
    if (group) group.push(item)
    else groups.set(keyOf(item), [item])
  }
  return [...groups]
}

export type Shelf<Item = LibraryItem> = { niche: Niche; items: Item[] }

/** The fullest first; equal ones as their latest thing stands. */
export const shelvesOf = <Item extends Pick<LibraryItem, 'niche'>>(items: readonly Item[]): Shelf<Item>[] =>
  grouped(items, ({ niche }) => niche)
    .map(([niche, ofShelf]) => ({ niche, items: ofShelf }))
    .sort((a, b) => b.items.length - a.items.length)

/** Where a shelf opens. One without anything on it exists only there. */
export const shelfPath = (niche: Niche): string => `/library?shelf=${niche}`
export const isNiche = (text: unknown): text is Niche => typeof text === 'string' && /^[a-z0-9_]{2,30}$/.test(text)

export const withStatus = <Item extends Pick<LibraryItem, 'status'>>(items: readonly Item[], filter: StatusFilter) =>
  filter === 'all' ? [...items] : items.filter(({ status }) => status === filter)

/** How many things were finished in the year of this day, each once: as its story or its own date tells. */
export function finishedInYear(
  items: readonly Pick<LibraryItem, 'id' | 'finished_on'>[],
  finishes: readonly Finish[],
  today: string,
): number {
  const start = `${today.slice(0, 4)}-01-01`
  const told = new Set(finishes.flatMap(({ item_id, local_date }) => (local_date >= start ? item_id : [])))
  return items.filter(({ id, finished_on }) => told.has(id) || (finished_on !== null && finished_on >= start)).length
}

export const timesFinished = (finishes: readonly Finish[]): Map<string, number> =>
  new Map(grouped(finishes, ({ item_id }) => item_id).map(([id, all]) => [id, all.length]))

/** "Page 40 of 300", or since when it is read; null where neither is known. What is finished isn't on a page any more. */
export function captionOf(item: LibraryItem, today: string): string | null {
  const unit = progressUnit(item.niche)
  if (!unit || !item.progress || (item.status === 'done' && item.finished_on)) return statusSince(item, today)
  const far = `${unit.one.charAt(0).toUpperCase()}${unit.one.slice(1)} ${item.progress}`
  return item.progress_total ? `${far} of ${item.progress_total}` : far
}

/** Rows for a list that recycles them: so many things side by side. */
export const inRows = <Item extends { id: string }>(items: readonly Item[], count: number) =>
  Array.from({ length: Math.ceil(items.length / count) }, (_, row) => {
    const ofRow = items.slice(row * count, (row + 1) * count)
    return { id: ofRow[0]?.id ?? '', items: ofRow }
  })

/**
 * Things as they stood before, the new ones first. The shelves are in the order of their last change: without this what one
 * has just moved would jump away from under the finger.
 */
export function asTheyStood<Item extends { id: string }>(items: readonly Item[], before: readonly Item[]): Item[] {
  const places = new Map(before.map(({ id }, place) => [id, place]))
  const placeOf = ({ id }: Item) => places.get(id) ?? -1
  return [...items].sort((a, b) => placeOf(a) - placeOf(b))
}

export type LatelyEntry = {
  id: string
  item: LibraryItem
  date: string
  at: string
  event?: LibraryEvent
  note?: LibraryNote
}

/** The latest moves and thoughts on things that are still there, the newest day first. */
export function latelyOf(
  items: readonly LibraryItem[],
  events: readonly LibraryEvent[],
  notes: readonly LibraryNote[],
): LatelyEntry[] {
  const known = new Map(items.map((item) => [item.id, item]))
  const entry = (row: LibraryEvent | LibraryNote, more: Pick<LatelyEntry, 'event' | 'note'>): LatelyEntry[] => {
    const item = known.get(row.item_id)
    return item ? [{ id: row.id, item, date: row.local_date, at: row.created_at, ...more }] : []
  }
  const newest = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1)
  return [
    ...events.flatMap((event) => entry(event, { event })),
    ...notes.flatMap((note) => entry(note, { note })),
  ].sort((a, b) => newest(a.date, b.date) || Date.parse(b.at) - Date.parse(a.at))
}

export type LabelCount = { label: string; count: number }

/** A person's own labels, the most used first, each as it is written on the thing that changed last. */
export function labelsOf(items: readonly Pick<LibraryItem, 'labels'>[]): LabelCount[] {
  const labels = items.flatMap((item) => item.labels)
  return grouped(labels, (label) => label.toLowerCase())
    .map(([, same]) => ({ label: same[0] ?? '', count: same.length }))
    .sort((a, b) => b.count - a.count || a.label.localeCompare(b.label))
}
