import { glidesHeld } from './held-glides'
import { DUR } from './tokens'

/** As `EASE.move`. */
const MOVE = 'cubic-bezier(0.2, 0, 0, 1)'

/** How far from the page's top each element stands, without what moves it for the moment. Null while it is hidden. */
const places = new Map<HTMLElement, number | null>()
/** How far each scroll view was scrolled when it was last painted. */
const scrolls = new WeakMap<Element, number>()
let followUntil = 0

function look(element: HTMLElement): { top: number; scrolled: number } | null {
  if (element.offsetParent === null) return null
  let top = 0
  let scrolled = 0
  for (let at: Element | null = element; at instanceof HTMLElement; at = at.offsetParent) {
    scrolled += at.scrollTop - (scrolls.get(at) ?? at.scrollTop)
    if ('moves' in at.dataset) break
    top += at.offsetTop
  }
  return { top, scrolled }
}

/** For a scroll view that moves by itself: what it holds keeps its place in it. */
export const ITS_OWN_PLACES = { dataSet: { moves: '' } }

/** Sees changes of size before they are painted, and lets whatever they moved start from where it was seen. */
function onSizes(): void {
  const moved = new Map<Element, number>()
  for (const [element, before] of places) {
    if (!element.isConnected) {
      places.delete(element)
      sizes?.unobserve(element)
      continue
    }
    const now = look(element)
    places.set(element, now?.top ?? null)
    // The browser scrolls by itself when a page gets shorter, or when something above what is in view changes.
    if (now && before !== null) moved.set(element, before - now.top + now.scrolled)
  }
  if (glidesHeld.get() || performance.now() < followUntil || [...moved.values()].every((distance) => distance === 0))
    return
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  for (const [element, distance] of moved) glide(element, distance - carried(element, moved))
}

const sizes = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(onSizes)
if (typeof document !== 'undefined') {
  // Only once the frame is painted: the browser may scroll for the very change that is looked at in it.
  const remember = ({ target }: Event) =>
    setTimeout(() => target instanceof Element && scrolls.set(target, target.scrollTop))
  document.addEventListener('scroll', remember, { capture: true, passive: true })
}

/** How far an element is moved by a gliding one round it. */
function carried(element: Element, moved: Map<Element, number>): number {
  for (let round = element.parentElement; round; round = round.parentElement) {
    if (round instanceof HTMLElement && places.has(round)) return moved.get(round) ?? 0
  }
  return 0
}

function glide(element: Element, distance: number): void {
  if (Math.abs(distance) < 1) return
  element.animate([{ transform: `translateY(${distance}px)` }, { transform: 'translateY(0)' }], {
    duration: DUR.base,
    easing: MOVE,
    // Another change may come while it still moves.
    composite: 'add',
  })
}

/** The `ref` of an element that glides. */
export function glides(element: unknown): void {
  if (!(element instanceof HTMLElement) || places.has(element)) return
  places.set(element, null)
  sizes?.observe(element)
  if (element.parentElement) sizes?.observe(element.parentElement)
}

/** For whatever changes its height little by little itself: the rest keeps close to it. */
export function followFor(milliseconds: number): void {
  followUntil = performance.now() + milliseconds
}
