/**
 * What a long press opens lies under the finger. A browser takes the finger's leaving for a press there: it would close the menu
 * at once, or send the emoji that stands there. So the touch ends without one.
 */
export function endOfHold() {
  const over = new AbortController()
  const { signal } = over
  const end = (event: TouchEvent) => {
    if (event.cancelable) event.preventDefault()
    over.abort()
  }
  addEventListener('touchend', end, { signal, capture: true, passive: false })
  addEventListener('touchcancel', () => over.abort(), { signal, capture: true })
  addEventListener('mouseup', () => over.abort(), { signal, capture: true })
}
