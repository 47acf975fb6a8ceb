import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withDelay, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { DUR, EASE, timing } from '@/ui/motion/tokens'

/** A bold line with a highlighter's stroke drawn under it. */
export function Highlighted({ text, size }: { text: string; size: number }) {
  const look = useNotebook()
  const stroke = useSharedValue(0)
  const drawn = useAnimatedStyle(() => ({ transform: [{ scaleX: stroke.get() }] }))

  // biome-ignore lint/correctness/useExhaustiveDependencies: every new text is underlined anew
  useEffect(() => {
    stroke.set(0)
    stroke.set(withDelay(160, withTiming(1, timing(DUR.draw + 60, EASE.out))))
  }, [text, stroke])

  const band = look.isNight
    ? { height: 2.5, bottom: 0.08 * size, backgroundColor: look.amber }
    : { height: 0.36 * size, bottom: 0.06 * size, backgroundColor: look.amberTint }
  return (
    <View style={styles.line}>
      <Animated.View style={[styles.stroke, band, drawn]} />
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        style={face(look, 'bold', size, { lineHeight: Math.round(1.2 * size), letterSpacing: -0.6 })}
      >
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { alignSelf: 'flex-start', maxWidth: '100%' },
  stroke: { position: 'absolute', left: -2, right: -2, borderRadius: 3, transformOrigin: 'left' },
})
