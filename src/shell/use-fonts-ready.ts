import { early, useEarly } from '@/core/early'
import { loadFonts } from '@/platform/fonts'

const fonts = early(loadFonts(), 4000)

/** Whether the app's faces are there, or no longer worth waiting for. */
export const useFontsReady = (): boolean => useEarly(fonts)
