import type { LibraryItem } from '../item-rules'
import { normalizeForMatch } from '../text-match'
import type { LibraryQuote } from './quotes-store'

type Line = Pick<LibraryQuote, 'item_id' | 'body' | 'location'>

const known = new WeakMap<Line, string>()

function textOf(line: Line): string {
  const text = known.get(line) ?? normalizeForMatch(`${line.body} ${line.location ?? ''}`)
  known.set(line, text)
  return text
}

/** The kept lines that hold the words, of things that are on the shelves. One letter finds none. */
export function searchLines<L extends Line>(
  query: string,
  lines: readonly L[],
  items: readonly Pick<LibraryItem, 'id'>[],
) {
  const asked = normalizeForMatch(query)
  if (asked.length < 2) return []
  const shelved = new Set(items.map(({ id }) => id))
  return lines.filter((line) => shelved.has(line.item_id) && textOf(line).includes(asked))
}
