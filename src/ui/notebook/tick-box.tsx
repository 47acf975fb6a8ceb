import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { sayTick, TickMark, type TickState } from './tick-mark'

type Props = {
  state: TickState
  onPress: () => void
  onLongPress?: () => void
  /** What is ticked: the title of the step or task, or what a yes means. */
  label: string
  /** The press is being written. The box keeps its state until then, and takes no further press. */
  waiting?: boolean
}

/** The check box. What a press means, and its haptic, is the caller's: `DidIt` knows both for what is done today. */
export function TickBox({ state, onPress, onLongPress, label, waiting = false }: Props) {
  const scale = useSharedValue(1)
  const held = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
  return (
    <Pressable
      role="checkbox"
      aria-label={label}
      aria-checked={state === 'done'}
      aria-valuetext={sayTick(state)}
      aria-busy={waiting}
      disabled={waiting}
      hitSlop={8}
      onPress={onPress}
      onLongPress={onLongPress}
      onPressIn={() => scale.set(withTiming(0.9, timing(DUR.press, EASE.in)))}
      onPressOut={() => scale.set(withTiming(1, timing(DUR.quick, EASE.out)))}
      style={styles.round}
    >
      <Animated.View style={held}>
        <TickMark state={state} waiting={waiting} />
      </Animated.View>
    </Pressable>
  )
}

const styles = StyleSheet.create({ round: { borderRadius: 9 } })
