import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { go, Soft } from '@/ui/screen-kit'
import { Cover } from '../cover'
import { nicheIcon, nicheLabel } from '../shelf-names'
import { type Shelf, shelfPath } from './shelf-rules'

const MOST_COVERS = 4

/** A shelf with the covers of what changed last on it. */
export function ShelfTile({ niche, items }: Shelf) {
  const look = useNotebook()
  const count = items.length
  return (
    <PressableScale
      role="link"
      onPress={() => {
        tap()
        go(shelfPath(niche))
      }}
      style={[styles.tile, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}
    >
      <Covers niche={niche} items={items} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
          {nicheLabel(niche)}
        </Text>
        <Soft size={13} text={`${count} ${count === 1 ? 'thing' : 'things'}`} />
      </View>
    </PressableScale>
  )
}

/** One fills the room, two share it, and more stand two by two. */
function Covers({ niche, items }: Shelf) {
  const look = useNotebook()
  const [broken, setBroken] = useState<string[]>([])
  const covers: string[] = []
  for (const { cover_url } of items) {
    if (cover_url && !broken.includes(cover_url)) covers.push(cover_url)
    if (covers.length === MOST_COVERS) break
  }
  return (
    <View style={[styles.covers, covers.length === 0 && styles.bare, { backgroundColor: look.raised }]}>
      {covers.length === 0 && <Icon name={nicheIcon(niche)} size={30} color={look.inkFaint} />}
      {covers.map((url, place) => (
        <Cover
          // biome-ignore lint/suspicious/noArrayIndexKey: two things may have the same cover
          key={`${url} ${place}`}
          url={url}
          niche={niche}
          radius={0}
          width={covers.length > 1 ? '50%' : '100%'}
          height={covers.length > 2 ? '50%' : '100%'}
          onFail={() => setBroken((all) => [...all, url])}
        />
      ))}
    </View>
  )
}

/** In the place of one more shelf. */
export function NewShelfTile({ onPress }: { onPress: () => void }) {
  const look = useNotebook()
  return (
    <PressableScale
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.tile, styles.fresh, { borderColor: look.lineStrong }]}
    >
      <Icon name="add" size={26} color={look.inkSoft} />
      <Text style={face(look, 'semibold', 14, { lineHeight: 20, color: look.inkSoft })}>New shelf</Text>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  tile: { flex: 1, borderWidth: 1, borderRadius: 18, minHeight: 178 },
  covers: {
    height: 118,
    flexDirection: 'row',
    flexWrap: 'wrap',
    borderTopLeftRadius: 17,
    borderTopRightRadius: 17,
    overflow: 'hidden',
  },
  bare: { alignItems: 'center', alignContent: 'center', justifyContent: 'center' },
  words: { paddingHorizontal: 12, paddingVertical: 9 },
  fresh: { alignItems: 'center', justifyContent: 'center', gap: 4, borderStyle: 'dashed' },
})
