import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useTheme, useThemeMode } from '@/core/look/theme'
import { DUR, EASE, timing } from '@/ui/motion/tokens'

/** One step's part of the bar above a flow. */
export function StepBar({ on }: { on: boolean }) {
  const palette = useTheme()
  const { isDark } = useThemeMode()
  const full = useSharedValue(on ? 1 : 0)
  const filled = useAnimatedStyle(() => ({ width: `${100 * full.get()}%` }))

  useEffect(() => {
    full.set(withTiming(on ? 1 : 0, timing(DUR.calm, EASE.move)))
  }, [on, full])

  return (
    <View style={[styles.track, { backgroundColor: palette.border }]}>
      <Animated.View style={[styles.fill, { backgroundColor: isDark ? palette.ink : palette.action }, filled]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flex: 1, height: 4, borderRadius: 2, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 2 },
})
