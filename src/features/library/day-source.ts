import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import type { LibraryStatus } from './item-rules'
import { quotePreview } from './lines/quotes-store'

type Row = { id: string; item_id: string; created_at: string; library_items: { title: string } }
type Event = Row & { to_status: LibraryStatus }
type Words = Row & { body: string; mood: string | null }
type Moment = Row & { kind: string; detail: string | null }

type Rows = {
  library_events?: Event[]
  library_notes?: Words[]
  library_quotes?: Words[]
  library_moments?: Moment[]
}

type Line = [emoji: string, text: string]

const MOVES: Record<LibraryStatus, (title: string) => Line> = {
  doing: (title) => ['📖', `Started ${title}`],
  done: (title) => ['🏁', `Finished ${title}`],
  planned: (title) => ['🗓️', `Planned ${title}`],
  dropped: (title) => ['🍂', `Put down ${title}`],
  interested: (title) => ['🔖', `Added ${title} to your library`],
}

/** Null for a kind that this app doesn't know yet. */
function momentLine({ kind, detail, library_items: { title } }: Moment): Line | null {
  if (kind === 'up_next') return ['🔜', `Put ${title} in Up next`]
  if (kind === 'feel_tag') return detail ? ['🏷️', `Tagged ${title} ${detail}`] : null
  if (kind === 'halfway') return ['📖', `Halfway through ${title}`]
  return kind === 'nearly_done' ? ['📖', `Nearly through ${title}`] : null
}

const ofDay = (columns: string) => ({
  columns: `id, item_id, created_at, ${columns}, library_items(title)`,
  where: (day: string): [string, string, string][] => [['local_date', 'eq', day]],
  order: 'created_at',
})

/** What was moved on one's shelves on a day, thought of it, and kept from it. */
export default {
  key: 'library',
  kind: 'library',
  page: '/library',
  rows: {
    library_events: ofDay('to_status'),
    library_notes: ofDay('body, mood'),
    library_quotes: ofDay('body, mood'),
    library_moments: ofDay('kind, detail'),
  },
  lines: ({ library_events = [], library_notes = [], library_quotes = [], library_moments = [] }: Rows) => {
    const line = (name: string, row: Row, [emoji, text]: Line, more: Partial<DayItem> = {}): DayItem => ({
      id: `${name}:${row.id}`,
      kind: 'library',
      at: row.created_at,
      emoji,
      text,
      href: `/library/${row.item_id}`,
      ...more,
    })
    const said = ({ body, mood }: Words) => ({ detail: quotePreview(body) || null, mood })
    return [
      ...library_events.map((row) => line('library', row, MOVES[row.to_status](row.library_items.title))),
      ...library_notes.map((row) =>
        line('library_note', row, ['🗒️', `Wrote a note on ${row.library_items.title}`], said(row)),
      ),
      ...library_quotes.map((row) =>
        line('library_quote', row, ['❝', `Kept a line from ${row.library_items.title}`], said(row)),
      ),
      ...library_moments.flatMap((row) => {
        const words = momentLine(row)
        return words ? line('library_moment', row, words) : []
      }),
    ]
  },
} satisfies DaySource
