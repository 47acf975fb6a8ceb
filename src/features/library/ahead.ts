import { useSyncExternalStore } from 'react'
import type { LibraryItem } from './item-rules'

type Change = {
  id: string
  show: (item: LibraryItem) => LibraryItem
  /** When the server had it. */
  doneAt: number | null
}

/** What is read again after so long knows of it. */
const KEPT_MS = 3_600_000

/**
 * What was changed of things on the shelves, in the order of the presses: a thing's page and its shelf show the same, also to
 * whoever leaves one of them while it is being written.
 */
let changes: readonly Change[] = []
const listeners = new Set<() => void>()
const put = (next: typeof changes) => {
  changes = next
  for (const listener of listeners) listener()
}
const now = () => changes
function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const useChangesAhead = () => useSyncExternalStore(subscribe, now, now)

/** One thing, and when it was asked for. */
export type Loaded = { value: LibraryItem; askedAt: number }

/**
 * A thing with the changes on top that its load doesn't know of yet: those on their way to the server, and those that arrived
 * there after it was asked for. So no load brings an old value back, and one change that fails takes back itself alone.
 */
export const withAhead = (all: typeof changes, { value, askedAt }: Loaded): LibraryItem =>
  all
    .filter(({ id, doneAt }) => id === value.id && (doneAt === null || doneAt > askedAt))
    .reduce((item, { show }) => show(item), value)

/** The same without what is still on its way. */
export const withStored = (all: typeof changes, loaded: Loaded): LibraryItem =>
  withAhead(
    all.filter(({ doneAt }) => doneAt !== null),
    loaded,
  )

/** What a thing has come to by now, with all that was pressed since. */
export const asPressed = (value: LibraryItem): LibraryItem => withAhead(changes, { value, askedAt: Date.now() })

export function allWithAhead(all: typeof changes, items: LibraryItem[], askedAt: number): LibraryItem[] {
  const ids = new Set(all.map(({ id }) => id))
  return ids.size === 0 ? items : items.map((value) => (ids.has(value.id) ? withAhead(all, { value, askedAt }) : value))
}

/**
 * Shows a change while it is written, and takes it back if that fails. Answers whether it was written. `show` must come to
 * the same when it is laid over what has it already; once it is written it may show what was stored instead.
 */
export async function whileWriting(id: string, show: Change['show'], write: () => Promise<boolean>): Promise<boolean> {
  const change: Change = { id, show, doneAt: null }
  put([...changes.filter(({ doneAt }) => doneAt === null || Date.now() - doneAt < KEPT_MS), change])
  const done = await write().catch(() => false)
  put(
    done
      ? changes.map((one) => (one === change ? { ...change, doneAt: Date.now() } : one))
      : changes.filter((one) => one !== change),
  )
  return done
}

/** Lays over a thing what was stored of it just now. */
export const putAhead = (id: string, part: Partial<LibraryItem>) =>
  put([...changes, { id, show: (item) => ({ ...item, ...part }), doneAt: Date.now() }])
