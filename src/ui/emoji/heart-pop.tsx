import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { AnimatedEmoji } from './animated-emoji'

/** What a double tap on a message adds. */
export const QUICK_REACTION = '❤️'

const SIZE = 52
const GONE_AFTER = 720 + DUR.quick

type Props = {
  /** Each new value above 0 plays the pop once. */
  trigger: number
  emoji?: string
  /** The bottom corner that the heart flies to. */
  toward?: 'start' | 'end'
}

/** Lies over a message: a heart swells in its middle and drops to the corner where reactions stand. */
export function HeartPop({ trigger, emoji = QUICK_REACTION, toward = 'end' }: Props) {
  const still = useReducedMotion()
  const [finished, setFinished] = useState(0)
  if (trigger <= 0 || trigger === finished || still) return null
  return <Pop key={trigger} trigger={trigger} emoji={emoji} toward={toward} onGone={() => setFinished(trigger)} />
}

function Pop({ trigger, emoji, toward, onGone }: Required<Props> & { onGone: () => void }) {
  const [box, setBox] = useState({ width: 0, height: 0 })
  const scale = useSharedValue(0)
  const drop = useSharedValue(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: plays once, from its first drawing
  useEffect(() => {
    scale.set(
      withSequence(
        withTiming(1.25, timing(140, EASE.out)),
        withTiming(1, timing(120, EASE.move)),
        withDelay(160, withTiming(0.35, timing(300, EASE.in))),
      ),
    )
    drop.set(withDelay(420, withTiming(1, timing(300, EASE.in))))
    const timer = setTimeout(onGone, GONE_AFTER)
    return () => clearTimeout(timer)
  }, [])

  const aside = (toward === 'end' ? 1 : -1) * Math.max(0, box.width / 2 - 14)
  const down = box.height / 2 + 6
  const flight = useAnimatedStyle(() => {
    const d = drop.get()
    return {
      opacity: 1 - d * d,
      transform: [{ translateX: d * aside }, { translateY: d * down }, { scale: scale.get() }],
    }
  })
  return (
    <View aria-hidden style={styles.over} onLayout={({ nativeEvent }) => setBox(nativeEvent.layout)}>
      <Animated.View style={flight}>
        <AnimatedEmoji emoji={emoji} size={SIZE} playKey={trigger} />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  over: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
})
