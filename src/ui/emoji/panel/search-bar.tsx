/*
 * Lays the search field beside a button that shows a hand in the current skin tone. Neither part
 * keeps state here: typed words and presses go up to the panel, which passes the query, the tone
 * and the open state back down.
 */
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Pressable } from '@/ui/pressable'
import { SearchField } from '@/ui/screen/search-field'
import { withTone } from '../emoji-text'

/**
 * The panel gives this same hand to the strip of default tones, so the button and the choices it
 * opens match.
 */
export const HAND = '✋'

type Props = {
  query: string
  onQuery: (query: string) => void
  /**
   * An index from 0, no tone, to 5. The panel passes 0 until the stored tone has been read.
   */
  tone: number
  /**
   * Whether the tone strip is open; it darkens the button's border and is announced as expanded.
   */
  choosingTone: boolean
  onTonePress: () => void
}

/** The search field, and the hand that shows the skin tone in use. */
export function SearchBar({ query, onQuery, tone, choosingTone, onTonePress }: Props) {
  const look = useNotebook()
  const tr = useT()
  return (
    <View style={styles.bar}>
      <SearchField
        small
        value={query}
        onChangeText={onQuery}
        placeholder={tr('emoji.search')}
        clear={tr('emoji.clear')}
        style={styles.field}
      />
      <Pressable
        role="button"
        aria-label={tr('emoji.defaultTone')}
        aria-expanded={choosingTone}
        hitSlop={5}
        onPress={onTonePress}
        style={[styles.tone, { borderColor: choosingTone ? look.ink : look.lineStrong }]}
      >
        <Text allowFontScaling={false} style={styles.hand}>
          {withTone(HAND, tone)}
        </Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 12, paddingTop: 10, paddingBottom: 8 },
  field: { flex: 1 },
  tone: { width: 34, height: 34, borderRadius: 10, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  hand: { fontSize: 19, lineHeight: 25 },
})
