import { type ComponentRef, type ReactNode, useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { followFor } from './glides'
import { useOutOfReach } from './out-of-reach'
import { DUR, EASE, timing } from './tokens'

/**
 * Folds its content away and back, so that what stands below glides instead of jumping. From the first moment nothing of it
 * can be pressed any more.
 */
export function Folding({ folded, children }: { folded: boolean; children: ReactNode }) {
  const height = useSharedValue(0)
  const open = useSharedValue(folded ? 0 : 1)
  const seen = useRef(folded)
  const view = useRef<ComponentRef<typeof View>>(null)
  useOutOfReach(view, folded)
  useEffect(() => {
    if (seen.current === folded) return
    seen.current = folded
    followFor(DUR.calm + 100)
    open.set(withTiming(folded ? 0 : 1, timing(DUR.calm, EASE.out)))
  }, [folded, open])
  const style = useAnimatedStyle(() => {
    const part = open.get()
    return { opacity: part, height: part === 1 ? 'auto' : height.get() * part }
  })
  return (
    <Animated.View ref={view} aria-hidden={folded} style={[styles.folding, folded && styles.folded, style]}>
      <View onLayout={({ nativeEvent }) => height.set(nativeEvent.layout.height)}>{children}</View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ folding: { overflow: 'hidden' }, folded: { pointerEvents: 'none' } })
