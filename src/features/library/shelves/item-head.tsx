import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Cover } from '../cover'
import { type LibraryItem, STATUS_META } from '../item-rules'

/** With less room for the title, the status goes below it. */
const NARROWEST = 130

type Props = {
  item: LibraryItem
  /** Under the title. */
  line: string
  /** How high its cover is. */
  high?: number
  /** What follows beside the cover. */
  children?: ReactNode
}

/** The beginning of a thing's card: its cover, its title, and its status at the side. */
export function ItemHead({ item, line, high = 68, children }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const status = STATUS_META[item.status]
  return (
    <View style={styles.row}>
      <Cover url={item.cover_url} niche={item.niche} width={Math.round(high * 0.7)} height={high} radius={7} />
      <View style={styles.words}>
        <View style={styles.title}>
          <Text
            numberOfLines={2}
            style={face(look, 'semibold', 15.5, { ...styles.grows, flexBasis: NARROWEST * fontScale, lineHeight: 20 })}
          >
            {item.title}
          </Text>
          <Text style={face(look, 'semibold', 12.5, { lineHeight: 20, color: status.color })}>{status.label}</Text>
        </View>
        <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {line}
        </Text>
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 },
  title: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12 },
  grows: { flexGrow: 1, flexShrink: 1 },
  words: { flex: 1, gap: 2 },
})
