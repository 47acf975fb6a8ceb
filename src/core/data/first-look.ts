import { useEffect, useState } from 'react'
import { onBlank, someBlank } from './loads'

/** A card may begin to load only once another has its answer. */
const PAUSE_MS = 60
const LONGEST_MS = 2500

/**
 * Whether a page whose cards load by themselves still waits for the first of their answers. They come all at once, or
 * each would push the others away from under the finger. Nothing waits that the phone can show already.
 */
export function useFirstLook(): boolean {
  const [waits, setWaits] = useState(false)
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined
    let longest: ReturnType<typeof setTimeout> | undefined
    let over = false
    const end = () => {
      over = true
      stop()
      clearTimeout(pause)
      clearTimeout(longest)
      setWaits(false)
    }
    const stop = onBlank(() => {
      clearTimeout(pause)
      if (!someBlank()) pause = setTimeout(end, PAUSE_MS)
    })
    // The page's own loads begin after those of its cards, in the same moment.
    queueMicrotask(() => {
      if (over) return
      if (!someBlank()) return end()
      longest = setTimeout(end, LONGEST_MS)
      setWaits(true)
    })
    return end
  }, [])
  return waits
}
