import type { LibraryItem } from './item-rules'
import type { Niche } from './shelf-names'
import { normalizeForMatch } from './text-match'

const ARTICLE = /^(?:the|an?) /
const KIND = 'anime|manga|movie|film|series|show|novel|book'
const LAST_WORD = new RegExp(` (?:${KIND}|the animation)$`)
const LAST_PART = new RegExp(` (?:${KIND}|season \\d+|part \\d+|\\d{4})$`)

/** What two titles of one thing have in common, or null where there is nothing to compare. */
export const titleKey = (title: string | null | undefined): string | null =>
  normalizeForMatch(title ?? '')
    .replace(ARTICLE, '')
    .replace(LAST_WORD, '')
    .replace(LAST_PART, '') || null

/** The first thing on the shelf with the same title. */
export function findDuplicate<Item extends Pick<LibraryItem, 'niche' | 'title'>>(
  items: readonly Item[],
  niche: Niche,
  title: string,
): Item | null {
  const key = titleKey(title)
  return (key && items.find((item) => item.niche === niche && titleKey(item.title) === key)) || null
}
