import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedProps,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Circle } from 'react-native-svg'
import { capitals, face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp } from './count-up'
import { InkedMark, type MARKS } from './ink'
import { DUR, EASE, SPRING, timing } from './tokens'

const AnimatedCircle = Animated.createAnimatedComponent(Circle)
const BOX = 66
const RING = 2 * Math.PI * 32.25

type Props = { value: number; label: string; size?: number; mark?: keyof typeof MARKS }

/** A round stamp that draws its ring, then its number or mark, over a small label. */
export function Seal({ value, label, size = BOX, mark }: Props) {
  const look = useNotebook()
  const k = size / BOX
  const scale = useSharedValue(1)
  const last = useRef(value)

  useEffect(() => {
    const grew = value > last.current
    last.current = value
    if (grew) scale.set(withSequence(withTiming(0.9, timing(110, EASE.in)), withSpring(1, SPRING.settle)))
  }, [value, scale])

  const bump = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
  // The stamp keeps its size, so its words do too: larger system text would run over the ring.
  return (
    <Animated.View
      role="img"
      accessible
      aria-label={mark ? label : `${value} ${label}`}
      style={[styles.stamp, { width: size, height: size }, bump]}
    >
      <Rings size={size} color={look.amber} />
      {mark ? (
        <Svg width={22 * k} height={22 * k} viewBox="0 0 24 24">
          <InkedMark mark={mark} color={look.amberText} width={2} delay={420} duration={320} />
        </Svg>
      ) : (
        <CountUp
          value={value}
          allowFontScaling={false}
          numberOfLines={1}
          style={face(look, 'bold', numberSize(value) * k, { lineHeight: 22 * k, color: look.amberText })}
        />
      )}
      <Text
        allowFontScaling={false}
        numberOfLines={1}
        style={face(look, 'semibold', 8 * k, {
          lineHeight: 11 * k,
          letterSpacing: 1,
          textTransform: capitals,
          color: look.amberText,
        })}
      >
        {label}
      </Text>
    </Animated.View>
  )
}

/** Long numbers (a weight of 102.5, a thousand days) are written smaller, to stay inside the ring. */
const numberSize = (value: number) => [20, 20, 20, 20, 17, 15][String(value).length] ?? 13

function Rings({ size, color }: { size: number; color: string }) {
  const hidden = useSharedValue(RING)
  const inner = useSharedValue(0)

  useEffect(() => {
    hidden.set(withTiming(0, timing(DUR.count + 70)))
    inner.set(withDelay(380, withTiming(0.45, timing(DUR.base, EASE.move))))
  }, [hidden, inner])

  const ring = useAnimatedProps(() => ({ strokeDashoffset: hidden.get() }))
  const fade = useAnimatedProps(() => ({ strokeOpacity: inner.get() }))
  return (
    <View style={[StyleSheet.absoluteFill, styles.rings]}>
      <Svg width={size} height={size} viewBox={`0 0 ${BOX} ${BOX}`}>
        <AnimatedCircle
          cx={33}
          cy={33}
          r={32.25}
          fill="none"
          stroke={color}
          strokeWidth={1.5}
          strokeDasharray={[RING, RING]}
          animatedProps={ring}
        />
        <AnimatedCircle cx={33} cy={33} r={28.5} fill="none" stroke={color} strokeWidth={1} animatedProps={fade} />
      </Svg>
    </View>
  )
}

const styles = StyleSheet.create({
  stamp: { alignItems: 'center', justifyContent: 'center' },
  // From the top, clockwise.
  rings: { transform: [{ rotate: '-90deg' }] },
})
