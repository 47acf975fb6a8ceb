import type { LibraryItem } from '../item-rules'

/** The places in Up next. */
export const UP_NEXT_MAX = 5

type Placed = Pick<LibraryItem, 'id' | 'up_next_pos'>

/** The things with the places that a save of `ids` gives them. Those that keep theirs stay the same record. */
export const applyUpNext = <Item extends Placed>(items: readonly Item[], ids: readonly string[]): Item[] =>
  items.map((item) => {
    const place = ids.indexOf(item.id) + 1 || null
    return place === item.up_next_pos ? item : { ...item, up_next_pos: place }
  })

export const upNextIds = (items: readonly Placed[]): string[] =>
  items
    .filter(({ up_next_pos }) => up_next_pos !== null)
    .sort((a, b) => (a.up_next_pos ?? 0) - (b.up_next_pos ?? 0))
    .map(({ id }) => id)

/**
 * An order that was made from the list as it was `seen`, over what is `stored` by now: what another phone put in meanwhile
 * comes last, and what it took out stays out.
 */
export const reordered = (
  wanted: readonly string[],
  { seen, stored }: { seen: readonly string[]; stored: readonly string[] },
): string[] => [
  ...wanted.filter((id) => stored.includes(id) || !seen.includes(id)),
  ...stored.filter((id) => !seen.includes(id) && !wanted.includes(id)),
]

/** The order with one thing a place further up (-1) or down (1). */
export function moved(order: readonly string[], id: string, by: -1 | 1): string[] {
  const at = order.indexOf(id)
  const other = order[at + by]
  if (at < 0 || other === undefined) return [...order]
  return order.map((one) => (one === id ? other : one === other ? id : one))
}
