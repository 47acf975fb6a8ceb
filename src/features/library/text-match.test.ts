import {
  bestMatchScore,
  collapseRepeats,
  editDistance,
  matchScore,
  normalizeForMatch,
  queryVariants,
  rankByMatch,
  similarity,
  stripNoise,
} from './text-match'

test.each([
  ['naruto', 'NARUTO!!', 1],
  ['Pokémon', 'pokemon', 1],
  ['steins gate', 'Steins;Gate', 1],
  ['naruto', 'Naruto Shippuden', 0.97],
  ['ab', 'abc', 0.97],
  ['shippuden', 'Naruto Shippuden', 0.94],
  ['away', 'Spirited Away', 0.94],
  ['atack on titan', 'Attack on Titan', 0.96],
  ['2001', '201', 0.96],
  ['titan attack', 'Attack on Titan', 0.93],
  ['lord rings', 'The Lord of the Rings', 0.93],
  ['harry poter', "Harry Potter and the Philosopher's Stone", 0.8525],
  ['narto', 'Naruto', 0.8333],
  ['narutp', 'Naruto Shippuden', 0.8083],
  ['one peice', 'One Piece', 0.7778],
  ['fma brotherhood', 'Fullmetal Alchemist: Brotherhood', 0.62],
  ['the office', 'Office', 0.6],
  ['xyz', 'Naruto', 0],
  ['', 'Naruto', 0],
  ['naruto', '?!', 0],
  ['غزل', 'غزل', 1],
  ['نظم', 'غزل', 0],
])('"%s" fits "%s" by %d', (query, text, score) => {
  expect(matchScore(query, text)).toBeCloseTo(score, 4)
})

test('letters of every script stay, accents and signs go', () => {
  expect(['  Amélie: Le  Film!', 'غزل ۲', 'Ёлка', '…'].map(normalizeForMatch)).toEqual([
    'amelie le film',
    'غزل ۲',
    'елка',
    '',
  ])
  expect(similarity('', '!')).toBe(1)
  expect(['naruuuto', 'attack', '2001'].map(collapseRepeats)).toEqual(['naruto', 'atack', '201'])
  expect(['one piece anime movie', 'frieren season 2 anime', 'One Piece Anime'].map(stripNoise)).toEqual([
    'one piece',
    'frieren',
    'One Piece Anime',
  ])
})

test.each([
  ['boruto', 'naruto', undefined, 2],
  ['boruto', 'naruto', 1, 2],
  ['', 'naruto', 3, 4],
  ['a'.repeat(40), 'b', undefined, 33],
])('from "%s" to "%s" with the cap %s: %d', (a, b, cap, distance) => {
  expect(editDistance(a, b, cap)).toBe(distance)
})

test.each([
  ['Naruuuto Shippuden Anime', ['Naruuuto Shippuden Anime', 'naruto shipuden anime', 'naruuuto shippuden']],
  ['one piece anime movie', ['one piece anime movie', 'one piece']],
  ['Bleach TV', ['Bleach TV', 'bleach']],
  [' Dune ', ['Dune']],
  ['  ', []],
])('"%s" is looked for as %j', (query, variants) => {
  expect(queryVariants(query)).toEqual(variants)
})

test('the best come first, and what hardly fits not at all', () => {
  const titles = ['Boruto', 'Naruto Shippuden', 'Naruto', 'Road of Naruto', 'Bleach']
  expect(rankByMatch('naruto', titles, (title) => title)).toEqual([
    'Naruto',
    'Naruto Shippuden',
    'Road of Naruto',
    'Boruto',
  ])
  expect(rankByMatch('!', titles, (title) => title)).toBe(titles)
  expect(rankByMatch('bleach', titles, (title) => [null, 'Ichigo', title], 0.98)).toEqual(['Bleach'])
  expect(bestMatchScore('dune', [null, '', 'Dune Messiah', 'Dune'])).toBe(1)
})
