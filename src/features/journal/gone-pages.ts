import { useSyncExternalStore } from 'react'
import { keepCopy, readCopy } from '@/core/data/copies'
import { onOutboxChange, outboxOf } from '@/core/data/outbox'

/** A page's deletion that waits to be sent. */
export const PAGE_DELETION = 'diary_unsend'

/** The days from the oldest of a list on that had a page when it was read. What had one before has lost it on another phone. */
type Listed = { read: number; from: string; dates: readonly string[] }

export type GonePages = Readonly<{
  /** The days whose page was deleted on this phone, and when. */
  deleted: Readonly<Record<string, number>>
  /** By who read them. */
  listed: Readonly<Record<string, Listed>>
  /** The days whose deletion is on its way: until it arrives, the server still has that page. */
  leaving: readonly string[]
}>

const COPIES = { deleted: 'journal:gone', listed: 'journal:listed' }
const NONE: GonePages = { deleted: {}, listed: {}, leaving: [] }

const known = new Map<string, GonePages>()
const listeners = new Set<() => void>()

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function know(uid: string, gone: GonePages) {
  known.set(uid, gone)
  for (const listener of listeners) listener()
}

const readLeaving = async (uid: string) =>
  (await outboxOf(uid)).flatMap(({ kind, key }) => (kind === PAGE_DELETION ? key : []))

onOutboxChange(() => {
  for (const uid of known.keys()) {
    void readLeaving(uid).then((leaving) => {
      const gone = known.get(uid) ?? NONE
      if (`${leaving}` !== `${gone.leaving}`) know(uid, { ...gone, leaving })
    })
  }
})

/** Whoever shows what the phone kept of the diary asks for these first. */
export async function readGonePages(uid: string): Promise<GonePages> {
  if (!known.has(uid)) {
    const [deleted, listed, leaving] = await Promise.all([
      readCopy<GonePages['deleted']>(uid, COPIES.deleted),
      readCopy<GonePages['listed']>(uid, COPIES.listed),
      readLeaving(uid),
    ])
    if (!known.has(uid)) know(uid, { deleted: deleted?.value ?? {}, listed: listed?.value ?? {}, leaving })
  }
  return known.get(uid) ?? NONE
}

/** A page was deleted: what quotes it, on a screen or kept on the phone, doesn't any more, whether there is a network or not. */
export async function notePageGone(uid: string, date: string) {
  const at = Date.now()
  const before = await readGonePages(uid)
  const deleted = { ...before.deleted, [date]: at }
  know(uid, { ...before, deleted })
  await keepCopy(uid, COPIES.deleted, deleted)
}

type List = { pages: readonly { date: string }[]; hasMore: boolean; read: number }

/** The newest pages were read, newest first: what a phone kept of others there, or shows of them, isn't quoted any more. */
export async function noteListed(uid: string, reader: string, { pages, hasMore, read }: List) {
  const dates = pages.map(({ date }) => date)
  const before = await readGonePages(uid)
  const listed = { ...before.listed, [reader]: { read, from: hasMore ? (dates.at(-1) ?? '') : '', dates } }
  const deleted = beforeNow(before.deleted, read)
  know(uid, { ...before, listed, deleted })
  await keepCopy(uid, COPIES.listed, listed)
  if (deleted !== before.deleted) await keepCopy(uid, COPIES.deleted, deleted)
}

/** A phone whose clock was ahead may have deleted a page in the future. It was before this list, which has it if it was written anew. */
function beforeNow(deleted: GonePages['deleted'], read: number): GonePages['deleted'] {
  const days = Object.entries(deleted)
  if (days.every(([, at]) => at <= Date.now())) return deleted
  return Object.fromEntries(days.map(([date, at]) => [date, at > Date.now() ? read - 1 : at]))
}

export const useGonePages = (uid: string): GonePages =>
  useSyncExternalStore(
    subscribe,
    () => known.get(uid) ?? NONE,
    () => NONE,
  )

/**
 * Whether a day's page was deleted after it had been `read`. It may have been written anew since then. A list from the future
 * was read while the phone's clock was ahead: nobody knows what came first.
 */
export const isPageGone = ({ deleted, listed, leaving }: GonePages, date: string, read = 0): boolean =>
  leaving.includes(date) ||
  (deleted[date] ?? -1) >= read ||
  Object.values(listed).some(
    (list) => list.read > read && list.read <= Date.now() && date >= list.from && !list.dates.includes(date),
  )

export function withoutGone<P extends { date: string }>(gone: GonePages, pages: P[], read?: number): P[] {
  const left = pages.filter(({ date }) => !isPageGone(gone, date, read))
  return left.length === pages.length ? pages : left
}
