import { useSyncExternalStore } from 'react'
import { keepCopy, readCopy } from '@/core/data/copies'

/** The days whose page was deleted on this phone, and when. */
export type GonePages = Readonly<Record<string, number>>

const COPY = 'journal:gone'
const NONE: GonePages = {}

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

/** Whoever shows what the phone kept of the diary asks for these first. */
export async function readGonePages(uid: string): Promise<GonePages> {
  if (!known.has(uid)) {
    const kept = (await readCopy<GonePages>(uid, COPY))?.value
    if (!known.has(uid)) know(uid, kept ?? NONE)
  }
  return known.get(uid) ?? NONE
}

/** A page was deleted: what quotes it, on a screen or kept on the phone, doesn't any more, whether there is a network or not. */
export async function notePageGone(uid: string, date: string) {
  const at = Date.now()
  know(uid, { ...(await readGonePages(uid)), [date]: at })
  await keepCopy(uid, COPY, known.get(uid))
}

export const useGonePages = (uid: string): GonePages =>
  useSyncExternalStore(
    subscribe,
    () => known.get(uid) ?? NONE,
    () => NONE,
  )

/** Whether a day's page was deleted after it had been `read`. It may have been written anew since then. */
export const isPageGone = (gone: GonePages, date: string, read = 0): boolean => (gone[date] ?? -1) >= read

export function withoutGone<P extends { date: string }>(gone: GonePages, pages: P[], read?: number): P[] {
  const left = pages.filter(({ date }) => !isPageGone(gone, date, read))
  return left.length === pages.length ? pages : left
}
