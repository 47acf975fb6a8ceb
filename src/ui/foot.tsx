import { Children, type ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from './icon'
import { appear } from './motion/tokens'

export type FootProps = {
  /** The main buttons: below what scrolls, and above the keyboard. */
  foot?: ReactNode
  /** What went wrong, in view above them. */
  error?: string | null
}

/** The end of a page or sheet, which keeps still while the rest scrolls. */
export function Foot({ foot, error, style }: FootProps & { style: StyleProp<ViewStyle> }) {
  const look = useNotebook()
  if (!foot && !error) return null
  return (
    <View style={[styles.foot, style]}>
      {error && (
        <Animated.View role="alert" aria-live="polite" entering={appear()} style={styles.error}>
          <Icon name="alert-circle-outline" size={18} color={look.danger} />
          <Text style={face(look, 'medium', 14, { flex: 1, color: look.danger, lineHeight: 20 })}>{error}</Text>
        </Animated.View>
      )}
      {foot}
    </View>
  )
}

/** The minor way out at the start of a row, the main button at its end. Where both don't fit, they stand in two rows. */
export const ButtonRow = ({ children }: { children: ReactNode }) => (
  <View style={styles.row}>
    {Children.map(children, (button) => button && <View style={styles.button}>{button}</View>)}
  </View>
)

const styles = StyleSheet.create({
  foot: { gap: 10 },
  error: { flexDirection: 'row', gap: 8 },
  button: { maxWidth: '100%' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
})
