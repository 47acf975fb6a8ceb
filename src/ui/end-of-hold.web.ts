/**
 * What a long press or a double tap brings lies under the finger. When that leaves, a browser makes up a click for whatever is there
 * by then: it would answer the question that has just been asked, or take back the ❤️. Its own long press, which comes a moment
 * later than the app's, would select a word there or open a menu. So this touch ends without any of it.
 */
export function endOfHold() {
  const over = new AbortController()
  const options = { signal: over.signal, capture: true, passive: false }
  const keepOut = (event: Event) => {
    // A click without a finger or mouse: a screen reader's, or the app's own.
    if (event.type === 'click' && (event as MouseEvent).detail === 0) return
    if (event.cancelable) event.preventDefault()
    // What was held hears of its end. If it has left the page nobody does, and the click comes all the same.
    if (event.type !== 'touchend') event.stopPropagation()
  }
  for (const type of ['touchend', 'click', 'contextmenu', 'selectstart']) addEventListener(type, keepOut, options)
  // However late a busy phone makes up its click, it comes before the next press. A second finger begins none.
  const next = (event: Event) => {
    if (!(event instanceof PointerEvent) || event.isPrimary) over.abort()
  }
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, next, options)
}
