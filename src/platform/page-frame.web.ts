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

export const overWindow = { position: 'fixed', top: 0, right: 0, bottom: 0, left: 0 } as unknown as ViewStyle

/** What scrolls up and down in the middle of the window. */
function scroller(): Element | null {
  let element = document.elementFromPoint(innerWidth / 2, innerHeight / 2)
  const scrolls = ({ scrollHeight, clientHeight }: Element) => scrollHeight > clientHeight
  while (element && !(scrolls(element) && /auto|scroll/.test(getComputedStyle(element).overflowY)))
    element = element.parentElement
  return element
}

// The wheel beside the page is meant for it.
globalThis.document?.addEventListener(
  'wheel',
  ({ target, deltaY, deltaMode, ctrlKey }) => {
    if (ctrlKey || (target !== document.body && target !== document.documentElement)) return
    const element = scroller()
    if (element) element.scrollTop += deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY * LINE : deltaY
  },
  { passive: true },
)
