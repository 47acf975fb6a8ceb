import { finder } from '@/core/find-words'
import { DRAWABLE_ROWS, type EmojiRow } from '../emoji-table'
import { withTone } from '../emoji-text'

const PER_ROW = 8
const RECENT = 24
const GROUPS = ['0', '1', '2', '3', '4', '5', '6', '7', '8']

/** A section's title, given as a count or as the section's own name. */
type Head = { kind: 'head'; key: string; sec: string; found?: number }
type Row = { kind: 'row'; key: string; sec: string; cells: string[] }
/** One line of the panel. `sec` is "search", "recent" or a group. */
export type PanelItem = Head | Row

function section(sec: string, cells: string[], found?: number): PanelItem[] {
  if (cells.length === 0) return []
  const items: PanelItem[] = [{ kind: 'head', key: sec, sec, found }]
  for (let at = 0; at < cells.length; at += PER_ROW) {
    items.push({ kind: 'row', key: `${sec}-${at}`, sec, cells: cells.slice(at, at + PER_ROW) })
  }
  return items
}

const toned = ([emoji, , , , takesTone]: EmojiRow, tone: number) => (takesTone ? withTone(emoji, tone) : emoji)

/** The rows in which every word of a query is part of the name or of the search words. */
export function searchRows(query: string, rows: EmojiRow[] = DRAWABLE_ROWS): EmojiRow[] {
  const isFound = finder(query)
  return rows.filter(([, name, , , , words]) => isFound(name, words))
}

export function panelItems(query: string, recent: string[], tone: number): PanelItem[] {
  if (query.trim()) {
    const matches = searchRows(query).map((row) => toned(row, tone))
    return section('search', matches, matches.length)
  }
  const groups = GROUPS.flatMap((sec, group) =>
    section(
      sec,
      DRAWABLE_ROWS.filter((row) => row[2] === group).map((row) => toned(row, tone)),
    ),
  )
  return [...section('recent', recent.slice(0, RECENT)), ...groups]
}
