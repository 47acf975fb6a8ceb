import { setBackgroundColorAsync } from 'expo-system-ui'
import { Appearance, type ColorSchemeName } from 'react-native'

/** The look that is drawn: the phone's own, where none was chosen. */
export const drawnLook = (chosen: 'light' | 'dark' | 'system', own: ColorSchemeName | null | undefined) =>
  chosen === 'system' ? own : chosen

/**
 * Tells the phone the chosen look, which its own dialogs and bars then have too, and the colour behind the app's drawing,
 * seen while screens turn and keyboards open.
 */
export function showLook(mode: 'light' | 'dark' | 'system', _isDark: boolean, background: string) {
  Appearance.setColorScheme(mode === 'system' ? 'auto' : mode)
  void setBackgroundColorAsync(background).catch(() => {})
}
