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

/** What scrolls up and down there. */
function scrollerAt(x: number, y: number): Element | null {
  let element = document.elementFromPoint(x, y)
  const scrolls = ({ scrollHeight, clientHeight }: Element) => scrollHeight > clientHeight
  while (element && !(scrolls(element) && /auto|scroll/.test(getComputedStyle(element).overflowY)))
    element = element.parentElement
  return element
}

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
