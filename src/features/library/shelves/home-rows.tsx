import { StyleSheet, View } from 'react-native'
import type { LibraryItem } from '../item-rules'
import { nicheLabel } from '../shelf-names'
import { SearchRow } from './search-row'
import type { SearchRow as FoundRow } from './search-rules'
import { inRows, type Shelf } from './shelf-rules'
import { NewShelfTile, ShelfTile } from './shelf-tile'
import { ACROSS, ThingRow } from './thing-row'

export type HomeRow =
  | FoundRow
  /** Null: the way to one more shelf. */
  | { id: string; kind: 'shelves'; shelves: (Shelf | null)[] }
  | { id: string; kind: 'things'; items: LibraryItem[] }

/** The shelves, two a row. */
export const shelfRows = (shelves: readonly Shelf[]): HomeRow[] =>
  inRows([...shelves.map((shelf) => ({ id: shelf.niche, shelf })), { id: 'new', shelf: null }], 2).map(
    ({ id, items }) => ({ id, kind: 'shelves', shelves: items.map(({ shelf }) => shelf) }),
  )

export const thingRows = (items: readonly LibraryItem[]): HomeRow[] =>
  inRows(items, ACROSS).map((row) => ({ ...row, kind: 'things' }))

type Props = {
  row: HomeRow
  place: number
  onNewShelf: () => void
  /** Opens a thing's sheet. */
  onOpen: (id: string) => void
}

export function HomeRowView({ row, place, onNewShelf, onOpen }: Props) {
  if (row.kind === 'things') {
    return (
      <ThingRow place={place} items={row.items} lineOf={({ niche }) => ({ line: nicheLabel(niche) })} onHold={onOpen} />
    )
  }
  if (row.kind !== 'shelves') return <SearchRow row={row} onOpen={onOpen} />
  return (
    <View style={styles.shelves}>
      {row.shelves.map((shelf) =>
        shelf ? <ShelfTile key={shelf.niche} {...shelf} /> : <NewShelfTile key="new" onPress={onNewShelf} />,
      )}
      {row.shelves.length === 1 && <View style={styles.room} />}
    </View>
  )
}

const styles = StyleSheet.create({
  shelves: { flexDirection: 'row', gap: 12, marginBottom: 12 },
  room: { flex: 1 },
})
