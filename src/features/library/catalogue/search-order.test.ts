import type { CatalogueHit, Source } from './catalogue-rules'
import { searchInOrder } from './search-order'

const hit = (source: Source, title: string): CatalogueHit => ({
  ...{ source, externalId: title, title, creator: null, coverUrl: null, year: null, total: null },
})

/** What was asked, and what came of it. `knows` holds the titles that each query finds, null for no answer. */
async function search(niche: string, query: string, knows: Record<string, string | null>, meant: string | null = '') {
  const asked: string[] = []
  const found = await searchInOrder(niche, query, {
    ask: async (source, words) => {
      const key = `${source}: ${words}`
      asked.push(key)
      const title = knows[key]
      return title === null ? null : title === undefined ? [] : [hit(source, title)]
    },
    suggest: async () => {
      asked.push('meant?')
      return meant
    },
    isOver: () => 'over' in knows && asked.length > 0,
  })
  return [found?.hits.map(({ title }) => title) ?? null, asked, found?.allAnswered]
}

test.each([
  ['what fits ends the search', 'film', 'Dune', { 'itunes: Dune': 'Dune' }, null, ['Dune'], ['itunes: Dune']],
  [
    'a slip is asked again as it was meant',
    ...(['film', 'spirted awy', { 'itunes: spirited away': 'Spirited Away' }, 'spirited away'] as const),
    ['Spirited Away'],
    ['itunes: spirted awy', 'meant?', 'itunes: spirited away'],
  ],
  [
    'weak hits are better than another source',
    ...(['film', 'Dune', { 'itunes: Dune': 'Xyz', 'wikipedia: Dune': 'Dune' }, 'dune'] as const),
    ['Xyz'],
    ['itunes: Dune', 'meant?'],
  ],
  [
    'the encyclopedia stands in',
    ...(['books', 'Dune', { 'wikipedia: Dune': 'Dune' }, null] as const),
    ['Dune'],
    ['openlibrary: Dune', 'meant?', 'wikipedia: Dune'],
  ],
  ['a shelf without a catalogue', 'games', 'Dune', {}, null, [], ['wikipedia: Dune']],
  ['no answer is no empty one', 'games', 'Dune', { 'wikipedia: Dune': null }, null, null, ['wikipedia: Dune']],
  ['given up', 'film', 'Dune', { over: null, 'itunes: Dune': 'Dune' }, null, null, ['itunes: Dune']],
  ['one letter', 'film', ' D ', {}, null, [], []],
] as const)('%s', async (_what, niche, query, knows, meant, titles, asked) => {
  expect((await search(niche, query, knows, meant)).slice(0, 2)).toEqual([titles, asked])
})

test.each([
  ['all answered', { 'openlibrary: Dune': undefined }, '', true],
  ['the catalogue failed', { 'openlibrary: Dune': null }, '', false],
  ['nobody said what was meant', {}, null, false],
])('what stood in for a catalogue is only whole where %s', async (_when, knows, meant, isWhole) => {
  const [titles, , allAnswered] = await search('books', 'Dune', { 'wikipedia: Dune': 'Dune', ...knows } as never, meant)
  expect([titles, allAnswered]).toEqual([['Dune'], isWhole])
})
