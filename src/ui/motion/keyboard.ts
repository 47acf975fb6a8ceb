import { useEffect } from 'react'
import { Keyboard } from 'react-native'
import { type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated'
import { DUR, EASE, timing } from './tokens'

/** How far the on-screen keyboard reaches above the bottom safe area, in points. */
export function useKeyboardHeight(): SharedValue<number> {
  const height = useSharedValue(Keyboard.metrics()?.height ?? 0)
  useEffect(() => {
    const move = (to: number) => height.set(withTiming(to, timing(DUR.quick, EASE.move)))
    const shown = Keyboard.addListener('keyboardDidShow', (event) => move(event.endCoordinates.height))
    const hidden = Keyboard.addListener('keyboardDidHide', () => move(0))
    return () => {
      shown.remove()
      hidden.remove()
    }
  }, [height])
  return height
}
