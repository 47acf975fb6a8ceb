import { DUR } from './tokens'

/** As `EASE.move`. */
const MOVE = 'cubic-bezier(0.2, 0, 0, 1)'

/** How far from the page's top each element stands, without what moves it for the moment. Null while it is hidden. */
const places = new Map<HTMLElement, number | null>()
let followUntil = 0

function placeOf(element: HTMLElement): number | null {
  if (element.offsetParent === null) return null
  let top = 0
  for (let at: Element | null = element; at instanceof HTMLElement; at = at.offsetParent) top += at.offsetTop
  return top
}

/** Sees changes of size before they are painted, and lets whatever they moved start from where it stood. */
const sizes =
  typeof ResizeObserver === 'undefined'
    ? null
    : new ResizeObserver(() => {
        const moved = new Map<Element, number>()
        for (const [element, before] of places) {
          if (!element.isConnected) {
            places.delete(element)
            sizes?.unobserve(element)
            continue
          }
          const now = placeOf(element)
          places.set(element, now)
          if (before !== null && now !== null && before !== now) moved.set(element, before - now)
        }
        if (moved.size === 0 || performance.now() < followUntil || isAboveView(moved)) return
        if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
        for (const [element, distance] of moved) glide(element, distance - carried(element, moved))
      })

/** The browser holds what is in view in its place when something above it changes. */
function isAboveView(moved: Map<Element, number>): boolean {
  const tops = [...moved].map(([element, distance]) => element.getBoundingClientRect().top + distance)
  return Math.min(...tops) < 0
}

/** How far an element is moved by a gliding one round it. */
function carried(element: Element, moved: Map<Element, number>): number {
  for (let round = element.parentElement; round; round = round.parentElement) {
    if (places.has(round)) return moved.get(round) ?? 0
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
