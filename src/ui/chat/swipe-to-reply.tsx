import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  GestureDetector,
  useExclusiveGestures,
  useLongPressGesture,
  usePanGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler'
import Animated, { interpolate, useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useNotebook } from '@/core/look/notebook'
import { bump } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { SPRING } from '@/ui/motion/tokens'
import { pulled, REPLIES_AT } from './pulled'

type Props = {
  /** Without it nothing can be answered here. */
  onReply?: () => void
  onLongPress: () => void
  onTap?: () => void
  onDoubleTap?: () => void
  /** For a message that others don't have yet: it can only be tapped. */
  disabled?: boolean
  /** One's own messages stand at the right. */
  own: boolean
  children: ReactNode
}

/** Round a message: a swipe to the right answers it, a long press opens what can be done with it. */
export function SwipeToReply({ onReply, onLongPress, onTap, onDoubleTap, disabled = false, own, children }: Props) {
  const look = useNotebook()
  const shift = useSharedValue(0)
  const felt = useSharedValue(false)

  const swipe = usePanGesture({
    enabled: !disabled && !!onReply,
    activeOffsetX: 16,
    failOffsetY: [-12, 12],
    onUpdate: ({ translationX }) => {
      shift.set(pulled(translationX))
      if (felt.get() || shift.get() < REPLIES_AT) return
      felt.set(true)
      scheduleOnRN(bump)
    },
    onDeactivate: ({ canceled }) => {
      if (!canceled && onReply && shift.get() >= REPLIES_AT) scheduleOnRN(onReply)
    },
    onFinalize: () => {
      felt.set(false)
      shift.set(withSpring(0, SPRING.press))
    },
  })
  const press = useLongPressGesture({
    enabled: !disabled,
    minDuration: 300,
    maxDistance: 14,
    onActivate: () => {
      scheduleOnRN(onLongPress)
    },
  })
  const twice = useTapGesture({
    enabled: !disabled && !!onDoubleTap,
    numberOfTaps: 2,
    maxDelay: 250,
    maxDistance: 12,
    onActivate: () => {
      if (onDoubleTap) scheduleOnRN(onDoubleTap)
    },
  })
  const once = useTapGesture({
    // In a browser the last gesture says for all of them what a finger may do besides: scroll the list. The types keep it
    // to themselves. So it's never turned off.
    // @ts-expect-error
    touchAction: 'pan-y',
    maxDuration: 280,
    maxDistance: 12,
    onActivate: () => {
      if (onTap) scheduleOnRN(onTap)
    },
  })
  const gesture = useSimultaneousGestures(swipe, useExclusiveGestures(press, twice, once))

  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: shift.get() }] }))
  const mark = useAnimatedStyle(() => ({
    opacity: interpolate(shift.get(), [0, REPLIES_AT / 2, REPLIES_AT], [0, 0.45, 1], 'clamp'),
    transform: [{ scale: interpolate(shift.get(), [0, REPLIES_AT], [0.65, 1], 'clamp') }],
  }))
  return (
    <View style={[styles.row, own && styles.own]}>
      <Animated.View aria-hidden style={[styles.mark, { backgroundColor: look.raised }, mark]}>
        <Icon name="arrow-undo" size={16} color={look.inkSoft} />
      </Animated.View>
      <GestureDetector gesture={gesture}>
        <Animated.View
          style={[styles.message, moved]}
          accessibilityActions={disabled ? [] : onReply ? ACTIONS : ACTIONS.slice(1)}
          onAccessibilityAction={({ nativeEvent }) =>
            nativeEvent.actionName === 'reply' ? onReply?.() : onLongPress()
          }
        >
          {children}
        </Animated.View>
      </GestureDetector>
    </View>
  )
}

const ACTIONS = [
  { name: 'reply', label: 'Reply' },
  { name: 'longpress', label: 'What can be done with it' },
]

const styles = StyleSheet.create({
  row: { width: '100%', flexDirection: 'row', alignItems: 'center' },
  own: { justifyContent: 'flex-end' },
  mark: {
    position: 'absolute',
    left: 0,
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 15,
    pointerEvents: 'none',
  },
  message: { maxWidth: '82%' },
})
