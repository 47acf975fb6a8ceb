import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

type Props = {
  count: number
  /** How many of them name this person or answer them. */
  mentions?: number
  muted?: boolean
  small?: boolean
  style?: StyleProp<ViewStyle>
}

/** How much is new in a chat; nothing while nothing is. */
export function UnreadBadge({ count, mentions = 0, muted = false, small = false, style }: Props) {
  const look = useNotebook()
  if (count <= 0 && mentions <= 0) return null
  const size = small ? 18 : 22
  const digits = small ? 10 : 11.5
  const words = [count > 0 && `${count} unread`, mentions > 0 && `${mentions} for you`].filter(Boolean).join(', ')
  const round = { minWidth: size, minHeight: size, borderRadius: size / 2 }
  return (
    <View role="img" aria-label={words} style={[styles.row, style]}>
      {mentions > 0 && (
        <View style={[styles.mark, round, { backgroundColor: look.amber }]}>
          <Text style={[styles.digits, { fontSize: digits + 0.5, color: look.amberInk }]}>@</Text>
        </View>
      )}
      {count > 0 && (
        <View style={[styles.mark, styles.pill, round, { backgroundColor: muted ? look.raised : look.amber }]}>
          <Text style={[styles.digits, { fontSize: digits, color: muted ? look.inkSoft : look.amberInk }]}>
            {count > 99 ? '99+' : count}
          </Text>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  mark: { alignItems: 'center', justifyContent: 'center' },
  pill: { paddingHorizontal: 6 },
  digits: { fontWeight: '700' },
})
