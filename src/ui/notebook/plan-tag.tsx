import { useEffect, useRef } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withSequence, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const NIGHT_EDGE = 'rgba(238,138,53,0.5)'

/** Names the plan that a habit belongs to, and gives a nudge when its words change. */
export function PlanTag({ text, onPress }: { text: string; onPress?: () => void }) {
  const look = useNotebook()
  const nudge = useSharedValue(1)
  const nudged = useAnimatedStyle(() => ({ transform: [{ scale: nudge.get() }] }))
  const seen = useRef(text)

  useEffect(() => {
    if (seen.current === text) return
    seen.current = text
    nudge.set(
      withSequence(withTiming(1.07, timing(DUR.press + 30, EASE.out)), withTiming(1, timing(DUR.base, EASE.move))),
    )
  }, [text, nudge])

  const pill = (
    <Animated.View
      style={[
        styles.pill,
        { backgroundColor: look.amberTint },
        look.isNight && { borderWidth: 1, borderColor: NIGHT_EDGE },
        nudged,
      ]}
    >
      <Text numberOfLines={2} style={face(look, 'semibold', 11.5, { color: look.amberText, lineHeight: 16 })}>
        {text}
      </Text>
    </Animated.View>
  )
  if (!onPress) return pill
  // A link rather than a button: it may stand inside a row that is a button itself.
  return (
    <Pressable role="link" hitSlop={6} onPress={onPress} style={styles.shrinks}>
      {pill}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: { flexShrink: 1, borderRadius: 12, paddingHorizontal: 8, paddingVertical: 1 },
  shrinks: { flexShrink: 1, borderRadius: 999 },
})
