import { useEffect } from 'react'
import { type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated'
import { DUR, EASE, timing } from './tokens'

/** What is missing at the window's bottom by less than this is the browser's own bar, not a keyboard. */
const LEAST = 80

/** How far the on-screen keyboard reaches above the window's bottom: a browser lays it over the page. */
export function useKeyboardHeight(): SharedValue<number> {
  const height = useSharedValue(0)
  useEffect(() => {
    const view = window.visualViewport
    if (!view) return
    let last = 0
    const measure = () => {
      const covered = view.scale === 1 ? window.innerHeight - view.height - view.offsetTop : 0
      const next = covered < LEAST ? 0 : covered
      if (next === last) return
      last = next
      height.set(withTiming(next, timing(DUR.quick, EASE.move)))
    }
    measure()
    view.addEventListener('resize', measure)
    view.addEventListener('scroll', measure)
    return () => {
      view.removeEventListener('resize', measure)
      view.removeEventListener('scroll', measure)
    }
  }, [height])
  return height
}
