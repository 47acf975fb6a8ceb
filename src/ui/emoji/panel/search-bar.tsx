import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { withTone } from '../emoji-text'

export const HAND = '✋'

type Props = {
  query: string
  onQuery: (query: string) => void
  tone: number
  choosingTone: boolean
  onTonePress: () => void
}

/** The search field, and the hand that shows the skin tone in use. */
export function SearchBar({ query, onQuery, tone, choosingTone, onTonePress }: Props) {
  const look = useNotebook()
  const tr = useT()
  return (
    <View style={styles.bar}>
      <View style={[styles.field, { borderColor: look.lineStrong, backgroundColor: look.page }]}>
        <Icon name="search" size={15} color={look.inkFaint} />
        <TextInput
          value={query}
          onChangeText={onQuery}
          placeholder={tr('emoji.search')}
          placeholderTextColor={look.inkFaint}
          aria-label={tr('emoji.search')}
          autoCorrect={false}
          autoCapitalize="none"
          returnKeyType="search"
          style={[face(look, 'regular', 14), styles.input]}
        />
        {query !== '' && (
          <Pressable role="button" aria-label={tr('emoji.clear')} hitSlop={8} onPress={() => onQuery('')}>
            <Icon name="close-circle" size={16} color={look.inkFaint} />
          </Pressable>
        )}
      </View>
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
  field: {
    flex: 1,
    height: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: 12,
  },
  input: { flex: 1, minWidth: 0, height: 34, padding: 0 },
  tone: { width: 34, height: 34, borderRadius: 10, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  hand: { fontSize: 19, lineHeight: 25 },
})
