import { Fragment, useEffect } from 'react'
import { type DerivedValue, Easing, ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated'

/** A browser tells of its keyboard to whoever asks. */
export const KeyboardWatch = Fragment

/** What is missing at the window's bottom by less than this is the browser's own bar, not a keyboard. */
const LEAST = 80
const A_LINE = 40
/** What belongs to a field often stands below it, with the key that sends it: that comes into view too. */
const BELOW = 100
const MOVES = { duration: 160, easing: Easing.bezier(0.2, 0, 0, 1), reduceMotion: ReduceMotion.System }
/** Until the page has made room. */
const STANDS_AFTER_MS = 240

/** What scrolls around a field, and where it ends: a page with buttons at its foot shows less than the keyboard leaves. */
function around(field: HTMLElement, visibleHeight: number) {
  let scroller = field.parentElement
  while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement
  return { scroller, end: Math.min(visibleHeight, scroller?.getBoundingClientRect().bottom ?? visibleHeight) }
}

/** Whoever writes on at the end of a growing field keeps the key below it in view. */
function followGrowth(visibleHeight: number) {
  const field = document.activeElement
  if (!(field instanceof HTMLTextAreaElement) || field.selectionEnd < field.value.length) return
  const { scroller, end } = around(field, visibleHeight)
  const { top, bottom } = field.getBoundingClientRect()
  const hidden = bottom + BELOW - end
  // Of a page to write on, the line comes first.
  if (scroller && hidden > 0 && top - hidden > scroller.getBoundingClientRect().top) scroller.scrollBy({ top: hidden })
}

/** The phone itself scrolls the field being written in out from under the keyboard; a browser doesn't. */
function showField(visibleHeight: number) {
  const field = document.activeElement
  if (!(field instanceof HTMLElement)) return
  const { end } = around(field, visibleHeight)
  if (field.getBoundingClientRect().top < end - A_LINE) return
  field.style.scrollMarginBottom = `${BELOW}px`
  field.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}

// An iPhone draws the page larger around a field with small letters, and leaves it so. Told this, it doesn't, and people still
// zoom by hand there. Other phones would take that from them.
if (globalThis.CSS?.supports('-webkit-touch-callout', 'none')) {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport) viewport.content += ', maximum-scale=1'
}

/** How far the on-screen keyboard reaches above the window's bottom: a browser lays it over the page. */
export function useKeyboardHeight(): DerivedValue<number> {
  const height = useSharedValue(0)
  useEffect(() => {
    const view = window.visualViewport
    if (!view) return
    let last = 0
    let timer: ReturnType<typeof setTimeout> | undefined
    const follow = () => last > 0 && followGrowth(view.height)
    const measure = () => {
      const covered = view.scale === 1 ? window.innerHeight - view.height - view.offsetTop : 0
      const next = covered < LEAST ? 0 : covered
      if (next === last) return
      last = next
      height.set(withTiming(next, MOVES))
      clearTimeout(timer)
      if (next > 0) timer = setTimeout(showField, STANDS_AFTER_MS, view.height)
    }
    measure()
    view.addEventListener('resize', measure)
    view.addEventListener('scroll', measure)
    document.addEventListener('input', follow)
    return () => {
      clearTimeout(timer)
      view.removeEventListener('resize', measure)
      view.removeEventListener('scroll', measure)
      document.removeEventListener('input', follow)
    }
  }, [height])
  return height
}

/** The field that somebody writes in now. */
export function fieldInUse(): unknown {
  const field = document.activeElement
  return field?.matches('input, textarea') ? field : null
}
