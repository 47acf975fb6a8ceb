import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { rise } from '@/ui/motion-kit'
import { CoverTile } from '../cover-tile'
import type { LibraryItem } from '../item-rules'
import { held, openThing } from './open-thing'

export const ACROSS = 3
const RISING = 6

type Props = {
  items: LibraryItem[]
  /** Among the rows: the first ones rise one after another. */
  place: number
  lineOf: (item: LibraryItem) => { line: string; lineColor?: string }
  onHold: (id: string) => void
}

/** Covers side by side, for a list that recycles its rows. */
export const ThingRow = ({ items, place: row, lineOf, onHold }: Props) => (
  <Animated.View entering={row < RISING ? rise(row) : undefined} style={styles.row}>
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
  </Animated.View>
)

/** Between two of them, in per cent of the row. */
const GAP = 3

const styles = StyleSheet.create({
  row: { flexDirection: 'row', columnGap: `${GAP}%`, marginBottom: 16 },
})
