import { setBackgroundColorAsync } from 'expo-system-ui'
import { Appearance } from 'react-native'

/**
 * Tells the phone the chosen look, which its own dialogs and bars then have too, and the colour behind the app's drawing,
 * seen while screens turn and keyboards open.
 */
export function showLook(mode: 'light' | 'dark' | 'system', _isDark: boolean, background: string) {
  Appearance.setColorScheme(mode === 'system' ? 'auto' : mode)
  void setBackgroundColorAsync(background).catch(() => {})
}
