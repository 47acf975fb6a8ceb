import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useKeyboardHeight } from './motion/keyboard'

/** Stands below what scrolls, which then ends above the keyboard: the field being written in can be seen. */
export function KeyboardRoom() {
  const keyboard = useKeyboardHeight()
  return <Animated.View style={useAnimatedStyle(() => ({ height: keyboard.get() }))} />
}
