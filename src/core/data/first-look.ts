import { useEffect, useLayoutEffect, useState } from 'react'
import { allLoad, countBlank, makePlace, onBlank, someAboutToLoad, someBlank } from './loads'

/** A card may begin to load only once another has its answer. */
const PAUSE_MS = 60
const LONGEST_MS = 2500

/**
 * Whether a page whose cards load by themselves still waits for the first of their answers. They come all at once, or
 * each would push the others away from under the finger. Nothing waits that the phone can show already, nor for what an
 * earlier page has asked. `longest` counts anew when it changes.
 */
export function useFirstLook(longest = LONGEST_MS): boolean {
  const [before] = useState(countBlank)
  const [waits, setWaits] = useState(someAboutToLoad)
  // Known before the first frame is seen: only now all cards have been drawn.
  useLayoutEffect(() => setWaits(someAboutToLoad()), [])

  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined
    const end = () => {
      stop()
      clearTimeout(pause)
      setWaits(false)
    }
    const look = () => {
      clearTimeout(pause)
      if (!someBlank(before)) pause = setTimeout(end, PAUSE_MS)
    }
    const stop = onBlank(look)
    // The page's own loads begin after those of its cards, in the same moment.
    queueMicrotask(() => {
      allLoad()
      if (!someBlank(before)) end()
    })
    return end
  }, [before])

  useEffect(() => {
    const timer = setTimeout(() => setWaits(false), longest)
    return () => clearTimeout(timer)
  }, [longest])
  return waits
}

/** Lets the page wait for something that `useLoad` doesn't load, as long as it has nothing to show. */
export function useBlank(isBlank: boolean): void {
  const [place] = useState(() => makePlace(isBlank))
  useEffect(() => {
    place.tell(isBlank)
    return () => place.tell(false)
  }, [place, isBlank])
}
