import { TextInput } from 'react-native'
import { useKeyboardContext } from 'react-native-keyboard-controller'
import { type DerivedValue, useDerivedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

/** Stands around everything and follows the on-screen keyboard. */
export { KeyboardProvider as KeyboardWatch } from 'react-native-keyboard-controller'

/** How far the on-screen keyboard reaches above the bottom safe area, in points: it moves with the keyboard itself. */
export function useKeyboardHeight(): DerivedValue<number> {
  const { height } = useKeyboardContext().reanimated
  const { bottom } = useSafeAreaInsets()
  // The phone gives it from the window's end, and below zero.
  return useDerivedValue(() => Math.max(0, -height.get() - bottom))
}

/** The field that somebody writes in now. */
export const fieldInUse = (): unknown => TextInput.State.currentlyFocusedInput()
