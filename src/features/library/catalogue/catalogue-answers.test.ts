/*
 * Feeds made-up answers to the readers and compares the hits, then checks the paths that queries
 * become; nothing is fetched. The answers mix good entries with ones that lack an id, are null or
 * have the wrong type, to show that these drop out without an error.
 */
import { readHits, readSuggestion, searchPath } from './catalogue-answers'

test('an anime goes by its English title, with its others beside it', () => {
  // Its own `year` is null, so 2023 has to come from `aired`. Of the synonyms, the blank one and
  // the number must go.
  const frieren = {
    mal_id: 52991,
    title: 'Sousou no Frieren',
    title_english: "Frieren: Beyond Journey's End",
    title_synonyms: ['Frieren at the Funeral', ' ', 7],
    studios: [{ name: 'Madhouse' }],
    images: { jpg: { image_url: 'https://a.example/f.jpg' } },
    year: null,
    aired: { prop: { from: { year: 2023 } } },
    episodes: 28,
  }
  // A blank English title counts as none, so the main one is used and `alt` stays empty. Without
  // studios the author is the creator, and 0 chapters means unknown.
  const manga = { mal_id: 2, title: 'Berserk', title_english: ' ', authors: [{ name: 'Miura' }], chapters: 0 }
  expect(readHits('jikan', 'anime', { data: [frieren, manga, { title: 'No id' }, null] })).toEqual([
    {
      source: 'jikan',
      externalId: '52991',
      title: "Frieren: Beyond Journey's End",
      creator: 'Madhouse',
      coverUrl: 'https://a.example/f.jpg',
      year: 2023,
      alt: ['Sousou no Frieren', 'Frieren at the Funeral'],
      total: 28,
    },
    expect.objectContaining({ title: 'Berserk', creator: 'Miura', total: null, year: null, alt: [] }),
  ])
})

/**
 * It has no `trackId` or `trackName`, so id and title must come from the collection.
 */
const season = {
  collectionId: 9,
  collectionName: 'Dark, Season 1',
  artworkUrl100: 'https://a.example/100x100bb.jpg',
  releaseDate: '2017-12-01T08:00:00Z',
  trackCount: 10,
}
/**
 * The nameless artist must not leave an empty place between the commas.
 */
const album = {
  id: 'b1',
  title: 'Blue',
  'artist-credit': [{ name: 'Joni' }, { name: '' }, { name: 'Mitchell' }],
  'first-release-date': '1971-06',
}
/**
 * Page 8 has index 1 and page 3 index 2, so 8 must come first although JavaScript lists the key 3
 * before it.
 */
const page = (pageid: number, index: number) => ({ pageid, index, title: `Page ${pageid}`, description: 'A game' })

// The book's 100_000 pages are just past what counts as a number of pages. The same season has a
// total of 10 as a series and none as a film.
test.each([
  [
    'openlibrary',
    'books',
    { docs: [{ key: '/works/1', title: 'Dune', cover_i: '12', number_of_pages_median: 100_000 }, { title: 'No key' }] },
    [{ externalId: '/works/1', coverUrl: 'https://covers.openlibrary.org/b/id/12-M.jpg', total: null }],
  ],
  [
    'itunes',
    'series',
    { results: [season] },
    [{ externalId: '9', title: 'Dark, Season 1', coverUrl: 'https://a.example/300x300bb.jpg', year: 2017, total: 10 }],
  ],
  ['itunes', 'film', { results: [season] }, [{ total: null }]],
  ['musicbrainz', 'music', { 'release-groups': [album] }, [{ creator: 'Joni, Mitchell', year: 1971, total: null }]],
  [
    'wikipedia',
    'games',
    { query: { pages: { 3: page(3, 2), 8: page(8, 1) } } },
    [{ externalId: '8', creator: 'A game' }, { externalId: '3' }],
  ],
  ['wikipedia', 'games', { batchcomplete: '' }, []],
  ['jikan', 'anime', null, []],
  ['openlibrary', 'books', { docs: 'none' }, []],
] as const)('what %s answers for %s', (source, niche, answer, hits) => {
  // Only the fields named in a row are compared, but the number of hits and their order must match
  // exactly.
  expect(readHits(source, niche, answer)).toEqual(hits.map((hit) => expect.objectContaining({ source, ...hit })))
})

test('a query is words, whatever signs it holds', () => {
  // The signs get their backslash before the encoding, so they show once it is undone.
  expect(decodeURIComponent(searchPath('musicbrainz', 'music', 'AC/DC (Live)'))).toContain('query=AC\\/DC \\(Live\\)&')
  // Left as it is, the & would end the term and begin another parameter.
  expect(searchPath('itunes', 'series', 'a&b')).toBe('/search?term=a%26b&entity=tvSeason&limit=10')
  expect(readSuggestion({ query: { searchinfo: { suggestion: ' dune ' } } })).toBe('dune')
  expect(readSuggestion({ query: { searchinfo: { suggestion: 'd' } } })).toBeNull()
})
