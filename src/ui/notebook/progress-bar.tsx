import { useEffect } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { useWithinPress } from '@/ui/within-press'

export const clampPct = (pct: number) => (Number.isFinite(pct) ? Math.min(100, Math.max(0, pct)) : 0)

type Props = { pct: number; height?: number; color?: string; style?: StyleProp<ViewStyle> }

export function ProgressBar({ pct, height = 6, color, style }: Props) {
  const look = useNotebook()
  const shown = clampPct(pct)
  const p = useSharedValue(shown)
  // A card that is pressed says its figure in words.
  const isSaid = useWithinPress()
  const width = useAnimatedStyle(() => ({ width: `${p.get()}%` }))

  useEffect(() => {
    p.set(withTiming(shown, timing(DUR.count, EASE.out)))
  }, [shown, p])

  return (
    <View
      accessible={!isSaid}
      aria-hidden={isSaid}
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(shown)}
      style={[styles.track, { height, backgroundColor: look.line }, style]}
    >
      <Animated.View style={[styles.fill, { backgroundColor: color ?? look.amber }, width]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { borderRadius: 999, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 999 },
})
