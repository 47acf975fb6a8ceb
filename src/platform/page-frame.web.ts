import { useWindowDimensions, type ViewStyle } from 'react-native'

/** In a wide window a page stands in its middle, as `public/index.html` says. */
const WIDEST = 680
/** Some browsers count a wheel's way in lines. */
const LINE = 40

export function usePageFrame() {
  const window = useWindowDimensions().width
  const width = Math.min(window, WIDEST)
  return { left: (window - width) / 2, width }
}

export const pageWidth: ViewStyle = { width: '100%', maxWidth: WIDEST, alignSelf: 'center' }

export const overWindow = { position: 'fixed', top: 0, right: 0, bottom: 0, left: 0 } as unknown as ViewStyle

/** What scrolls up and down and holds this. */
function scrollerOf(element: Element | null): HTMLElement | null {
  const scrolls = (one: Element) =>
    one.scrollHeight > one.clientHeight && /auto|scroll/.test(getComputedStyle(one).overflowY)
  let around = element
  while (around && !scrolls(around)) around = around.parentElement
  return around as HTMLElement | null
}

const scrollerAt = (x: number, y: number) => scrollerOf(document.elementFromPoint(x, y))

// The wheel beside the page is meant for it.
globalThis.document?.addEventListener(
  'wheel',
  ({ clientX, clientY, deltaY, deltaMode, ctrlKey }) => {
    const middle = innerWidth / 2
    if (ctrlKey || Math.abs(clientX - middle) <= WIDEST / 2 || scrollerAt(clientX, clientY)) return
    const element = scrollerAt(middle, innerHeight / 2)
    if (element) element.scrollTop += deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY * LINE : deltaY
  },
  { passive: true },
)

const KEYS = [' ', 'PageUp', 'PageDown', 'Home', 'End', 'ArrowUp', 'ArrowDown']

/**
 * So are these keys, whose browser scrolls only what holds the focus: the page has none until somebody clicks into it, nor after a press
 * in its header or on a tab. Once it has the focus, the browser does the rest.
 */
globalThis.document?.addEventListener('keydown', ({ key, ctrlKey, altKey, metaKey, defaultPrevented }) => {
  const focused = document.activeElement
  if (ctrlKey || altKey || metaKey || defaultPrevented || !KEYS.includes(key)) return
  if (scrollerOf(focused) || focused?.matches('input, textarea, select, [contenteditable]')) return
  // A sheet or the menu holds the focus, and what scrolls lies within.
  for (let around = focused; around; around = around.parentElement) {
    const { x, y, width, height } = around.getBoundingClientRect()
    const scroller = scrollerAt(x + width / 2, y + height / 2)
    if (!scroller) continue
    scroller.tabIndex = -1
    scroller.style.outline = 'none'
    return scroller.focus({ preventScroll: true })
  }
})
