/*
 * Folds several page loads into one: its data stays null while the data of a part is null, one
 * failed or refreshing part marks the whole, and reload and refresh run through the parts side by
 * side.
 */
import type { PageLoad } from '@/ui/page-frame'

type Shown<L extends Record<string, PageLoad<unknown>>> = { [K in keyof L]: NonNullable<L[K]['data']> }

/** What a page shows from several loads, once each of them has something to show. */
export function together<L extends Record<string, PageLoad<unknown>>>(loads: L): PageLoad<Shown<L>> {
  const all = Object.values(loads)
  const data = Object.fromEntries(Object.entries(loads).map(([name, load]) => [name, load.data]))
  // With no loads at all, every() holds and the data is an empty object, not null.
  return {
    data: all.every((load) => load.data !== null) ? (data as Shown<L>) : null,
    failed: all.some(({ failed }) => failed),
    refreshing: all.some(({ refreshing }) => refreshing),
    savedAt: all.find(({ savedAt }) => savedAt)?.savedAt,
    reload: () => Promise.all(all.map(({ reload }) => reload())),
    refresh: () => Promise.all(all.map(({ refresh }) => refresh())),
  }
}
