import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { within } from '@/core/cut-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { rise } from '@/ui/motion-kit'
import { PressDim } from '@/ui/notebook/press-dim'
import { LinkText, ScrollRow } from '@/ui/screen-kit'
import { Cover } from '../cover'
import type { LibraryItem } from '../item-rules'
import { OrderSheet } from './order-sheet'
import { upNextIds } from './up-next-rules'

type Props = {
  uid: string
  /** All things on the person's shelves. */
  items: LibraryItem[]
  /** Up next has this order now: `applyUpNext` lays it over the things. */
  onSaved: (ids: string[]) => void
  onOpen: (id: string) => void
}

/** What comes next, on the library's home. Nothing while there is none. */
export function UpNextRow({ uid, items, onSaved, onOpen }: Props) {
  const look = useNotebook()
  const [changing, setChanging] = useState(false)
  const entries = upNextIds(items).flatMap((id) => items.find((item) => item.id === id) ?? [])
  return (
    <>
      {entries.length > 0 && (
        <Animated.View entering={rise(1)} style={styles.block}>
          <View style={styles.head}>
            <Text role="heading" aria-level={2} style={kicker(look)}>
              Up next
            </Text>
            <LinkText label="Change the order" onPress={() => setChanging(true)} />
          </View>
          <ScrollRow atTop edge={18} gap={12} label="Up next">
            {entries.map((item, at) => (
              <PressDim
                key={item.id}
                scaleTo={0.96}
                role="button"
                onPress={() => {
                  tap()
                  onOpen(item.id)
                }}
                style={styles.entry}
              >
                <Cover url={item.cover_url} niche={item.niche} width={88} height={126} radius={11} iconSize={22} />
                <Text numberOfLines={2} style={face(look, 'medium', 12.5, { lineHeight: 16 })}>
                  {`${at + 1}. ${within(item.title)}`}
                </Text>
              </PressDim>
            ))}
          </ScrollRow>
        </Animated.View>
      )}
      <OrderSheet uid={uid} entries={entries} visible={changing} onClose={() => setChanging(false)} onSaved={onSaved} />
    </>
  )
}

const styles = StyleSheet.create({
  block: { marginBottom: 18 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12, marginBottom: 8 },
  // As high with one line of title as with two.
  entry: { width: 88, minHeight: 164, gap: 6 },
})
