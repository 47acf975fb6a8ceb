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
function scrollerOf(element: Element | null): Element | null {
  const scrolls = (one: Element) =>
    one.scrollHeight > one.clientHeight && /auto|scroll/.test(getComputedStyle(one).overflowY)
  let around = element
  while (around && !scrolls(around)) around = around.parentElement
  return around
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

let clicked: EventTarget | null = null
globalThis.document?.addEventListener('mousedown', ({ target }) => (clicked = target), true)

/** How far a key scrolls what is so high. */
function wayOf({ key, shiftKey }: KeyboardEvent, { clientHeight, scrollHeight }: Element): number {
  const page = clientHeight * 0.875
  const ways: Record<string, number> = {
    ' ': shiftKey ? -page : page,
    PageUp: -page,
    PageDown: page,
    Home: -scrollHeight,
    End: scrollHeight,
    ArrowUp: -LINE,
    ArrowDown: LINE,
  }
  return ways[key] ?? 0
}

// So are the keys that scroll, while nothing has the focus but the page, or the sheet or menu over it. The browser takes them only for
// what was clicked. The focus stays where it is, and Tab goes on from there.
globalThis.document?.addEventListener('keydown', (event) => {
  const focused = document.activeElement as HTMLElement | null
  if (event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey || focused?.tabIndex !== -1) return
  if (scrollerOf(focused === document.body ? (clicked as Element | null) : focused)) return
  const { x, y, width, height } = focused.getBoundingClientRect()
  const element = scrollerAt(x + width / 2, y + height / 2)
  const way = element ? wayOf(event, element) : 0
  if (!way) return
  event.preventDefault()
  element?.scrollBy({ top: way, behavior: event.repeat || Math.abs(way) === LINE ? 'instant' : 'smooth' })
})
