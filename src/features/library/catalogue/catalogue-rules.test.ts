/*
 * Checks how hits are ranked, labelled, turned into a shelf's fields and remembered. The memory
 * gets its time as a number in each call, so ten minutes pass without waiting.
 */
import {
  type CatalogueHit,
  fieldsOf,
  inRank,
  isStrong,
  makeSearchMemory,
  providerHintForNiche,
  providerLabel,
} from './catalogue-rules'

/**
 * The id defaults to the title, so hits with different titles count as different things unless a
 * test gives them the same id.
 */
const hit = (title: string, externalId = title, alt?: string[]): CatalogueHit => ({
  ...{ source: 'jikan', externalId, title, creator: null, coverUrl: null, year: null, total: null },
  ...(alt && { alt }),
})

test('each shelf has its catalogue, or the encyclopedia', () => {
  expect(['manga', 'audiobooks', 'podcasts', 'music', 'games', 'k_drama'].map(providerHintForNiche)).toEqual([
    ...['jikan', 'openlibrary', 'itunes', 'musicbrainz', 'wikipedia', 'wikipedia'],
  ])
  expect(['jikan', 'elsewhere'].map(providerLabel)).toEqual(['MyAnimeList', 'iTunes'])
})

test('hits come once and by how well any of their titles fits', () => {
  // 'Again' has the source and id of 'Shippuden', so it goes, and the first of the two stays.
  const hits = [hit('Boruto'), hit('Shippuden', '1', ['Naruto']), hit('Again', '1'), hit('Bleach')]
  expect(inRank('naruto', hits).map(({ title }) => title)).toEqual(['Shippuden', 'Boruto'])
  // Nothing fits, so all three stay in the order they came.
  expect(inRank('zzz', hits).map(({ title }) => title)).toEqual(['Boruto', 'Shippuden', 'Bleach'])
  expect([isStrong('narto', hits), isStrong('zzz', hits), isStrong('naruto', [])]).toEqual([true, false, false])
})

test('an audiobook has no chapters because its book has pages', () => {
  const book: CatalogueHit = { ...hit('The Secret Garden'), source: 'openlibrary', total: 331 }
  expect(['books', 'audiobooks'].map((niche) => fieldsOf(book, niche).progress_total)).toEqual([331, null])
})

test('searches are remembered for a while, the last sixty of them', () => {
  const memory = makeSearchMemory()
  memory.keep('anime', 'Pokémon!', [hit('Pokémon')], 0)
  memory.keep('anime', 'nothing', [], 0)
  // Kept under 'Pokémon!' and found as 'pokemon', at the very last millisecond; one later it is
  // gone.
  expect(memory.find('anime', 'pokemon', 600_000)).toHaveLength(1)
  expect([memory.find('manga', 'pokemon', 0), memory.find('anime', 'pokemon', 600_001)]).toEqual([null, null])
  expect([memory.find('anime', 'nothing', 60_000), memory.find('anime', 'nothing', 60_001)]).toEqual([[], null])
  // Were these letters dropped from the key, two different words would find each other's hits.
  memory.keep('anime', 'غزل', [hit('a')], 0)
  expect(memory.find('anime', 'نظم', 0)).toBeNull()
  // Sixty more push out the oldest, while the first of the sixty just fits.
  for (let n = 0; n < 60; n += 1) memory.keep('film', `film ${n}`, [], 0)
  expect([memory.find('anime', 'غزل', 0), memory.find('film', 'film 0', 0)]).toEqual([null, []])
})
