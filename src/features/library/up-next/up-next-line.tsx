import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Cover } from '../cover'
import type { LibraryItem } from '../item-rules'

type Props = {
  place: number
  item: Pick<LibraryItem, 'title' | 'niche' | 'cover_url'>
  /** Below the title, which then has one line. */
  under?: string
  children?: ReactNode
}

/** A thing of Up next on a sheet's list: its place, its cover and its title, with what can be done at the end. */
export function UpNextLine({ place, item, under, children }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.line}>
      <Text style={face(look, 'bold', 14, { ...styles.place, color: look.inkSoft })}>{place}</Text>
      <Cover url={item.cover_url} niche={item.niche} width={30} height={43} radius={5} iconSize={13} />
      <View style={styles.words}>
        <Text numberOfLines={under ? 1 : 2} style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>
          {item.title}
        </Text>
        {!!under && <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>{under}</Text>}
      </View>
      <View style={styles.end}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 56, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, paddingVertical: 6 },
  place: { minWidth: 12, lineHeight: 19, textAlign: 'center', fontVariant: ['tabular-nums'] },
  // On a narrow phone the buttons stand below the title.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 100, gap: 1 },
  end: { flexDirection: 'row', gap: 10, marginLeft: 'auto' },
})
