type Place = { top: number; left: number; lost: boolean }

/** A recycling list that is shown again takes some frames to be as long as it was. */
const MOST_FRAMES = 30

/**
 * For the browser, which forgets how far something was scrolled while it is hidden; and the router hides each screen
 * that lies under another. With this, every scroll view finds its place again.
 */
export function keepScrollPlaces(): void {
  if (typeof document === 'undefined') return
  const places = new WeakMap<Element, Place>()
  const isHidden = (element: Element) => element.clientHeight === 0

  const bringBack = (element: Element, place: Place, frames = MOST_FRAMES) => {
    if (isHidden(element)) return
    if (frames > 0 && element.scrollHeight < place.top + element.clientHeight) {
      requestAnimationFrame(() => bringBack(element, place, frames - 1))
      return
    }
    place.lost = false
    // Not `scrollTo`, which scroll views replace by their own.
    element.scrollTop = place.top
    element.scrollLeft = place.left
  }

  const sizes = new ResizeObserver((changes) => {
    for (const { target } of changes) {
      const place = places.get(target)
      if (place && isHidden(target)) place.lost = true
      else if (place?.lost) bringBack(target, place)
    }
  })

  const remember = ({ target }: Event) => {
    if (!(target instanceof Element) || isHidden(target)) return
    const place = places.get(target)
    if (!place) sizes.observe(target)
    if (!place?.lost) places.set(target, { top: target.scrollTop, left: target.scrollLeft, lost: false })
  }
  document.addEventListener('scroll', remember, { capture: true, passive: true })
}
