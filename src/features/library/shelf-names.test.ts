import { nicheIcon, nicheLabel, progressUnit, toNicheSlug } from './shelf-names'

test.each([
  ['K-Drama!', 'k_drama'],
  ['  Rock & Roll ', 'rock_roll'],
  ['Café', 'caf'],
  ['x', null],
  [null, null],
  [`${'a'.repeat(29)} b`, `${'a'.repeat(29)}_`],
])('a shelf named %j is %j', (name, slug) => {
  expect(toNicheSlug(name)).toBe(slug)
})

test.each([
  ['mma', 'MMA', 'fitness-outline', undefined],
  ['manga', 'Manga', 'reader-outline', 'chapters'],
  ['music', 'Music', 'musical-notes-outline', 'tracks'],
  ['literature', 'Literature', 'pricetag-outline', 'pages'],
  ['k_drama_', 'K Drama', 'pricetag-outline', 'parts'],
  ['film', 'Film', 'film-outline', undefined],
])('the shelf %s is called %s', (niche, label, icon, units) => {
  expect([nicheLabel(niche), nicheIcon(niche), progressUnit(niche)?.many]).toEqual([label, icon, units])
})
