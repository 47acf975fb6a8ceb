import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedProps,
  useReducedMotion,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Circle } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'

const AnimatedCircle = Animated.createAnimatedComponent(Circle)
const STROKE = 10

type Props = {
  /** The whole time, in seconds. */
  total: number
  /** What is left of it, in seconds. */
  left: number
  /** The instant at which it runs out, in milliseconds; null while it stands still. */
  endsAt: number | null
  /** "Rest, 1:20 left". */
  label: string
  size?: number
  /** What stands in the middle: the time in digits. */
  children?: ReactNode
}

/**
 * A ring that empties with the time: one movement from start to end, which asks nothing of the screen meanwhile. For
 * whoever wants nothing to move it takes a step with each second.
 */
export function CountdownRing({ total, left, endsAt, label, size = 196, children }: Props) {
  const look = useNotebook()
  const radius = size * 0.425
  const length = 2 * Math.PI * radius
  const part = useSharedValue(total > 0 ? left / total : 0)
  const arc = useAnimatedProps(() => ({ strokeDashoffset: length * (1 - part.get()) }))
  const steps = useReducedMotion() || endsAt === null
  // While it moves, the seconds that are counted outside don't start it anew.
  const still = steps ? left : null

  useEffect(() => {
    if (endsAt === null || still !== null || total <= 0) {
      part.set(total > 0 && still !== null ? Math.min(1, still / total) : 0)
      return
    }
    const ms = Math.max(0, endsAt - Date.now())
    part.set(Math.min(1, ms / (total * 1000)))
    part.set(withTiming(0, { duration: ms, easing: Easing.linear }))
  }, [endsAt, still, total, part])

  const circle = { cx: size / 2, cy: size / 2, r: radius, strokeWidth: STROKE }
  return (
    <View accessible role="timer" aria-label={label} style={[styles.ring, { width: size, height: size }]}>
      <Svg width={size} height={size} style={styles.drawing}>
        <Circle {...circle} fill={look.sheet} stroke={look.line} />
        <AnimatedCircle
          {...circle}
          fill="none"
          stroke={look.amber}
          strokeLinecap="round"
          strokeDasharray={[length, length]}
          animatedProps={arc}
        />
      </Svg>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  ring: { alignItems: 'center', justifyContent: 'center' },
  // It begins at the top.
  drawing: { position: 'absolute', transform: [{ rotate: '-90deg' }] },
})
