import { getJson } from '@/core/data/outside'
import { onAppState } from '@/platform/app-state'
import { reached } from '../cover-source'
import type { Niche } from '../shelf-names'
import { readHits, readSuggestion, searchPath, suggestionPath } from './catalogue-answers'
import { type CatalogueHit, makeSearchMemory, type Source } from './catalogue-rules'
import { makeTurns, type Pace } from './pace'
import { searchInOrder } from './search-order'

type Service = { at: string; pace: Pace; within?: number; withName?: boolean }

const SERVICES: Record<Source, Service> = {
  jikan: { at: 'https://api.tenrai.org', pace: { burst: 2, every: 1000 }, withName: false },
  openlibrary: { at: 'https://openlibrary.org', pace: { burst: 2, every: 500 } },
  // About twenty a minute.
  itunes: { at: 'https://itunes.apple.com', pace: { burst: 4, every: 3600 }, withName: false },
  musicbrainz: { at: 'https://musicbrainz.org', pace: { burst: 1, every: 1100 }, within: 7000 },
  wikipedia: { at: 'https://en.wikipedia.org', pace: { burst: 4, every: 250 } },
}
const WITHIN_MS = 6000
const SUGGESTION_WITHIN_MS = 5000
/**
 * Who let so many searches wait in vain, one after another, is left alone for so long: each would wait for nothing. A single
 * slow answer is no reason yet, as what stands in for a catalogue knows neither years nor pages.
 */
const MOST_LATE = 2
const REST_MS = 180_000
/** Nobody stands in for it. */
const LAST_RESORT: Source = 'wikipedia'

const turns = new Map<Source, ReturnType<typeof makeTurns>>()
const restsUntil = new Map<Source, number>()
const lateInTurn = new Map<Source, number>()
// The line may be another one by now.
onAppState((state) => {
  if (state !== 'active') return
  restsUntil.clear()
  lateInTurn.clear()
})

/** A service's answer, or null for none. */
async function answerOf(source: Source, path: string, signal?: AbortSignal, most = WITHIN_MS): Promise<unknown> {
  const { at, pace, within = most, withName } = SERVICES[source]
  if (Date.now() < (restsUntil.get(source) ?? 0)) return null
  const turn = turns.get(source) ?? makeTurns(pace)
  turns.set(source, turn)
  if (!(await turn(signal))) return null
  const begun = Date.now()
  const answer = await getJson(reached(at + path), { within, signal, withName })
  if (signal?.aborted || source === LAST_RESORT) return answer
  const isLate = answer === null && Date.now() - begun >= within
  const late = isLate ? (lateInTurn.get(source) ?? 0) + 1 : 0
  lateInTurn.set(source, late)
  if (late >= MOST_LATE) restsUntil.set(source, Date.now() + REST_MS)
  return answer
}

const memory = makeSearchMemory()

/** What a search found in the last minutes, or null. */
export const cachedCatalogue = (niche: Niche, query: string): CatalogueHit[] | null => memory.find(niche, query)

/** Looks for something to put on a shelf. Null: the search was given up, or who should know didn't answer. */
export async function searchCatalogue(
  niche: Niche,
  query: string,
  signal?: AbortSignal,
): Promise<CatalogueHit[] | null> {
  const known = cachedCatalogue(niche, query)
  if (known) return known
  /** Who has let this search wait in vain isn't asked for its other forms, or a dead line takes half a minute. */
  const late = new Set<Source>()
  const search = await searchInOrder(niche, query, {
    ask: async (source, words) => {
      if (late.has(source)) return null
      const begun = Date.now()
      const answer = await answerOf(source, searchPath(source, niche, words), signal)
      if (answer === null && Date.now() - begun >= WITHIN_MS) late.add(source)
      return answer === null ? null : readHits(source, niche, answer)
    },
    suggest: async (words) => {
      const answer = await answerOf('wikipedia', suggestionPath(words), signal, SUGGESTION_WITHIN_MS)
      return answer === null ? null : (readSuggestion(answer) ?? '')
    },
    isOver: () => signal?.aborted ?? false,
  })
  if (search?.allAnswered && query.trim().length >= 2) memory.keep(niche, query, search.hits)
  return search?.hits ?? null
}
