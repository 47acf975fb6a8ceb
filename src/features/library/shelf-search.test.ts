import { itemSearchScore, SHELF_SEARCH_FLOOR, searchShelves } from './shelf-search'

const titan = {
  niche: 'anime',
  title: 'Attack on Titan',
  creator: 'Wit Studio',
  labels: ['rewatch'],
  note: 'The ending made me cry',
}

test.each([
  ['titan', 1],
  ['', 1],
  ['wit', 0.9],
  ['anime', 0.9],
  ['rewatch', 0.9],
  ['me', 0.9],
  ['cry', 0.75],
  ['ending', 0.75],
  ['endding', 0.75],
  ['atack on titn', 0.8667],
  ['studio wit', 0.8835],
  ['xy', 0],
  ['zzz', 0],
])('"%s" finds it by %d', (query, score) => {
  expect(itemSearchScore(query, titan)).toBeCloseTo(score, 4)
})

test('a label without letters finds what bears it, and nothing else', () => {
  const cried = { ...titan, labels: ['💔'] }
  expect(searchShelves(' 💔 ', [titan, cried])).toEqual([cried])
  expect(searchShelves(' ', [titan, cried])).toEqual([titan, cried])
})

test('the shelves answer as each thing alone would, though most comparisons stop early', () => {
  const words =
    'the lord of rings harry potter stone naruto titan attack atack piece peice spirited away غزل دیوان'.split(' ')
  const pick = (n: number) => words[(n * 7919) % words.length] ?? ''
  const items = Array.from({ length: 300 }, (_, n) => ({
    niche: 'books',
    title: [pick(n), pick(n + 5), pick(n * 3 + 1)].slice(0, 1 + (n % 3)).join(' '),
    creator: n % 4 ? null : pick(n + 9),
    labels: n % 5 ? [] : [pick(n + 2)],
    note: n % 6 ? null : `${pick(n + 4)} ${pick(n + 8)}`,
  }))
  let found = 0
  for (const query of ['atack titn', 'harry poter', 'lrd of rings', 'one peice', 'spirted', 'غزل', 'stoone', 'ti']) {
    const scored = items.map((item) => ({ item, score: itemSearchScore(query, item) }))
    const wanted = scored.filter(({ score }) => score >= SHELF_SEARCH_FLOOR).sort((a, b) => b.score - a.score)
    found += wanted.length
    expect(searchShelves(query, items)).toEqual(wanted.map(({ item }) => item))
  }
  expect(found).toBeGreaterThan(50)
})
