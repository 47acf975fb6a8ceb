import { type Niche, progressUnit } from '../shelf-names'
import { bestMatchScore, normalizeForMatch, rankByMatch } from '../text-match'

/** Where things are looked up. Each shelf has one catalogue or none; the encyclopedia stands in for all. */
export type Source = 'jikan' | 'openlibrary' | 'itunes' | 'musicbrainz' | 'wikipedia'

export type CatalogueHit = {
  source: Source
  externalId: string
  title: string
  /** A studio, author or artist, or a few words on what it is. */
  creator: string | null
  coverUrl: string | null
  year: number | null
  /** Its other titles. */
  alt?: string[]
  /** Episodes, chapters or pages. */
  total: number | null
}

const SHELVES: Partial<Record<Source, readonly Niche[]>> = {
  jikan: ['anime', 'manga'],
  openlibrary: ['books', 'poetry', 'philosophy', 'literature', 'audiobooks'],
  itunes: ['film', 'series', 'podcasts'],
  musicbrainz: ['music'],
}

export const providerForNiche = (niche: Niche): Source | null =>
  (Object.keys(SHELVES) as Source[]).find((source) => SHELVES[source]?.includes(niche)) ?? null

/** Where a shelf's search looks first. */
export const providerHintForNiche = (niche: Niche): Source => providerForNiche(niche) ?? 'wikipedia'

const LABELS: Readonly<Record<string, string | undefined>> = {
  jikan: 'MyAnimeList',
  openlibrary: 'Open Library',
  musicbrainz: 'MusicBrainz',
  wikipedia: 'Wikipedia',
}

/** Whether a thing came from one of the catalogues, which is thanked for it then. */
export const isCredited = (source: string | null): source is Source =>
  source !== null && (source === 'itunes' || source in LABELS)

export const providerLabel = (source: string): string => LABELS[source] ?? 'iTunes'

const titlesOf = ({ title, alt = [] }: CatalogueHit) => [title, ...alt]

/** Whether one of the hits is what was meant, so that no other form of the query need be asked. */
export const isStrong = (query: string, hits: readonly CatalogueHit[]): boolean =>
  hits.some((hit) => bestMatchScore(query, titlesOf(hit)) >= 0.6)

/** Each hit once, the best first. Where none fits well, all stay in the order of their catalogue. */
export function inRank(query: string, hits: readonly CatalogueHit[]): CatalogueHit[] {
  const byId = new Map<string, CatalogueHit>()
  for (const hit of hits) {
    const id = `${hit.source} ${hit.externalId}`
    if (!byId.has(id)) byId.set(id, hit)
  }
  const once = [...byId.values()]
  const ranked = rankByMatch(query, once, titlesOf)
  return ranked.length > 0 ? ranked : once
}

const MOST_SEARCHES = 60
const FRESH_MS = 600_000
const FRESH_EMPTY_MS = 60_000

/** Remembers what searches found for ten minutes, and for one that they found nothing. */
export function makeSearchMemory() {
  const searches = new Map<string, { at: number; hits: CatalogueHit[] }>()
  const keyOf = (niche: Niche, query: string) => `${niche}|${normalizeForMatch(query)}`
  return {
    find(niche: Niche, query: string, now = Date.now()): CatalogueHit[] | null {
      const key = keyOf(niche, query)
      const search = searches.get(key)
      if (!search) return null
      if (now - search.at <= (search.hits.length > 0 ? FRESH_MS : FRESH_EMPTY_MS)) return search.hits
      searches.delete(key)
      return null
    },
    /** Only for what the catalogues answered: a failure is no answer. */
    keep(niche: Niche, query: string, hits: CatalogueHit[], now = Date.now()) {
      const key = keyOf(niche, query)
      searches.delete(key)
      searches.set(key, { at: now, hits })
      for (const oldest of searches.keys()) {
        if (searches.size <= MOST_SEARCHES) break
        searches.delete(oldest)
      }
    },
  }
}

/** In what a catalogue counts: on a shelf that counts something else, its number would be wrong. */
const COUNTED: Partial<Record<Source, readonly string[]>> = {
  jikan: ['episode', 'chapter'],
  openlibrary: ['page'],
  itunes: ['episode'],
}

/** What comes with a hit to its place on a shelf, beside its title. */
export const fieldsOf = ({ source, externalId, creator, coverUrl, year, total }: CatalogueHit, niche: Niche) => ({
  external_source: source,
  external_id: externalId,
  creator,
  cover_url: coverUrl,
  year,
  progress_total: COUNTED[source]?.includes(progressUnit(niche)?.one ?? '') ? total : null,
})

type Found = { external_source: string | null; external_id: string | null }

export const isOfHit = (item: Found, { source, externalId }: CatalogueHit): boolean =>
  item.external_source === source && item.external_id === externalId
