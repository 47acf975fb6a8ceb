/** Tells the page its look: the colour behind the app, the scroll bars, and the system dialogs. */
export function showLook(_mode: string, isDark: boolean, background: string) {
  if (typeof document === 'undefined') return
  document.documentElement.style.colorScheme = isDark ? 'dark' : 'light'
  document.body.style.backgroundColor = background
}
