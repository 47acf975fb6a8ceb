import { type ComponentProps, useEffect, useRef } from 'react'
import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { OnGround, useGround } from '@/ui/ground'
import { Pressable } from '@/ui/pressable'
import { DUR, EASE, SPRING, timing } from './tokens'

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

type PressableScaleProps = Omit<ComponentProps<typeof Pressable>, 'style'> & {
  scaleTo?: number
  style?: StyleProp<ViewStyle>
}

/**
 * The app's tappable surface: it gives a little under the finger. It is a button to a screen reader unless it is given
 * another role; a card that holds buttons of its own takes the role "link", as buttons can't stand inside each other.
 */
export function PressableScale({
  scaleTo = 0.965,
  style,
  onPressIn,
  onPressOut,
  accessibilityRole,
  role,
  ...rest
}: PressableScaleProps) {
  const scale = useSharedValue(1)
  const pressed = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
  return (
    <AnimatedPressable
      {...rest}
      role={role}
      accessibilityRole={accessibilityRole ?? (role ? undefined : 'button')}
      style={[style, pressed]}
      onPressIn={(event) => {
        scale.set(withTiming(scaleTo, timing(DUR.press, EASE.in)))
        onPressIn?.(event)
      }}
      onPressOut={(event) => {
        scale.set(withSpring(1, SPRING.press))
        onPressOut?.(event)
      }}
    />
  )
}

type SkeletonProps = { width?: DimensionValue; height: number; radius?: number; style?: StyleProp<ViewStyle> }

/** A breathing block in place of what is still loading. */
export function Skeleton({ width = '100%', height, radius = 12, style }: SkeletonProps) {
  const { cardSunken, border } = useTheme()
  const ground = useGround()
  const still = useReducedMotion()
  return (
    <Animated.View
      aria-hidden
      style={[
        { width, height, borderRadius: radius, backgroundColor: ground === 'card' ? cardSunken : border },
        still ? styles.still : breathing,
        style,
      ]}
    />
  )
}

export function SkeletonFeed({ count = 3 }: { count?: number }) {
  const { card, shadow } = useTheme()
  return (
    <OnGround.Provider value="card">
      <View style={styles.feed}>
        {Array.from({ length: count }, (_, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the cards are all alike and never move
          <View key={place} style={[styles.card, shadow, { backgroundColor: card }]}>
            <View style={styles.head}>
              <Skeleton width={44} height={44} radius={22} />
              <View style={styles.bars}>
                <Skeleton width="55%" height={13} radius={7} />
                <Skeleton width="35%" height={11} radius={6} />
              </View>
            </View>
            <View style={styles.lines}>
              <Skeleton height={12} radius={6} />
              <Skeleton width="92%" height={12} radius={6} />
              <Skeleton width="64%" height={12} radius={6} />
            </View>
            <View style={styles.pills}>
              <Skeleton width={78} height={30} radius={999} />
              <Skeleton width={78} height={30} radius={999} />
            </View>
          </View>
        ))}
      </View>
    </OnGround.Provider>
  )
}

/** Pops over its parent each time `trigger` changes to a number other than 0. */
export function HeartBurst({ trigger }: { trigger: number }) {
  const scale = useSharedValue(0)
  const opacity = useSharedValue(0)
  /** A list that has rested begins its effects anew: nothing pops twice. */
  const last = useRef(0)

  useEffect(() => {
    if (!trigger || trigger === last.current) return
    last.current = trigger
    scale.set(0)
    opacity.set(0)
    scale.set(
      withSequence(
        withSpring(1.15, { mass: 0.5, damping: 9, stiffness: 200 }),
        withDelay(280, withTiming(1.35, { duration: 240 })),
      ),
    )
    opacity.set(withSequence(withTiming(1, { duration: 120 }), withDelay(260, withTiming(0, { duration: 260 }))))
  }, [trigger, scale, opacity])

  const popping = useAnimatedStyle(() => ({ opacity: opacity.get(), transform: [{ scale: scale.get() }] }))
  return (
    <View style={styles.over} aria-hidden>
      <Animated.View style={popping}>
        <Text style={styles.heart}>🫶</Text>
      </Animated.View>
    </View>
  )
}

// Described once and left to the platform: a screen full of blocks costs no work of ours on each frame. It stands apart
// because the browser's style sheet complains of names that only the animation library knows.
const breathing = {
  opacity: 0.45,
  animationName: { from: { opacity: 0.45 }, to: { opacity: 0.9 } },
  animationDuration: 850,
  animationTimingFunction: 'ease-in-out',
  animationIterationCount: 'infinite',
  animationDirection: 'alternate',
} as ViewStyle

const styles = StyleSheet.create({
  still: { opacity: 0.65 },
  feed: { gap: 14 },
  card: { borderRadius: 20, padding: 16 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  bars: { flex: 1, gap: 7 },
  lines: { gap: 8, marginTop: 14 },
  pills: { flexDirection: 'row', gap: 8, marginTop: 16 },
  over: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  heart: {
    fontSize: 96,
    textShadowColor: 'rgba(0,0,0,0.25)',
    textShadowRadius: 12,
    textShadowOffset: { width: 0, height: 2 },
  },
})
