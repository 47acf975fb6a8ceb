import { useEffect, useRef, useState } from 'react'
import { onLineBack } from '@/core/data/use-line'
import type { FoodHit } from '../food-hit'
import { searchFoodOrNull } from './food-search'

/** So long after the last letter the catalogue is asked. It answers few questions a minute: half a word is none. */
const PAUSE_MS = 1000
/** Whoever has waited so long is told, and what is found later still shows. */
const LATE_MS = 8000

type Found = { words: string; hits: FoodHit[]; problem: 'failed' | 'waits' | null }
const NOTHING: Found = { words: '', hits: [], problem: null }

/** Looks for packaged foods while somebody types. What was found last stays until there is something newer. */
export function useFoodSearch(text: string) {
  const words = text.trim().length < 2 ? '' : text.trim()
  const [found, setFound] = useState(NOTHING)
  if (!words && found !== NOTHING) setFound(NOTHING)
  const ask = useRef<(() => void) | null>(null)

  useEffect(() => {
    if (!words) return
    const stop = new AbortController()
    let late: ReturnType<typeof setTimeout> | undefined
    const search = async () => {
      clearTimeout(timer)
      ask.current = null
      late = setTimeout(() => setFound({ words, hits: [], problem: 'failed' }), LATE_MS)
      const hits = await searchFoodOrNull(words, stop.signal, () => {
        clearTimeout(late)
        setFound({ words, hits: [], problem: 'waits' })
      })
      clearTimeout(late)
      if (stop.signal.aborted) return
      setFound({ words, hits: hits ?? [], problem: hits === null ? 'failed' : null })
      if (hits === null) ask.current = again
    }
    const again = () => {
      setFound(NOTHING)
      void search()
    }
    const timer = setTimeout(search, PAUSE_MS)
    ask.current = search
    return () => {
      ask.current = null
      clearTimeout(timer)
      clearTimeout(late)
      stop.abort()
    }
  }, [words])

  const { problem } = found
  useEffect(() => (problem === 'failed' ? onLineBack(() => ask.current?.()) : undefined), [problem])

  return {
    hits: found.hits,
    searching: found.words !== words,
    problem,
    /** For the keyboard's "done": without waiting for the next letter, or once more after a failure. */
    now: () => ask.current?.(),
  }
}
