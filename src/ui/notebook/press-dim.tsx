import type { ComponentProps } from 'react'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

type Props = Omit<ComponentProps<typeof AnimatedPressable>, 'onPressOut'> & {
  scaleTo: number
  /** The opacity at rest. */
  shown?: number
  onPressOut?: () => void
}

/** A control that dims and shrinks a little while it is held. */
export function PressDim({ scaleTo, shown = 1, style, onPressOut, ...rest }: Props) {
  const p = useSharedValue(0)
  const response = useAnimatedStyle(() => ({
    opacity: shown * (1 - 0.18 * p.get()),
    transform: [{ scale: 1 - (1 - scaleTo) * p.get() }],
  }))
  return (
    <AnimatedPressable
      {...rest}
      onPressIn={() => p.set(withTiming(1, timing(DUR.press, EASE.in)))}
      onPressOut={() => {
        p.set(withTiming(0, timing(DUR.quick, EASE.out)))
        onPressOut?.()
      }}
      style={[style, response]}
    />
  )
}
