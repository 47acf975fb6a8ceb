import type { LibraryItem } from '../item-rules'

/** Why a thing was good to come back to, the dearest first. */
const REASONS = ['comforting', 'again', 'loved'] as const
export type ComfortReason = (typeof REASONS)[number]

type Judged = Pick<LibraryItem, 'status' | 'rating' | 'finished_on' | 'feel_tags' | 'heads_up' | 'comfort_excluded'>

/** Null: it isn't on the comfort shelf. What carries a heads-up never is. */
export function comfortReason(item: Judged, timesFinished: number): ComfortReason | null {
  if (item.comfort_excluded || item.heads_up.length > 0) return null
  if (item.feel_tags.includes('comforting')) return 'comforting'
  if (timesFinished >= 2) return 'again'
  const isFinished = item.status === 'done' || item.finished_on !== null || timesFinished > 0
  return isFinished && (item.rating ?? 0) >= 4 ? 'loved' : null
}

/** Whether it would be there if it weren't left out by hand. */
export const wouldBeComfort = (item: Judged, timesFinished: number): boolean =>
  comfortReason({ ...item, comfort_excluded: false }, timesFinished) !== null

export function comfortShelf<Item extends Judged & { id: string }>(
  items: readonly Item[],
  timesFinished: ReadonlyMap<string, number>,
): Item[] {
  const rank = ({ reason }: { reason: ComfortReason }) => REASONS.indexOf(reason)
  return items
    .flatMap((item) => {
      const reason = comfortReason(item, timesFinished.get(item.id) ?? 0)
      return reason ? [{ item, reason }] : []
    })
    .sort((a, b) => rank(a) - rank(b) || (b.item.rating ?? 0) - (a.item.rating ?? 0))
    .map(({ item }) => item)
}
