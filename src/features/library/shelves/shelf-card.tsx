import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import { Card, Chip } from '@/ui/notebook-kit'
import { ChipRow, ScrollRow, Soft } from '@/ui/screen-kit'
import { LIBRARY_STATUSES, type LibraryItem, type LibraryStatus, STATUS_META } from '../item-rules'
import { nicheLabel } from '../shelf-names'
import { Stars } from '../stars'
import { ItemHead } from './item-head'
import { captionOf } from './shelf-rules'

const MOST_LABELS = 6

type Props = {
  item: LibraryItem
  /** It is on its way to another status. */
  isMoving: boolean
  onOpen: (id: string) => void
  onMove: (item: LibraryItem, to: LibraryStatus) => void
}

/** A thing on its shelf, with the way to every other status. */
export function ShelfCard({ item, isMoving, onOpen, onMove }: Props) {
  const look = useNotebook()
  const today = useToday()
  const { rating, note, labels } = item
  const caption = captionOf(item, today)
  return (
    <Card style={styles.card}>
      <PressableScale
        accessibilityHint="Opens its labels and your thoughts"
        onPress={() => {
          tap()
          onOpen(item.id)
        }}
        style={styles.body}
      >
        <ItemHead
          item={item}
          high={84}
          line={[item.creator, item.year].filter(Boolean).join(' · ') || nicheLabel(item.niche)}
        >
          {(rating !== null || caption) && (
            <View style={styles.line}>
              {rating !== null && <Stars value={rating} size={11} gap={1} />}
              {caption && <Soft size={13} text={caption} style={styles.shrinks} />}
            </View>
          )}
          {labels.length > 0 && (
            <ChipRow style={styles.labels}>
              {labels.slice(0, MOST_LABELS).map((label) => (
                <Chip
                  key={label}
                  small
                  oneLine
                  label={label}
                  style={{ backgroundColor: look.raised, borderColor: look.raised }}
                />
              ))}
            </ChipRow>
          )}
        </ItemHead>
        {note && (
          <Text numberOfLines={4} style={face(look, 'regular', 14, { lineHeight: 20 })}>
            {note}
          </Text>
        )}
      </PressableScale>
      <ScrollRow gap={6} label={`Move ${item.title}`}>
        {LIBRARY_STATUSES.filter((status) => status !== item.status).map((status) => (
          <Chip
            key={status}
            once
            small
            label={STATUS_META[status].label}
            disabled={isMoving}
            onPress={() => onMove(item, status)}
          />
        ))}
      </ScrollRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, paddingBottom: 10 },
  body: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
  labels: { gap: 6, marginTop: 5 },
})
