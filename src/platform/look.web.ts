import type { ColorSchemeName } from 'react-native'

/** A contrast theme draws its own ground, whatever was chosen here: what lies on it in the app's colours must stand out from that. */
export const drawnLook = (chosen: 'light' | 'dark' | 'system', own: ColorSchemeName | null | undefined) =>
  chosen === 'system' || globalThis.matchMedia?.('(forced-colors: active)').matches ? own : chosen

/** Tells the page its look: the colour behind the app, the scroll bars, and the system dialogs. */
export function showLook(_mode: string, isDark: boolean, background: string) {
  if (typeof document === 'undefined') return
  document.documentElement.style.colorScheme = isDark ? 'dark' : 'light'
  document.body.style.backgroundColor = background
}
