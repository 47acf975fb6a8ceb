import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'

type Props = {
  on: boolean
  title: string
  sub: string
  badge?: string
  /** For one that is ticked by itself; round ones exclude each other. */
  square?: boolean
  onPress: () => void
}

export function Choice({ on, title, sub, badge, square = false, onPress }: Props) {
  const look = useNotebook()
  return (
    <Pressable
      role={square ? 'checkbox' : 'radio'}
      aria-checked={on}
      aria-selected={square ? undefined : on}
      aria-label={badge ? `${title}, ${badge}` : title}
      accessibilityHint={sub}
      onPress={() => {
        select()
        onPress()
      }}
      style={[styles.row, { backgroundColor: look.sheet, borderColor: on ? look.ink : look.lineStrong }]}
    >
      <View
        style={[
          styles.mark,
          square && styles.square,
          { borderColor: on ? look.ink : look.lineStrong },
          on && square && { backgroundColor: look.ink },
        ]}
      >
        {on && square && <Icon name="checkmark" size={14} color={look.page} />}
        {on && !square && <View style={[styles.dot, { backgroundColor: look.ink }]} />}
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'bold', 15.5, { lineHeight: 21 })}>
          {title}
          {badge && (
            <Text style={face(look, 'bold', 11, { color: look.amberText, letterSpacing: 0.6 })}>
              {'  '}
              {badge.toUpperCase().replaceAll(' ', '\u00A0')}
            </Text>
          )}
        </Text>
        <Soft text={sub} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, padding: 14, borderWidth: 1.5, borderRadius: 16, marginBottom: 10 },
  mark: {
    width: 20,
    height: 20,
    marginTop: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: 10,
  },
  square: { borderRadius: 6 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  words: { flex: 1, gap: 2 },
})
