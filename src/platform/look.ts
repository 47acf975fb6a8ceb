import { setBackgroundColorAsync } from 'expo-system-ui'

/** Tells the phone the colour behind the app's own drawing, seen while screens turn and keyboards open. */
export const showLook = (_isDark: boolean, background: string) =>
  void setBackgroundColorAsync(background).catch(() => {})
