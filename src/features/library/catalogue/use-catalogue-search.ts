import { useEffect, useState } from 'react'
import type { Niche } from '../shelf-names'
import type { CatalogueHit } from './catalogue-rules'
import { cachedCatalogue, searchCatalogue } from './catalogue-search'

/** So long after the last letter the catalogue is asked. */
const PAUSE_MS = 300

type Found = { search: string; hits: CatalogueHit[] }
const NOTHING: Found = { search: '', hits: [] }

/**
 * Searches a shelf's catalogue for what is being typed, from its second letter on. What was found last stays until there
 * is something newer; without a shelf or a text there is nothing.
 */
export function useCatalogueSearch(niche: Niche | null, typed: string): { hits: CatalogueHit[]; searching: boolean } {
  const text = typed.trim()
  const search = niche && text.length >= 2 ? `${niche}|${text}` : ''
  const [found, setFound] = useState(NOTHING)
  if (found.search !== search) {
    const known = niche && search && cachedCatalogue(niche, text)
    if (known) setFound({ search, hits: known })
    // Another shelf's things, or those of a text that is gone, would be put where they don't belong.
    else if (found !== NOTHING && found.search.split('|')[0] !== search.split('|')[0]) setFound(NOTHING)
  }

  const isKnown = found.search === search
  useEffect(() => {
    if (!niche || !search || isKnown) return
    const stop = new AbortController()
    const timer = setTimeout(async () => {
      const hits = await searchCatalogue(niche, text, stop.signal)
      if (!stop.signal.aborted) setFound({ search, hits: hits ?? [] })
    }, PAUSE_MS)
    return () => {
      clearTimeout(timer)
      stop.abort()
    }
  }, [niche, text, search, isKnown])

  return { hits: found.hits, searching: !isKnown }
}
