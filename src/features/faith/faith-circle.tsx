import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { appear } from '@/ui/motion/tokens'
import { PressDim } from '@/ui/notebook/press-dim'

type Props = {
  /** "rest" is a day on which somebody leaves it out. */
  state: 'filled' | 'empty' | 'rest'
  label: string
  /** A second line: a time, or "Not today". */
  under?: string | null
  onPress: () => void
  onHold?: () => void
}

/** A mark that one sets by a tap. Held down it says "Not today". */
export function FaithCircle({ state, label, under, onPress, onHold }: Props) {
  const look = useNotebook()
  const isFilled = state === 'filled'
  return (
    <PressDim
      scaleTo={0.96}
      role="checkbox"
      aria-label={under && state !== 'rest' ? `${label}, ${under}` : label}
      aria-checked={isFilled}
      accessibilityValue={state === 'rest' ? { text: 'Not today' } : undefined}
      accessibilityActions={onHold && [{ name: 'longpress', label: 'Not today' }]}
      onAccessibilityAction={onHold}
      hitSlop={6}
      onPress={onPress}
      onLongPress={onHold}
      delayLongPress={350}
      style={styles.circle}
    >
      <View
        style={[
          styles.mark,
          isFilled
            ? { backgroundColor: look.ink, borderColor: look.ink }
            : state === 'rest'
              ? { borderWidth: 2.5, borderColor: look.line }
              : { borderColor: look.lineStrong },
        ]}
      >
        {isFilled && (
          <Animated.View entering={appear()}>
            <Icon name="checkmark" size={18} color={look.page} />
          </Animated.View>
        )}
      </View>
      <Text
        numberOfLines={1}
        style={face(look, 'semibold', 11.5, { lineHeight: 16, color: state === 'rest' ? look.inkSoft : look.ink })}
      >
        {label}
      </Text>
      {!!under && (
        <Text numberOfLines={2} style={face(look, 'medium', 10.5, { ...styles.under, color: look.inkSoft })}>
          {under}
        </Text>
      )}
    </PressDim>
  )
}

const styles = StyleSheet.create({
  // Five of them stand side by side on the narrowest phone.
  circle: { minWidth: 44, alignItems: 'center', gap: 4 },
  under: { maxWidth: 56, lineHeight: 14, textAlign: 'center' },
  mark: {
    width: 30,
    height: 30,
    borderRadius: 15,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
