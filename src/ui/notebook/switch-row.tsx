import { useEffect } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion/gliding'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const TRAVEL = 18
/** The look's own green is as light as the knob. */
const NIGHT_ON = '#2F7A4F'

type Props = {
  title: string
  /** What a screen reader says, where the title alone doesn't tell enough. */
  label?: string
  line?: string
  value: boolean
  /** What a press means, and its haptic, is the caller's. */
  onChange: (on: boolean) => void
  disabled?: boolean
  style?: StyleProp<ViewStyle>
}

/** A setting that is on or off. The whole row takes the press. */
export function SwitchRow({ title, label = title, line, value, onChange, disabled = false, style }: Props) {
  const look = useNotebook()
  return (
    <Gliding>
      <Pressable
        role="switch"
        aria-label={label}
        accessibilityHint={line}
        aria-checked={value}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={() => onChange(!value)}
        style={[styles.row, disabled && styles.off, style]}
      >
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{title}</Text>
          {!!line && <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>{line}</Text>}
        </View>
        <Switch on={value} />
      </Pressable>
    </Gliding>
  )
}

function Switch({ on }: { on: boolean }) {
  const look = useNotebook()
  const place = useSharedValue(on ? 1 : 0)
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: TRAVEL * place.get() }] }))
  const filled = useAnimatedStyle(() => ({ opacity: place.get() }))

  useEffect(() => {
    place.set(withTiming(on ? 1 : 0, timing(DUR.quick, EASE.move)))
  }, [on, place])

  return (
    <View style={[styles.track, { backgroundColor: look.lineStrong }]}>
      <Animated.View
        style={[styles.track, styles.fill, { backgroundColor: look.isNight ? NIGHT_ON : look.green }, filled]}
      />
      <Animated.View style={[styles.knob, { backgroundColor: look.isNight ? look.ink : look.sheet }, moved]} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 14, paddingVertical: 6, borderRadius: 8 },
  off: { opacity: 0.5 },
  words: { flex: 1, gap: 1 },
  track: { width: 44, height: 26, borderRadius: 13, padding: 3 },
  fill: { position: 'absolute', left: 0, top: 0 },
  knob: { width: 20, height: 20, borderRadius: 10 },
})
