import { useContext } from 'react'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useKeyboardHeight } from '@/platform/keyboard'
import { BarBelow, useEndRoom } from './bar-below'

/**
 * Stands last on a page, which then ends above the keyboard: the field being written in can be seen. Below a foot, which
 * has room for the phone's own bar already, that room is not left a second time.
 */
export function KeyboardRoom({ belowFoot = false }: { belowFoot?: boolean }) {
  const keyboard = useKeyboardHeight()
  const bar = useContext(BarBelow)
  const end = useEndRoom()
  const style = useAnimatedStyle(() => {
    const height = Math.max(0, keyboard.get() - bar)
    return { height: belowFoot ? height : height + Math.min(height, end) }
  })
  return <Animated.View style={style} />
}
