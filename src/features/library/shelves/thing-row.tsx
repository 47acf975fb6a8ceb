import { StyleSheet, View } from 'react-native'
import { CoverTile } from '../cover-tile'
import type { LibraryItem } from '../item-rules'
import { held, openThing } from './open-thing'

export const ACROSS = 3

type Props = {
  items: LibraryItem[]
  lineOf: (item: LibraryItem) => { line: string; lineColor?: string }
  onHold: (id: string) => void
}

/** Covers side by side, for a list that recycles its rows. */
export const ThingRow = ({ items, lineOf, onHold }: Props) => (
  <View style={styles.row}>
    {items.map((item, place) => (
      <CoverTile
        // biome-ignore lint/suspicious/noArrayIndexKey: a row that is used again keeps its pictures' places
        key={place}
        title={item.title}
        url={item.cover_url}
        niche={item.niche}
        rating={item.rating}
        width={`${(100 - (ACROSS - 1) * GAP) / ACROSS}%`}
        onPress={() => openThing(item.id)}
        onLongPress={held(onHold, item.id)}
        {...lineOf(item)}
      />
    ))}
  </View>
)

/** Between two of them, in per cent of the row. */
const GAP = 3

const styles = StyleSheet.create({
  row: { flexDirection: 'row', columnGap: `${GAP}%`, marginBottom: 16 },
})
