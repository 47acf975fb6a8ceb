import { useSafeAreaFrame } from 'react-native-safe-area-context'
import { useFontScale } from '@/platform/text-size'

const SHORT = 600
const NARROW = 340

/** Whether the screen is a short or a narrow one for letters as large as somebody has set them. */
export function useTight(): { isShort: boolean; isNarrow: boolean } {
  const { width, height } = useSafeAreaFrame()
  const fontScale = useFontScale()
  return { isShort: height / fontScale < SHORT, isNarrow: width / fontScale < NARROW }
}
