import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  FadeIn,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Bubble } from './bubble'

/** Somebody else is writing. */
export function TypingBubble({ label }: { label?: string }) {
  const look = useNotebook()
  return (
    <Animated.View entering={FadeIn.duration(DUR.quick).reduceMotion(ReduceMotion.System)} style={styles.row}>
      <Bubble own={false} style={styles.bubble}>
        {label && (
          <Text numberOfLines={1} style={[face(look, 'regular', 13), styles.label, { color: look.inkSoft }]}>
            {label}
          </Text>
        )}
        <View role="img" aria-label={label ?? 'typing…'} style={styles.dots}>
          {[0, 160, 320].map((delay) => (
            <TypingDot key={delay} delay={delay} />
          ))}
        </View>
      </Bubble>
    </Animated.View>
  )
}

export function TypingDot({ delay }: { delay: number }) {
  const look = useNotebook()
  const beat = useSharedValue(0)
  useEffect(() => {
    beat.set(
      withDelay(delay, withRepeat(withTiming(1, timing(550, EASE.sway)), -1, true, undefined, ReduceMotion.System)),
    )
  }, [beat, delay])
  const style = useAnimatedStyle(() => ({
    opacity: 0.35 + 0.65 * beat.get(),
    transform: [{ translateY: -3 * beat.get() }],
  }))
  return <Animated.View style={[styles.dot, { backgroundColor: look.inkSoft }, style]} />
}

const styles = StyleSheet.create({
  row: { maxWidth: '82%', marginBottom: 8 },
  bubble: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingBottom: 9 },
  label: { flexShrink: 1 },
  dots: { height: 18, flexDirection: 'row', alignItems: 'center', gap: 4 },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
