import type { LibraryItem } from './item-rules'
import { nicheLabel } from './shelf-names'
import { collapseRepeats, normalizeForMatch, type Prepared, prepare, scoreAbove } from './text-match'

// The search over one's own shelves, which runs at every letter.

/** The least score with which a thing shows. */
export const SHELF_SEARCH_FLOOR = 0.72

type Searched = Pick<LibraryItem, 'title' | 'creator' | 'niche' | 'labels' | 'note'>
type Texts = { title: Prepared; others: Prepared[]; shelf: string; note: string; collapsedNote: string }

/** Each thing's texts are taken apart once, and again only when it was loaded as a new record. */
const known = new WeakMap<Searched, Texts>()

function textsOf(item: Searched): Texts {
  const old = known.get(item)
  if (old) return old
  const note = normalizeForMatch(item.note ?? '')
  const texts = {
    title: prepare(item.title),
    others: [item.creator ?? '', ...item.labels].map(prepare),
    shelf: normalizeForMatch(nicheLabel(item.niche)),
    note,
    collapsedNote: collapseRepeats(note),
  }
  known.set(item, texts)
  return texts
}

const IN_OTHERS = 0.9
const OTHERS = 0.95
const IN_NOTE = 0.75

/** How well a thing fits, from 0 to 1; below `above` the answer may also be that. */
function scoreOf(query: Prepared, item: Searched, above: number): number {
  const q = query.text
  const { title, others, shelf, note, collapsedNote } = textsOf(item)
  if (title.text.includes(q)) return 1
  if (shelf.includes(q) || others.some(({ text }) => text.includes(q))) return IN_OTHERS
  if (q.length < 3) return note.includes(q) ? IN_NOTE : 0
  const isInNote = note.includes(q) || collapsedNote.includes(query.collapsed)
  let score = scoreAbove(isInNote ? Math.max(above, IN_NOTE) : above, query, title)
  for (const other of others) score = Math.max(score, OTHERS * scoreAbove(score / OTHERS, query, other))
  return score
}

export function itemSearchScore(query: string, item: Searched): number {
  const asked = prepare(query)
  return asked.text === '' ? 1 : scoreOf(asked, item, 0)
}

/** A label may be an emoji and nothing else: what has no letters is found as it was typed. */
const holdsSigns = ({ title, creator, labels, note }: Searched, signs: string): boolean =>
  [title, creator, ...labels, note].some((text) => text?.includes(signs))

/** The things that fit, best first; equal ones as they came. */
export function searchShelves<Item extends Searched>(query: string, items: readonly Item[]): Item[] {
  const asked = prepare(query)
  if (asked.text === '') return items.filter((item) => holdsSigns(item, query.trim()))
  // A little below the floor, so that what doesn't reach it can be told from what just does.
  const below = SHELF_SEARCH_FLOOR - 1e-6
  return items
    .map((item) => ({ item, score: scoreOf(asked, item, below) }))
    .filter(({ score }) => score >= SHELF_SEARCH_FLOOR)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item)
}
