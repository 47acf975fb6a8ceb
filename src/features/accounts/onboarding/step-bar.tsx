import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { DUR, EASE, timing } from '@/ui/motion/tokens'

/** One step's part of the bar above a flow. */
export function StepBar({ on }: { on: boolean }) {
  const look = useNotebook()
  const full = useSharedValue(on ? 1 : 0)
  const filled = useAnimatedStyle(() => ({ width: `${100 * full.get()}%` }))

  useEffect(() => {
    full.set(withTiming(on ? 1 : 0, timing(DUR.calm, EASE.move)))
  }, [on, full])

  return (
    <View style={[styles.track, { backgroundColor: look.line }]}>
      <Animated.View style={[styles.fill, { backgroundColor: look.isNight ? look.ink : look.amber }, filled]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flex: 1, height: 4, borderRadius: 2, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 2 },
})
