import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { EASE, timing } from '@/ui/motion-kit'
import type { BreathPhase } from '../breathing-rules'

const SIZE = 220
const EMPTY = 0.5
const REST_MS = 600
/** So much is free under the small circle. */
const ROOM_BELOW = 55

/** `step` counts the phases: the circle begins to move with each, and then runs by itself. */
type Props = {
  breath: { step: number; to: BreathPhase['to']; left: number } | null
  children?: ReactNode
  /** Words that find no room in the small circle. */
  below?: ReactNode
}

/** Grows with the breath in and shrinks with the breath out. */
export function BreathCircle({ breath, children, below }: Props) {
  const look = useNotebook()
  const scale = useSharedValue(EMPTY)
  const sized = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
  const step = breath?.step ?? -1

  const move = useEffectEvent(() => {
    if (!breath) scale.set(withTiming(EMPTY, timing(REST_MS, EASE.move)))
    else if (breath.to !== 'stay') {
      const ease = timing(breath.left * 1000, Easing.inOut(Easing.sin) as never)
      scale.set(withTiming(breath.to === 'full' ? 1 : EMPTY, ease))
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each phase moves it once
  useEffect(() => move(), [step])

  return (
    <View style={styles.column}>
      <View style={styles.band}>
        <Animated.View style={[styles.circle, styles.disc, { backgroundColor: look.ink }, sized]} />
        <Animated.View style={[styles.circle, { borderColor: look.inkSoft, borderWidth: 1.5 }, sized]} />
        <View style={styles.words}>{children}</View>
      </View>
      <View style={styles.below}>{below}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', marginVertical: 10 },
  band: { height: 240, alignItems: 'center', justifyContent: 'center' },
  circle: { position: 'absolute', width: SIZE, height: SIZE, borderRadius: SIZE / 2 },
  disc: { opacity: 0.08 },
  words: { alignItems: 'center' },
  // Beside the small circle there is room for them; large letters need more.
  below: { minHeight: ROOM_BELOW, marginTop: -ROOM_BELOW, width: '100%', maxWidth: 300, alignItems: 'center' },
})
