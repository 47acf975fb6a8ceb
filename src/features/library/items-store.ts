import { cutSigns } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { readCopy } from '@/core/data/copies'
import { surely } from '@/core/data/last-press'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { changeFrom, changeList } from '@/core/data/write-over'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import type { Loaded } from './ahead'
import { belowNewer, type LibraryItem, progressOf } from './item-rules'
import type { Niche } from './shelf-names'

const COLUMNS = [
  ...(['id', 'niche', 'title', 'creator', 'status', 'note', 'cover_url', 'year'] as const),
  ...(['external_source', 'external_id', 'rating', 'started_on', 'finished_on', 'labels'] as const),
  ...(['progress', 'progress_total', 'up_next_pos', 'comfort_excluded', 'feel_tags', 'heads_up'] as const),
  ...(['created_at', 'updated_at'] as const),
]

// Reading ----------------------------------------------------------------------------------------------------------

/** Under which the library loads it, for `justLoaded`. */
export const shelvesKey = (uid: string) => `library:${uid}`

/** Under this name the phone keeps all of it. */
export const SHELVES_COPY = 'library'

/** What was loaded last: thousands of things are a megabyte, and mostly one has changed. */
let last: { uid: string; items: LibraryItem[]; askedAt: number } = { uid: '', items: [], askedAt: 0 }

type Asked = { askedAt: number }

/** A write that began before the last load may have ended after it. */
const OVERLAP_MS = 60_000

/** Everything on a person's shelves, what changed last first. What is still the same is the same record as before. */
export async function loadItems(uid: string): Promise<Answer<LibraryItem[]> & Asked> {
  const askedAt = Date.now()
  const known = last.uid === uid ? last.items : []
  const newest = known[0]?.updated_at
  const items = (newest && (await loadNewer(uid, known, newest))) || (await loadAll(uid))
  if (items.state === 'ready') last = { uid, items: items.value, askedAt }
  return { ...items, askedAt }
}

const itemsOf = (uid: string, from: number, to: number, since = '-infinity') =>
  backend
    .from('library_items')
    .select(COLUMNS.join())
    .eq('user_id', uid)
    .gte('updated_at', since)
    .order('updated_at', { ascending: false })
    .order('id')
    .range(from, to)
    .overrideTypes<LibraryItem[], { merge: false }>()

const loadAll = (uid: string) => askAll((from, to) => itemsOf(uid, from, to))

/** Several things that changed in one write have the same moment. */
const asStored = (a: LibraryItem, b: LibraryItem) =>
  a.updated_at === b.updated_at ? (a.id < b.id ? -1 : 1) : a.updated_at < b.updated_at ? 1 : -1

/** Null where the newer ones and those that are known don't make up the shelves: something was taken off. */
async function loadNewer(uid: string, known: LibraryItem[], newest: string): Promise<Answer<LibraryItem[]> | null> {
  const since = new Date(Date.parse(newest) - OVERLAP_MS).toISOString()
  const [newer, { count }] = await Promise.all([
    askAll((from, to) => itemsOf(uid, from, to, since)),
    backend.from('library_items').select('id', { count: 'exact', head: true }).eq('user_id', uid),
  ])
  if (newer.state !== 'ready') return newer
  const items = new Map(known.map((item) => [item.id, item]))
  for (const item of newer.value) {
    if (items.get(item.id)?.updated_at !== item.updated_at) items.set(item.id, item)
  }
  if (items.size !== count) return null
  return { state: 'ready', value: [...items.values()].sort(asStored) }
}

/** A thing as the shelves showed it last: its page begins with that. */
export const knownItem = (uid: string, id: string): Loaded | null =>
  last.uid === uid ? oneOf(last.items, id, last.askedAt) : null

function oneOf(items: readonly LibraryItem[], id: string, askedAt: number): Loaded | null {
  const value = items.find((item) => item.id === id)
  return value ? { value, askedAt } : null
}

/** The same from what the phone has kept of the shelves: after a start without a connection nothing else knows it. */
export async function keptItem(uid: string, id: string): Promise<Loaded | null> {
  const copy = await readCopy<Answer<LibraryItem[]> & Asked>(uid, SHELVES_COPY)
  return copy?.value.state === 'ready' ? oneOf(copy.value.value, id, copy.value.askedAt) : null
}

/** Null: it isn't on one's shelves. */
export const loadItem = (id: string): Promise<Answer<LibraryItem | null>> =>
  ask<LibraryItem | null>(
    backend
      .from('library_items')
      .select(COLUMNS.join())
      .eq('id', id)
      .maybeSingle()
      .overrideTypes<LibraryItem, { merge: false }>(),
  )

// Writing ----------------------------------------------------------------------------------------------------------

export type NewItem = Pick<LibraryItem, 'niche' | 'title' | 'status'> &
  Partial<Omit<LibraryItem, 'id' | 'up_next_pos' | 'created_at' | 'updated_at'>>

/** The id of what comes from a catalogue, on a person's shelf. */
export const foundId = (uid: string, niche: Niche, source: string, externalId: string): string =>
  uuidOf(JSON.stringify([uid, niche, source, externalId]))

const CHOSEN = ['status', 'started_on', 'finished_on', 'creator'] as const

/**
 * What a form changes of a thing that is there already: a note is never lost, and over what an earlier try without an
 * answer has brought there go the newer words.
 */
function changesOf(stored: LibraryItem, item: NewItem, tried: NewItem | null): Partial<LibraryItem> {
  const isOurs = tried !== null && CHOSEN.every((field) => stored[field] === (tried[field] ?? null))
  const chosen = isOurs ? Object.fromEntries(CHOSEN.map((field) => [field, item[field] ?? null])) : {}
  const note =
    tried && stored.note === (tried.note ?? null) ? item.note : belowNewer(stored.note ?? '', item.note ?? '')
  const changes = Object.entries({ ...chosen, note: note || null })
  return Object.fromEntries(changes.filter(([field, value]) => stored[field as keyof LibraryItem] !== value))
}

type Adding = {
  id: string
  today: string
  /** What the same form has sent before, without an answer. */
  tried?: NewItem | null
}

/** A catalogue may name a year that no table takes. */
const isYear = (year: number) => Number.isInteger(year) && year >= -5000 && year <= 2200

/**
 * Puts a thing on its shelf; `id` is kept with the form. What comes from a catalogue gets its id from there, so that two
 * phones make one thing of it: one that is there already stays as it is, with a new note below its own, and comes back.
 */
export async function addItem(
  uid: string,
  item: NewItem,
  { id, today, tried = null }: Adding,
): Promise<Answer<LibraryItem>> {
  const { external_source: source, external_id: found } = item
  const row = {
    ...item,
    id: source && found ? foundId(uid, item.niche, source, found) : id,
    user_id: uid,
    // Catalogues know longer ones than fit.
    title: cutSigns(item.title.trim(), 200),
    creator: item.creator ? cutSigns(item.creator, 200) : null,
    year: item.year && isYear(item.year) ? item.year : null,
    cover_url: item.cover_url && item.cover_url.length <= 1000 ? item.cover_url : null,
  }
  const added = await addOnce('library_items', row, {
    tells: source && found ? ['external_id'] : undefined,
    back: COLUMNS,
  })
  if (added.state !== 'ready') return added
  let stored = added.value as LibraryItem
  const changes = source && found ? changesOf(stored, row, tried) : {}
  if (Object.keys(changes).length > 0) {
    const changed = await updateOne('library_items', stored.id, changes, { back: COLUMNS })
    if (changed.state !== 'ready') return changed
    stored = changed.value as LibraryItem
  }
  // Its story begins here. Without this line it is on its shelf all the same.
  await addOnce(
    'library_events',
    { id: uuidOf(`${stored.id} added`), item_id: stored.id, user_id: uid, local_date: today, to_status: stored.status },
    { tells: ['item_id'] },
  )
  return { state: 'ready', value: stored }
}

export type ItemChanges = Partial<
  Pick<
    LibraryItem,
    | 'note'
    | 'rating'
    | 'started_on'
    | 'finished_on'
    | 'progress'
    | 'progress_total'
    | 'comfort_excluded'
    | 'creator'
    | 'year'
    | 'cover_url'
  >
>

/** Its status changes with `moveItem`, its labels and tags with `changeItemList`, its note and pages with what was seen of them. */
export const changeItem = (id: string, changes: ItemChanges): Promise<Answer<unknown>> =>
  inTurnOf(id, () => updateOne('library_items', id, changes))

const lastRatings = new Map<string, object>()

/** Of several stars tapped in a row only the last one is sent once it is their turn: for the others it answers null. */
export function rateItem(id: string, rating: number | null): Promise<Answer<unknown> | null> {
  const press = {}
  lastRatings.set(id, press)
  return inTurnOf(id, async () => (lastRatings.get(id) === press ? updateOne('library_items', id, { rating }) : null))
}

type Noted = Pick<LibraryItem, 'note'>

/**
 * Writes what a person thinks of a thing, over the words that they have `seen`. What another phone has written since stays,
 * with these words below it. Answers the note as it is stored.
 */
export const changeNote = (id: string, words: string, seen: Partial<Noted>[]): Promise<Answer<Noted>> =>
  surely(id, () => {
    const isSeen = (note: string | null) => seen.some((one) => (one.note ?? '') === (note ?? ''))
    const next = ({ note }: Noted) => ({ note: (isSeen(note) ? words.trim() : belowNewer(note ?? '', words)) || null })
    return changeFrom('library_items', id, ['note'], next, { back: ['note'] })
  })

type Progress = Pick<LibraryItem, 'progress'>

/**
 * Moves on to a page. Where another phone has gone on since those that were `seen`, the first of which was shown, it goes as
 * many pages from there. Null: it is this page, whatever stands there.
 */
export function changeProgress(id: string, to: number, seen: (number | null)[] | null): Promise<Answer<Progress>> {
  /** Where it stands if only the answer got lost: it goes no further then. */
  let sent: number | undefined
  const next = ({ progress }: Progress) => {
    if (progress === sent) return {}
    sent = !seen || seen.includes(progress) ? to : progressOf((progress ?? 0) + to - (seen[0] ?? 0))
    return { progress: sent }
  }
  return surely(id, () => changeFrom('library_items', id, ['progress'], next, { back: ['progress'] }))
}

export type ItemList = 'labels' | 'feel_tags' | 'heads_up'

/** Changes a list of a thing by the entry, and answers the new one. */
export const changeItemList = (id: string, list: ItemList, change: (stored: string[]) => string[]) =>
  surely(id, () => changeList('library_items', id, list, change))

/** Its story, thoughts and kept lines go with it. */
export const removeItem = (id: string): Promise<Answer<boolean>> => inTurnOf(id, () => deleteOne('library_items', id))
