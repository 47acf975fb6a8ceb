import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import type { Load } from '@/core/data/use-load'
import { rise } from '@/ui/motion-kit'
import { ScrollRow, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { CoverTile } from '../cover-tile'
import type { LibraryItem } from '../item-rules'
import type { Finish } from '../moves-store'
import { comfortShelf } from './comfort-rules'
import { openThing } from './open-thing'
import { timesFinished } from './shelf-rules'

const MOST = 12

type Props = {
  items: LibraryItem[]
  finishes: Finish[]
  /** Of the finishes. Without them stands here what needs none. */
  load: Pick<Load<unknown>, 'failed' | 'savedAt' | 'reload'>
}

/** What was good to come back to. */
export function ComfortShelf({ items, finishes, load }: Props) {
  const shelf = comfortShelf(items, timesFinished(finishes)).slice(0, MOST)
  const isUnknown = load.failed && !load.savedAt
  if (shelf.length === 0 && !isUnknown) return null
  return (
    <Animated.View entering={rise(2)} style={styles.block}>
      <SectionLabel text="Comfort" />
      {shelf.length > 0 && (
        <>
          <Soft text="Things that were good to come back to. Only you see this." style={styles.says} />
          <ScrollRow atTop edge={18} gap={12} label="Comfort">
            {shelf.map(({ id, title, cover_url, niche }) => (
              <CoverTile
                key={id}
                title={title}
                url={cover_url}
                niche={niche}
                width={88}
                onPress={() => openThing(id)}
              />
            ))}
          </ScrollRow>
        </>
      )}
      {isUnknown && <LoadError compact title="Couldn't check what you finished more than once" onRetry={load.reload} />}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  block: { marginBottom: 14 },
  says: { marginBottom: 6 },
})
