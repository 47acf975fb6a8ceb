import type { IconName } from '@/core/icon-name'

/** A shelf by its slug: 2 to 30 of a-z, 0-9 and "_". Whatever a person names one, it is one. */
export type Niche = string

type Shelf = { niche: Niche; label: string; icon: IconName }

export const SUGGESTED_NICHES: readonly Shelf[] = [
  { niche: 'anime', label: 'Anime', icon: 'sparkles-outline' },
  { niche: 'film', label: 'Film', icon: 'film-outline' },
  { niche: 'series', label: 'Series', icon: 'tv-outline' },
  { niche: 'books', label: 'Books', icon: 'book-outline' },
  { niche: 'poetry', label: 'Poetry', icon: 'create-outline' },
  { niche: 'philosophy', label: 'Philosophy', icon: 'bulb-outline' },
  { niche: 'mma', label: 'MMA', icon: 'fitness-outline' },
  { niche: 'boxing', label: 'Boxing', icon: 'hand-left-outline' },
  { niche: 'football', label: 'Football', icon: 'football-outline' },
  { niche: 'music', label: 'Music', icon: 'musical-notes-outline' },
  { niche: 'games', label: 'Games', icon: 'game-controller-outline' },
  { niche: 'art', label: 'Art', icon: 'color-palette-outline' },
  { niche: 'manga', label: 'Manga', icon: 'reader-outline' },
  { niche: 'podcasts', label: 'Podcasts', icon: 'mic-outline' },
]

const suggested = new Map(SUGGESTED_NICHES.map((shelf) => [shelf.niche, shelf]))

/** The shelf of a typed name, or null for one without two letters or digits. */
export function toNicheSlug(name: string | null | undefined): Niche | null {
  const slug = (name ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 30)
  return slug.length < 2 ? null : slug
}

export const nicheLabel = (niche: Niche): string =>
  suggested.get(niche)?.label ??
  niche
    .split('_')
    .filter(Boolean)
    .map((piece) => piece.charAt(0).toUpperCase() + piece.slice(1))
    .join(' ')

export const nicheIcon = (niche: Niche): IconName => suggested.get(niche)?.icon ?? 'pricetag-outline'

type Verb = 'watch' | 'read' | 'listen' | 'play'

const VERBS: Record<Verb, readonly Niche[]> = {
  watch: ['anime', 'film', 'series'],
  read: ['manga', 'books', 'poetry', 'philosophy', 'literature'],
  listen: ['music', 'podcasts', 'audiobooks'],
  play: ['games'],
}

/** What one does with the things of a shelf, where there is a word for it. */
export const nicheVerb = (niche: Niche): Verb | null =>
  (Object.keys(VERBS) as Verb[]).find((verb) => VERBS[verb].includes(niche)) ?? null

/** "reading", or null. */
export function ongoingVerb(niche: Niche): string | null {
  const verb = nicheVerb(niche)
  return verb && `${verb}ing`
}

type Unit = { one: string; many: string }
const unit = (one: string): Unit => ({ one, many: `${one}s` })

const UNITS: Record<Niche, Unit | null> = {
  ...Object.fromEntries(['anime', 'series', 'podcasts'].map((niche) => [niche, unit('episode')])),
  ...Object.fromEntries(['manga', 'audiobooks'].map((niche) => [niche, unit('chapter')])),
  ...Object.fromEntries(['film', 'mma', 'boxing', 'football', 'art', 'games'].map((niche) => [niche, null])),
  music: unit('track'),
}

/** In what one counts how far one is, or null on shelves where nobody does. */
export function progressUnit(niche: Niche): Unit | null {
  const own = UNITS[niche]
  if (own !== undefined) return own
  return unit(nicheVerb(niche) === 'read' ? 'page' : 'part')
}
