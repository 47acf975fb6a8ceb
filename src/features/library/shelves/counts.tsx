import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { rise } from '@/ui/motion-kit'
import { StatRow, StatTile } from '@/ui/notebook-kit'
import { ScrollRow, SectionLabel } from '@/ui/screen-kit'
import { CoverTile } from '../cover-tile'
import type { LibraryItem } from '../item-rules'
import { nicheLabel } from '../shelf-names'
import { held, openThing } from './open-thing'
import { captionOf } from './shelf-rules'

type CountsProps = { all: number; doing: number; finished: number; year: string }

export const Counts = ({ all, doing, finished, year }: CountsProps) => (
  <Animated.View entering={rise(0)}>
    <StatRow>
      <StatTile label="On your shelves" value={all} />
      <StatTile label="In progress" value={doing} />
      <StatTile label={`Finished in ${year}`} value={finished} />
    </StatRow>
  </Animated.View>
)

/** Whoever is in the middle of more finds them all by their status. */
const MOST = 24

type MiddleProps = { items: LibraryItem[]; onHold: (id: string) => void; onAll: () => void }

/** What one is in the middle of, with how far. */
export function InTheMiddle({ items, onHold, onAll }: MiddleProps) {
  const today = useToday()
  if (items.length === 0) return null
  return (
    <Animated.View entering={rise(1)} style={styles.block}>
      <SectionLabel
        text="In the middle of"
        {...(items.length > MOST && { right: `All ${items.length}`, onPress: onAll })}
      />
      <ScrollRow atTop edge={18} gap={12} label="In the middle of">
        {items.slice(0, MOST).map((item) => (
          <CoverTile
            key={item.id}
            title={item.title}
            url={item.cover_url}
            niche={item.niche}
            line={captionOf(item, today) ?? nicheLabel(item.niche)}
            width={104}
            onPress={() => openThing(item.id)}
            onLongPress={held(onHold, item.id)}
          />
        ))}
      </ScrollRow>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ block: { marginBottom: 14 } })
