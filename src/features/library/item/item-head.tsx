import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { BackButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { Cover } from '../cover'
import { type LibraryItem, STATUS_META, statusSince } from '../item-rules'
import { type Niche, nicheIcon, nicheLabel } from '../shelf-names'

/** Stays at the top of a thing's page: the way back, and its shelf. */
export function ShelfBar({ niche, onBack }: { niche?: Niche; onBack: () => void }) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  return (
    <View style={[styles.bar, { backgroundColor: look.page, paddingTop: top + 12 }]}>
      <BackButton onPress={onBack} />
      {niche && (
        <>
          <Icon name={nicheIcon(niche)} size={15} color={look.inkSoft} />
          <Text numberOfLines={1} style={[kicker(look), styles.shelf, { color: look.inkSoft }]}>
            {nicheLabel(niche)}
          </Text>
        </>
      )}
    </View>
  )
}

/** What a thing is, and where one is with it. */
export function ItemHead({ item }: { item: LibraryItem }) {
  const look = useNotebook()
  const today = useToday()
  const { title, creator, year, status } = item
  const since = statusSince(item, today)
  const { label, color } = STATUS_META[status]
  const byline = [creator, year].filter(Boolean).join(' · ')
  return (
    <View style={styles.head}>
      <Cover url={item.cover_url} niche={item.niche} width={96} height={138} radius={12} iconSize={30} />
      <View style={styles.words}>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={4}
          style={face(look, 'bold', 22, { lineHeight: 27, letterSpacing: -0.4 })}
        >
          {title}
        </Text>
        {!!byline && (
          <Text numberOfLines={2} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 19 })}>
            {byline}
          </Text>
        )}
        <View style={styles.status}>
          <View style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.line }]}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text style={face(look, 'semibold', 12.5, { lineHeight: 17 })}>{label}</Text>
          </View>
          {since && <Soft text={since} size={13} style={styles.since} />}
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 18, paddingBottom: 12 },
  shelf: { flexShrink: 1 },
  head: { flexDirection: 'row', gap: 16, marginBottom: 18 },
  words: { flex: 1, gap: 6, paddingTop: 2 },
  status: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, marginTop: 2 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderWidth: 1,
    borderRadius: 999,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  since: { flexShrink: 1 },
})
