import { useEffect, useState } from 'react'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'

const PAUSE_MS = 300
const SHORTEST = 2

export type FoundPerson = {
  id: string
  username: string
  display_name: string | null
  avatar_url: string | null
  avatar_mark: string | null
}
type Found = { words: string; answer: Answer<FoundPerson[]> }

/** Looks for people while somebody types. Who was found last stays until there is something newer. */
export function usePeopleSearch(text: string) {
  const trimmed = text.trim()
  const words = trimmed.length < SHORTEST ? '' : trimmed
  const [found, setFound] = useState<Found | null>(null)
  const [tries, setTries] = useState(0)
  if (!words && found) setFound(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same words are looked for once more
  useEffect(() => {
    if (!words) return
    let isLate = false
    const timer = setTimeout(async () => {
      const answer = await ask(backend.rpc('find_people', { _text: words, _limit: 20 }))
      if (!isLate) setFound({ words, answer })
    }, PAUSE_MS)
    return () => {
      isLate = true
      clearTimeout(timer)
    }
  }, [words, tries])

  const isSearching = words !== '' && found?.words !== words
  return {
    people: found?.answer.state === 'ready' ? found.answer.value : [],
    isSearching,
    /** The words were looked for, and this is what came of it. */
    end: !found || isSearching ? null : found.answer.state === 'ready' ? ('found' as const) : ('failed' as const),
    again: () => {
      setFound(null)
      setTries(tries + 1)
    },
  }
}
