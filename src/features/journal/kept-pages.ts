import { copiesSince } from '@/core/data/copies'
import { type GonePages, isPageGone } from './gone-pages'
import type { DiaryCopy } from './page-store'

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
  const newer = kept.filter(({ date, at }) => at > since && !(hasMore && date < oldest) && !isPageGone(gone, date, at))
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
