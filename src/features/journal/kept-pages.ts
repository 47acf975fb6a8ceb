import { useMemo, useSyncExternalStore } from 'react'
import { copiesSince } from '@/core/data/copies'
import { type GonePages, isPageGone } from './gone-pages'
import { type DiaryCopy, keepDiaryCopy } from './page-store'

/** A page as the phone keeps it since it was last saved or opened here. */
export type KeptPage = { date: string; at: number; page: DiaryCopy }

/**
 * What a list that was read then doesn't know yet. Without a network only the phone does: the line may have gone just after a
 * page was saved.
 */
export async function pagesKeptSince(uid: string, read = 0): Promise<KeptPage[]> {
  const copies = await copiesSince<DiaryCopy>(uid, 'diary', read > Date.now() ? 0 : read)
  return copies.map(([name, { value, savedAt }]) => ({
    date: name.slice('diary:'.length),
    at: Date.parse(savedAt),
    page: value,
  }))
}

const NONE: readonly KeptPage[] = []

/** What this phone has written to the server since the app was opened, each day's page once. */
let saved: { uid: string; pages: readonly KeptPage[] } = { uid: '', pages: NONE }
const listeners = new Set<() => void>()

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** The server has just taken these words: whoever steps back to a list or a day reads them there at once. */
export function noteSaved(uid: string, date: string, page: DiaryCopy) {
  keepDiaryCopy(uid, date, page)
  const others = saved.uid === uid ? saved.pages.filter((other) => other.date !== date) : NONE
  saved = { uid, pages: [{ date, at: Date.now(), page }, ...others] }
  for (const listener of listeners) listener()
}

const savedBy = (uid: string) => (saved.uid === uid ? saved.pages : NONE)

/** The day's page, where this phone has written it since the app was opened. */
export const savedPageId = (uid: string, date: string): string | null =>
  savedBy(uid).find((one) => one.date === date)?.page.id ?? null

/** The pages that were just saved, and those that the phone was found to have `kept`: of each day the newest. */
export function useKeptPages(uid: string, kept: readonly KeptPage[] = NONE): readonly KeptPage[] {
  const pages = useSyncExternalStore(
    subscribe,
    () => savedBy(uid),
    () => NONE,
  )
  return useMemo(() => newestOf(pages, kept), [pages, kept])
}

export function newestOf(pages: readonly KeptPage[], kept: readonly KeptPage[]): readonly KeptPage[] {
  const isNewest = (page: KeptPage, others: readonly KeptPage[]) =>
    !others.some(({ date, at }) => date === page.date && at > page.at)
  const newest = pages.filter((page) => isNewest(page, kept))
  return [...newest, ...kept.filter(({ date }) => !newest.some((page) => page.date === date))]
}

type List<P> = { pages: P[]; hasMore: boolean; read?: number | undefined }

/** A list of pages, newest first, with those over it that the phone has kept since. */
export function withKept<P extends { date: string }>(
  { pages, hasMore, read = 0 }: List<P>,
  kept: readonly KeptPage[],
  gone: GonePages,
  toLine: (kept: KeptPage, known: P | undefined) => P,
): P[] {
  const since = read > Date.now() ? 0 : read
  const oldest = pages.at(-1)?.date ?? ''
  const newer = kept.filter(
    ({ date, at }) => at > since && at <= Date.now() && !(hasMore && date < oldest) && !isPageGone(gone, date, at),
  )
  if (newer.length === 0) return pages
  const others = pages.filter(({ date }) => !newer.some((page) => page.date === date))
  const lines = newer.map((page) =>
    toLine(
      page,
      pages.find(({ date }) => date === page.date),
    ),
  )
  return [...others, ...lines].sort((a, b) => (a.date < b.date ? 1 : -1))
}
