import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { EASE, timing } from '@/ui/motion-kit'

const HEIGHT = 132
const LINE = 3
const FILL_MS = 520

/** A drawn glass, filled so far from 0 to 1. */
export function WaterGlass({ fill, label }: { fill: number; label: string }) {
  const look = useNotebook()
  const level = useSharedValue(fill)
  const water = useAnimatedStyle(() => ({ height: level.get() * (HEIGHT - 2 * LINE) }))
  useEffect(() => {
    level.set(withTiming(fill, timing(FILL_MS, EASE.move)))
  }, [fill, level])
  return (
    <View accessible role="img" aria-label={label} style={[styles.glass, { borderColor: look.inkSoft }]}>
      <Animated.View style={[styles.water, { backgroundColor: look.ink }, water]} />
    </View>
  )
}

const styles = StyleSheet.create({
  glass: {
    width: 96,
    height: HEIGHT,
    justifyContent: 'flex-end',
    overflow: 'hidden',
    borderWidth: LINE,
    borderTopWidth: 0,
    borderBottomLeftRadius: 20,
    borderBottomRightRadius: 20,
  },
  water: { opacity: 0.22 },
})
