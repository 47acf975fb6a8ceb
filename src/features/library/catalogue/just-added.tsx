import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, Chip } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, ScrollRow, Soft } from '@/ui/screen-kit'
import { Cover } from '../cover'
import { type LibraryItem, type LibraryStatus, STATUS_META } from '../item-rules'
import { thingPath } from '../shelves/open-thing'

const NEXT = ['planned', 'doing', 'done'] satisfies LibraryStatus[]

type Props = {
  item: LibraryItem
  onMove: (item: LibraryItem, to: LibraryStatus) => unknown
  onClose: () => void
}

/** What was put on the shelf a moment ago, and what one may want with it at once. */
export function JustAdded({ item, onMove, onClose }: Props) {
  const look = useNotebook()
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Cover url={item.cover_url} niche={item.niche} width={42} height={60} />
        <View style={styles.words}>
          <Soft size={13} text={`On your shelf as ${STATUS_META[item.status].label.toLowerCase()}`} />
          <Text numberOfLines={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
            {item.title}
          </Text>
        </View>
        <Pressable
          role="button"
          aria-label="Dismiss"
          hitSlop={12}
          onPress={() => {
            tap()
            onClose()
          }}
        >
          <Icon name="close" size={20} color={look.inkSoft} />
        </Pressable>
      </View>
      <Soft size={13} text="Already into it?" style={styles.ask} />
      <ScrollRow>
        {NEXT.filter((status) => status !== item.status).map((status) => (
          <Chip
            key={status}
            label={STATUS_META[status].label}
            onPress={() => {
              onClose()
              onMove(item, status)
            }}
          />
        ))}
        <Chip
          icon="chevron-forward"
          label="Open"
          onPress={() => {
            onClose()
            go(thingPath(item.id))
          }}
        />
      </ScrollRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { marginTop: 14, marginBottom: 0 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1, gap: 2 },
  ask: { marginTop: 12, marginBottom: 4 },
})
