import { useState } from 'react'
import { useAnimatedReaction } from 'react-native-reanimated'
import { useSafeAreaFrame } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { useKeyboardHeight } from '@/platform/keyboard'
import { useFontScale } from '@/platform/text-size'

/** Whether an opened keyboard leaves room for so many points, at normal text size. While it is closed there is always. */
export function useRoomFor(points: number): boolean {
  // Not the window's own height, which a browser gives without the keyboard's part.
  const { height } = useSafeAreaFrame()
  const fontScale = useFontScale()
  const keyboard = useKeyboardHeight()
  const [room, setRoom] = useState(true)
  useAnimatedReaction(
    () => keyboard.get() === 0 || height - keyboard.get() >= points * fontScale,
    (now, before) => {
      if (now !== before) scheduleOnRN(setRoom, now)
    },
  )
  return room
}
