import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  GestureDetector,
  useExclusiveGestures,
  useLongPressGesture,
  usePanGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler'
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useNotebook } from '@/core/look/notebook'
import { endsPressOver } from '@/ui/double-taps'
import { endOfHold } from '@/ui/end-of-hold'
import { bump } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { SPRING } from '@/ui/motion/tokens'
import { RecycledRow } from '@/ui/recycled-row'
import { isMouse, isSelecting, rightClick, selectable } from './by-mouse'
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

type Presses = Pick<Props, 'onReply' | 'onLongPress' | 'onTap' | 'onDoubleTap'>

const TWICE_MS = 250

/**
 * What the gestures call: the same functions for as long as the row stands, whatever message it shows by then. New ones would
 * have each gesture set up anew, and that takes longer than to draw the message.
 */
function usePresses(presses: Presses) {
  const row = useContext(RecycledRow)
  const latest = useRef({ ...presses, row })
  useEffect(() => {
    latest.current = { ...presses, row }
  })
  const [own] = useState(() => {
    let waiting: ReturnType<typeof setTimeout> | undefined
    let tapped: string | null = null
    return {
      reply: () => latest.current.onReply?.(),
      menu: () => latest.current.onLongPress(),
      hold(byMouse = false) {
        if (byMouse && isSelecting()) return
        endOfHold()
        latest.current.onLongPress()
      },
      /** Where a double tap means something else, a tap waits for the second one. A mouse selects a word by it. */
      tap(byMouse: boolean, x: number, y: number) {
        const { onTap, onDoubleTap, row } = latest.current
        if (endsPressOver(row, x, y)) return
        const isSecond = waiting !== undefined && tapped === row
        clearTimeout(waiting)
        waiting = undefined
        tapped = row
        if (byMouse && isSecond) return
        if (onDoubleTap ? isSecond : onTap) endOfHold()
        if (!onDoubleTap) onTap?.()
        else if (isSecond) onDoubleTap()
        else
          waiting = setTimeout(() => {
            waiting = undefined
            if (!byMouse || !isSelecting()) onTap?.()
          }, TWICE_MS)
      },
    }
  })
  return own
}

/** The message itself. It comes to its place past the gestures, which so stay as they are when a list uses the row again. */
const Held = createContext<ReactNode>(null)
const Message = () => useContext(Held)

/** Round a message: a swipe to the right answers it, a long press opens what can be done with it. */
export function SwipeToReply({ onReply, onLongPress, onTap, onDoubleTap, disabled = false, own, children }: Props) {
  const presses = usePresses({ onReply, onLongPress, onTap, onDoubleTap: disabled ? undefined : onDoubleTap })
  return (
    <View style={[styles.row, own && styles.own]} {...(!disabled && rightClick(presses.menu))}>
      <Held value={children}>
        <Gestures presses={presses} isOpen={!disabled} canReply={!disabled && !!onReply} />
      </Held>
    </View>
  )
}

type GestureProps = { presses: ReturnType<typeof usePresses>; isOpen: boolean; canReply: boolean }

function Gestures({ presses: { reply, hold, tap }, isOpen, canReply }: GestureProps) {
  const shift = useSharedValue(0)
  const felt = useSharedValue(false)
  /** The mark beside the message is only drawn once somebody has pulled it. */
  const [isPulled, setPulled] = useState(false)

  const swipe = usePanGesture({
    enabled: canReply,
    activeOffsetX: 16,
    failOffsetY: [-12, 12],
    onActivate: ({ pointerType }) => {
      if (!isMouse(pointerType)) scheduleOnRN(setPulled, true)
    },
    onUpdate: ({ translationX, pointerType }) => {
      if (isMouse(pointerType)) return
      shift.set(pulled(translationX))
      if (felt.get() || shift.get() < REPLIES_AT) return
      felt.set(true)
      scheduleOnRN(bump)
    },
    onDeactivate: ({ canceled }) => {
      if (!canceled && shift.get() >= REPLIES_AT) scheduleOnRN(reply)
    },
    onFinalize: () => {
      felt.set(false)
      shift.set(withSpring(0, SPRING.press))
    },
  })
  const press = useLongPressGesture({
    enabled: isOpen,
    minDuration: 300,
    maxDistance: 14,
    onActivate: ({ pointerType }) => {
      scheduleOnRN(hold, isMouse(pointerType))
    },
  })
  const touch = useTapGesture({
    // In a browser the last gesture says for all of them what a finger may do besides: scroll the list. The types keep it
    // to themselves. So it's never turned off.
    // @ts-expect-error
    touchAction: 'pan-y',
    maxDuration: 280,
    maxDistance: 12,
    onActivate: ({ pointerType, absoluteX, absoluteY }) => {
      scheduleOnRN(tap, isMouse(pointerType), absoluteX, absoluteY)
    },
  })
  const gesture = useSimultaneousGestures(swipe, useExclusiveGestures(press, touch))

  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: shift.get() }] }))
  return (
    <>
      {isPulled && <Mark shift={shift} />}
      <GestureDetector gesture={gesture}>
        <Animated.View
          {...selectable}
          style={[styles.message, moved]}
          accessibilityActions={canReply ? ACTIONS : isOpen ? ACTIONS.slice(1) : []}
          onAccessibilityAction={({ nativeEvent }) => (nativeEvent.actionName === 'reply' ? reply() : hold())}
        >
          <Message />
        </Animated.View>
      </GestureDetector>
    </>
  )
}

/** Tells how far there is still to pull. */
function Mark({ shift }: { shift: SharedValue<number> }) {
  const look = useNotebook()
  const grown = useAnimatedStyle(() => ({
    opacity: interpolate(shift.get(), [0, REPLIES_AT / 2, REPLIES_AT], [0, 0.45, 1], 'clamp'),
    transform: [{ scale: interpolate(shift.get(), [0, REPLIES_AT], [0.65, 1], 'clamp') }],
  }))
  return (
    <Animated.View aria-hidden style={[styles.mark, { backgroundColor: look.raised }, grown]}>
      <Icon name="arrow-undo" size={16} color={look.inkSoft} />
    </Animated.View>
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
