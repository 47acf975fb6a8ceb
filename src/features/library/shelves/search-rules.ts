import type { LibraryItem } from '../item-rules'
import { searchLines } from '../lines/line-search'
import type { LibraryQuote } from '../lines/quotes-store'
import { searchShelves } from '../shelf-search'

const MOST_LINES = 8

export type SearchRow =
  | { id: string; kind: 'heading'; text: string }
  | { id: string; kind: 'match'; item: LibraryItem }
  | { id: string; kind: 'line'; line: LibraryQuote; title: string }

/** What a search over everything finds: things first, then kept lines. */
export function searchRows(query: string, items: readonly LibraryItem[], lines: readonly LibraryQuote[]): SearchRow[] {
  const matches = searchShelves(query, items)
  const kept = searchLines(query, lines, items).slice(0, MOST_LINES)
  const titles = new Map(items.map(({ id, title }) => [id, title]))
  const heading = (text: string): SearchRow => ({ id: text, kind: 'heading', text })
  return [
    ...(matches.length > 0 ? [heading(`${matches.length} ${matches.length === 1 ? 'match' : 'matches'}`)] : []),
    ...matches.map((item): SearchRow => ({ id: item.id, kind: 'match', item })),
    ...(kept.length > 0 ? [heading('Lines you kept')] : []),
    ...kept.map((line): SearchRow => ({ id: line.id, kind: 'line', line, title: titles.get(line.item_id) ?? '' })),
  ]
}
