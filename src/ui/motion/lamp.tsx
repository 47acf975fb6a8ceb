import { useEffect, useId, useRef } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedProps,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Circle, Defs, G, Line, LinearGradient, Path, Stop } from 'react-native-svg'
import { DUR, EASE, timing } from './tokens'

const AnimatedG = Animated.createAnimatedComponent(G)
const AnimatedCircle = Animated.createAnimatedComponent(Circle)

/** Each leg of the swing: how far, as a part of the first, and its share of the whole time. */
const LEGS = [
  [1, 0.18],
  [-0.62, 0.24],
  [0.34, 0.22],
  [-0.14, 0.2],
  [0, 0.16],
] as const

/** Lets a rotation in degrees swing out like a pendulum. */
export function swing(rotation: SharedValue<number>, degrees = 6, delay = 0) {
  const legs = LEGS.map(([reach, share]) => withTiming(reach * degrees, timing(share * DUR.settle, EASE.sway)))
  rotation.set(withDelay(delay, withSequence(...legs)))
}

// The lamp keeps its own colours in both looks.
const brass = '#C98743'
const warm = '#E9A85B'
const dark = '#1A1718'
const bulb = { cx: 12, cy: 13.7, r: 2.15 }
const cone = 'M10.2 14.2 L7.4 22 H16.6 L13.8 14.2 Z'

/** Each lamp's gradients have names of their own: a browser finds none in a screen that is hidden. */
const Gradients = ({ id }: { id: string }) => (
  <Defs>
    <LinearGradient id={`lightFalloff${id}`} x1="12" y1="14.4" x2="12" y2="22" gradientUnits="userSpaceOnUse">
      <Stop offset="0" stopColor={warm} stopOpacity={0.22} />
      <Stop offset="1" stopColor={warm} stopOpacity={0} />
    </LinearGradient>
    <LinearGradient id={`bulbWarmth${id}`} x1="12" y1="11.6" x2="12" y2="15.8" gradientUnits="userSpaceOnUse">
      <Stop offset="0" stopColor="#F8E6C1" />
      <Stop offset="1" stopColor={warm} />
    </LinearGradient>
  </Defs>
)

const Cord = () => <Line x1="12" y1="1.6" x2="12" y2="7.7" stroke="#A66B35" strokeWidth={0.85} strokeLinecap="round" />

const Shade = () => (
  <>
    <Path
      d="M10.5 8.2 H13.5 V6.8 C13.5 6.2 13 5.7 12.4 5.7 H11.6 C11 5.7 10.5 6.2 10.5 6.8 Z"
      fill={dark}
      stroke={brass}
      strokeWidth={0.65}
    />
    <Path d="M7.2 13.4 H16.8 L14.6 8.1 H9.4 Z" fill={dark} stroke={brass} strokeWidth={0.7} strokeLinejoin="round" />
    <Line x1="7.35" y1="13.35" x2="16.65" y2="13.35" stroke={warm} strokeWidth={0.85} strokeLinecap="round" />
  </>
)

/** The still emblem. */
export function LampMark({ size = 22 }: { size?: number }) {
  const id = useId()
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
      <Gradients id={id} />
      <Path d={cone} fill={`url(#lightFalloff${id})`} />
      <Cord />
      <Circle {...bulb} fill={`url(#bulbWarmth${id})`} />
      <Shade />
    </Svg>
  )
}

type Props = {
  size?: number
  lit?: boolean
  /** Starts dark, then switches on with a swing. */
  switchOnMount?: boolean
  /** Each change lets the lamp swing once. */
  swingKey?: unknown
  swingDeg?: number
  style?: StyleProp<ViewStyle>
}

/** The living emblem: it switches on with a flicker, switches off, and swings on its cord. */
export function Lamp({ size = 22, lit = true, switchOnMount = false, swingKey, swingDeg = 6, style }: Props) {
  const id = useId()
  const startsLit = lit && !switchOnMount
  const glow = useSharedValue(startsLit ? 1 : 0)
  const light = useSharedValue(startsLit ? 1 : 0)
  const rotation = useSharedValue(0)
  const isOn = useRef(startsLit)
  const mounted = useRef(false)
  const lastKey = useRef(swingKey)

  useEffect(() => {
    const first = !mounted.current
    mounted.current = true
    if (lit === isOn.current) return
    isOn.current = lit
    if (!lit) {
      glow.set(withTiming(0, timing(DUR.quick, EASE.in)))
      light.set(withTiming(0, timing(DUR.quick, EASE.in)))
      return
    }
    const delay = first ? 260 : 0
    glow.set(
      withDelay(
        delay,
        withSequence(
          withTiming(0.75, timing(95, EASE.move)),
          withTiming(0.35, timing(75, EASE.move)),
          withTiming(1, timing(210, EASE.out)),
        ),
      ),
    )
    light.set(withDelay(delay + 260, withTiming(1, timing(560, EASE.move))))
    if (first) swing(rotation, swingDeg, 300)
  }, [lit, swingDeg, glow, light, rotation])

  useEffect(() => {
    if (Object.is(swingKey, lastKey.current)) return
    lastKey.current = swingKey
    swing(rotation, swingDeg)
  }, [swingKey, swingDeg, rotation])

  const turning = useAnimatedStyle(() => ({ transform: [{ rotate: `${rotation.get()}deg` }] }))
  const lightProps = useAnimatedProps(() => ({ opacity: light.get() }))
  const glowProps = useAnimatedProps(() => ({ opacity: glow.get() }))
  return (
    <Animated.View aria-hidden style={[{ width: size, height: size, transformOrigin: '50% 6.7%' }, style, turning]}>
      <Svg width={size} height={size} viewBox="0 0 24 24">
        <Gradients id={id} />
        <AnimatedG animatedProps={lightProps}>
          <Path d={cone} fill={`url(#lightFalloff${id})`} />
        </AnimatedG>
        <Cord />
        <Circle {...bulb} fill="#A39C92" />
        <AnimatedCircle {...bulb} fill={`url(#bulbWarmth${id})`} animatedProps={glowProps} />
        <Shade />
      </Svg>
    </Animated.View>
  )
}
