import { useEffect, useState } from 'react'
import type { FoodHit } from '../food-hit'
import { searchFoodOrNull } from './food-search'

/** So long after the last letter the catalogue is asked. */
const PAUSE_MS = 350
/** It may have to wait its turn. Whoever has waited so long is told, and what is found later still shows. */
const LATE_MS = 8000
const NOTHING = { words: '', hits: [] as FoodHit[], failed: false }

/** Looks for packaged foods while somebody types. What was found last stays until there is something newer. */
export function useFoodSearch(text: string) {
  const words = text.trim().length < 2 ? '' : text.trim()
  const [found, setFound] = useState(NOTHING)
  if (!words && found !== NOTHING) setFound(NOTHING)

  useEffect(() => {
    if (!words) return
    const stop = new AbortController()
    const late = setTimeout(() => setFound({ words, hits: [], failed: true }), LATE_MS)
    const timer = setTimeout(async () => {
      const hits = await searchFoodOrNull(words, stop.signal)
      clearTimeout(late)
      if (!stop.signal.aborted) setFound({ words, hits: hits ?? [], failed: hits === null })
    }, PAUSE_MS)
    return () => {
      clearTimeout(timer)
      clearTimeout(late)
      stop.abort()
    }
  }, [words])

  return { hits: found.hits, searching: found.words !== words, failed: found.failed }
}
