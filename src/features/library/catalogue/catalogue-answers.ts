/*
 * Builds the path that asks a catalogue for a search, and turns the parsed JSON that comes back
 * into hits of one common shape. `readHits` picks the reader for the source; the reader finds its
 * list in the answer, maps each entry through the small converters, and ends in `hitsOf`, which
 * drops whatever has no id or title. Nothing is fetched or remembered here, so a path and its
 * reader must agree on what is asked for and where it stands.
 */
import type { Niche } from '../shelf-names'
import type { CatalogueHit, Source } from './catalogue-rules'

// What each catalogue is asked, and its answer as hits. Answers come from outside: whatever has another form than it
// should counts as not there.

const at = (value: unknown, ...path: (string | number)[]): unknown =>
  path.reduce<unknown>((part, key) => (part as Record<string, unknown> | null | undefined)?.[key], value)

/**
 * Anything but an array becomes an empty list, so `{ docs: 'none' }` gives no hits instead of an
 * error.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
/**
 * Blank text counts as none; other text comes back untrimmed.
 */
const textOf = (value: unknown): string | null => (typeof value === 'string' && value.trim() ? value : null)

function numberOf(value: unknown): number | null {
  // Text such as '12' is taken too. Missing text becomes NaN first, because `Number(null)` and
  // `Number('')` are 0 and would pass for a real number.
  const number = typeof value === 'number' ? value : Number(textOf(value) ?? Number.NaN)
  return Number.isFinite(number) ? number : null
}

/** Of a date, "2001-07-20". */
const yearOf = (date: unknown) => numberOf(textOf(date)?.slice(0, 4))

/**
 * A count of 0 or less means unknown, and so does one of 100_000 or more: 99_999 stays, 100_000
 * becomes null.
 */
function countOf(value: unknown): number | null {
  const count = Math.round(numberOf(value) ?? 0)
  return count > 0 && count < 100_000 ? count : null
}

/**
 * Readers may hand over id and title unchecked, as `hitsOf` tests both; the other fields must have
 * their final form already.
 */
type Found = Omit<CatalogueHit, 'source' | 'externalId' | 'title'> & { id: unknown; title: unknown }

function hitsOf(source: Source, found: Found[]): CatalogueHit[] {
  return found.flatMap(({ id, title, ...rest }) => {
    // Numbers become text, so 52991 is kept as '52991'. An id that is null or blank gives null,
    // and the entry is dropped below.
    const externalId = typeof id === 'number' ? String(id) : textOf(id)
    const name = textOf(title)
    return externalId && name ? [{ source, externalId, title: name, ...rest }] : []
  })
}

/**
 * Reads anime and manga alike: where one has studios and episodes, the other has authors and
 * chapters.
 */
function readAnime(answer: unknown): CatalogueHit[] {
  const found = listOf(at(answer, 'data')).map((entry) => {
    const [main, english] = [textOf(at(entry, 'title')), textOf(at(entry, 'title_english'))]
    const title = english ?? main
    const others = [main, english, ...listOf(at(entry, 'title_synonyms')).map(textOf)]
    const makers = listOf(at(entry, 'studios')).length > 0 ? 'studios' : 'authors'
    // Used only where the entry has no `year` of its own.
    const begun = at(entry, 'aired', 'prop', 'from', 'year') ?? at(entry, 'published', 'prop', 'from', 'year')
    // `alt` loses the nulls and whatever equals the chosen title, so with an English title the
    // main one moves there. `total` turns to chapters only if episodes are missing: 0 episodes is
    // an answer, and `countOf` makes it null.
    return {
      id: numberOf(at(entry, 'mal_id')),
      title,
      creator: textOf(at(entry, makers, 0, 'name')),
      coverUrl: textOf(at(entry, 'images', 'jpg', 'image_url')),
      year: numberOf(at(entry, 'year')) ?? numberOf(begun),
      alt: others.filter((other): other is string => other !== null && other !== title),
      total: countOf(at(entry, 'episodes') ?? at(entry, 'chapters')),
    }
  })
  return hitsOf('jikan', found)
}

function readBooks(answer: unknown): CatalogueHit[] {
  const found = listOf(at(answer, 'docs')).map((book) => {
    // Compared with null below, as the address would otherwise end in "null-M.jpg".
    const cover = numberOf(at(book, 'cover_i'))
    return {
      id: textOf(at(book, 'key')),
      title: at(book, 'title'),
      creator: textOf(at(book, 'author_name', 0)),
      coverUrl: cover === null ? null : `https://covers.openlibrary.org/b/id/${cover}-M.jpg`,
      year: numberOf(at(book, 'first_publish_year')),
      total: countOf(at(book, 'number_of_pages_median')),
    }
  })
  return hitsOf('openlibrary', found)
}

function readFilms(answer: unknown, niche: Niche): CatalogueHit[] {
  // Seasons carry only the collection's id and name, so these stand in where the track's are
  // missing. The picture's size is part of its address, and swapping it asks for a larger one. A
  // film gets no total, whatever its `trackCount`.
  const found = listOf(at(answer, 'results')).map((film) => ({
    id: numberOf(at(film, 'trackId')) ?? numberOf(at(film, 'collectionId')),
    title: textOf(at(film, 'trackName')) ?? at(film, 'collectionName'),
    creator: textOf(at(film, 'artistName')),
    coverUrl: textOf(at(film, 'artworkUrl100'))?.replace('100x100bb', '300x300bb') ?? null,
    year: yearOf(at(film, 'releaseDate')),
    total: niche === 'film' ? null : countOf(at(film, 'trackCount')),
  }))
  return hitsOf('itunes', found)
}

function readAlbums(answer: unknown): CatalogueHit[] {
  const found = listOf(at(answer, 'release-groups')).map((album) => {
    const id = textOf(at(album, 'id'))
    const artists = listOf(at(album, 'artist-credit')).map((artist) => textOf(at(artist, 'name')))
    // The cover's address is built from the id, not read from the answer. Should the id be null,
    // that address is wrong, but `hitsOf` drops the whole entry. An empty list of artists joins to
    // '', which becomes null.
    return {
      id,
      title: at(album, 'title'),
      creator: artists.filter(Boolean).join(', ') || null,
      coverUrl: `https://coverartarchive.org/release-group/${id}/front-250`,
      year: yearOf(at(album, 'first-release-date')),
      total: null,
    }
  })
  return hitsOf('musicbrainz', found)
}

function readPages(answer: unknown): CatalogueHit[] {
  // The pages come as an object under their ids, not as a list, and `query` is missing when
  // nothing was found: then this is empty.
  const pages = Object.values((at(answer, 'query', 'pages') ?? {}) as object)
  const place = (page: unknown) => numberOf(at(page, 'index')) ?? 0
  // Object keys that are whole numbers are listed by size, so the search's own order has to be
  // restored from `index`. The array is a new one, so sorting it leaves the answer alone.
  const found = pages
    .sort((a, b) => place(a) - place(b))
    .map((page) => ({
      id: numberOf(at(page, 'pageid')),
      title: at(page, 'title'),
      creator: textOf(at(page, 'description')),
      coverUrl: textOf(at(page, 'thumbnail', 'source')),
      year: null,
      total: null,
    }))
  return hitsOf('wikipedia', found)
}

/**
 * The type demands a reader for each source, so a new source won't compile without one. Only
 * `readFilms` looks at the niche.
 */
const READERS: Record<Source, (answer: unknown, niche: Niche) => CatalogueHit[]> = {
  jikan: readAnime,
  openlibrary: readBooks,
  itunes: readFilms,
  musicbrainz: readAlbums,
  wikipedia: readPages,
}

export const readHits = (source: Source, niche: Niche, answer: unknown): CatalogueHit[] =>
  READERS[source](answer, niche)

/** What the encyclopedia thinks was meant. */
export function readSuggestion(answer: unknown): string | null {
  const suggestion = textOf(at(answer, 'query', 'searchinfo', 'suggestion'))?.trim() ?? ''
  // A single letter is no suggestion: 'd' gives null, ' dune ' gives 'dune'.
  return suggestion.length < 2 ? null : suggestion
}

/**
 * A shelf that isn't named here is searched as 'movie' in `searchPath`.
 */
const ENTITIES: Readonly<Record<Niche, string | undefined>> = { series: 'tvSeason', podcasts: 'podcast' }

/** Signs that are commands in the music catalogue's searches. */
const plainWords = (query: string) => query.replace(/[-+&|!(){}[\]^"~*?:\\/]/g, '\\$&')

/** The path and query of a search, under the catalogue's address. */
export function searchPath(source: Source, niche: Niche, query: string): string {
  const q = encodeURIComponent(query)
  if (source === 'jikan') return `/v4/${niche === 'manga' ? 'manga' : 'anime'}?q=${q}&limit=10&sfw=true`
  if (source === 'itunes') return `/search?term=${q}&entity=${ENTITIES[niche] ?? 'movie'}&limit=10`
  // Doesn't use `q`: the signs must be escaped before the encoding, or there would be none left to
  // find.
  if (source === 'musicbrainz') {
    return `/ws/2/release-group/?query=${encodeURIComponent(plainWords(query))}&fmt=json&limit=10`
  }
  if (source === 'openlibrary') {
    // These are the fields that `readBooks` reads; one more there must be asked for here as well.
    const fields = 'key,title,author_name,cover_i,first_publish_year,number_of_pages_median'
    return `/search.json?q=${q}&limit=10&fields=${fields}`
  }
  // Only with an origin does it answer browsers, and only in some widths does it serve pictures.
  const pictures = 'prop=pageimages%7Cdescription&piprop=thumbnail&pithumbsize=500'
  // As a generator, the search puts its results under `query.pages`, where `readPages` looks for
  // them.
  const search = `generator=search&gsrsearch=${q}&gsrlimit=12&gsrenablerewrites=1`
  return `/w/api.php?action=query&${search}&${pictures}&format=json&origin=*`
}

/**
 * One result is enough, since `readSuggestion` reads only the suggestion beside it.
 */
export const suggestionPath = (query: string): string =>
  `/w/api.php?action=query&list=search&srsearch=${encodeURIComponent(query)}&srinfo=suggestion&srprop=&srlimit=1&format=json&origin=*`
