/*
 * Runs whole searches and looks at what is remembered after each, then times the turns by the real
 * clock.
 */
import { cachedCatalogue, searchCatalogue } from './catalogue-search'
import { makeTurns } from './pace'

/**
 * The source stands before the title, so a row also shows which catalogue answered.
 */
const titles = async (niche: string, query: string) =>
  (await searchCatalogue(niche, query))?.map(({ source, title }) => `${source}: ${title}`)

test.each([
  ['books', 'middlemarch', ['openlibrary: Middlemarch']],
  // A slip that only the encyclopedia understands.
  ['books', 'midelmarch', ['openlibrary: Middlemarch']],
  // Signs that mean something in that catalogue's searches.
  ['music', 'low tide / high tide (live', []],
  ['music', 'rooms (acoustic)', ['musicbrainz: Rooms (Acoustic)']],
  // A shelf without a catalogue, and one whose catalogue doesn't know it.
  ['games', 'chess', ['wikipedia: Chess']],
  ['film', 'middlemarch', ['wikipedia: Middlemarch']],
  ['anime', 'yukkuri', ['jikan: Lanterns on the Slow River']],
])('on the shelf "%s" "%s" is found', async (niche, query, found) => {
  expect(await titles(niche, query)).toEqual(found)
  // Capitals and a space at the end must reach the same entry. A search that found nothing is
  // remembered as an empty list, not null.
  expect(cachedCatalogue(niche, `${query.toUpperCase()} `)).toHaveLength(found.length)
})

test('a catalogue that has too much to do is asked again, and a search that was given up tells nothing', async () => {
  // Null is no answer, so nothing may be kept from it.
  expect(await searchCatalogue('books', 'busy')).toBeNull()
  expect(cachedCatalogue('books', 'busy')).toBeNull()
  expect(await searchCatalogue('books', 'walden', AbortSignal.abort())).toBeNull()
  expect(cachedCatalogue('books', 'walden')).toBeNull()
})

test('whoever gives up waiting takes nobody else’s turn', async () => {
  const turn = makeTurns({ burst: 2, every: 150 })
  const begun = Date.now()
  // Two go at once and the third gives up after 30 ms, so the fourth goes at about 150 ms.
  const [first, second, gone, third] = await Promise.all([turn(), turn(), turn(AbortSignal.timeout(30)), turn()])
  expect([first, second, gone, third]).toEqual([true, true, false, true])
  expect(Date.now() - begun).toBeGreaterThanOrEqual(145)
  // Had the one that left kept its place, this would take about 300 ms.
  expect(Date.now() - begun).toBeLessThan(290)
})
