/*
 * Pins down the size of the catalogue, the search and record branches of pickerSections, and where
 * applySkinTone puts a tone. The expected lists follow the catalogue's order, so moving entries
 * there can break them.
 */
import { applySkinTone, EMOJI_CATEGORIES, EMOJI_ENTRIES, findEmojiEntry } from './catalogue'
import { pickerSections } from './legacy-sections'

const found = (query: string) => pickerSections(query, 'recent', [], [])[0]?.entries.map(({ emoji }) => emoji)

test('the catalogue is whole', () => {
  // The eight counts add up to 178, the number of different emoji expected below. A new emoji
  // therefore raises both its category's count and that total.
  const counts = EMOJI_CATEGORIES.map(({ id }) => EMOJI_ENTRIES.filter(({ category }) => category === id).length)
  expect(counts).toEqual([40, 26, 22, 18, 18, 18, 20, 16])
  expect(new Set(EMOJI_ENTRIES.map(({ emoji }) => emoji)).size).toBe(178)
  expect(EMOJI_ENTRIES.filter(({ supportsTone }) => supportsTone)).toHaveLength(15)
})

test('a search looks at name and words as one text', () => {
  expect(found('joy')).toEqual(['😀', '😃', '😄', '😂'])
  expect(found(' SMILE ')).toEqual(['😀', '😅', '😊', '🙂'])
  // A match may begin or end inside a word, which is how faces come up beside the two cups.
  expect(found('tea')).toEqual(['😂', '🥲', '😢', '☕', '🍵'])
  expect(found('face happy')).toEqual(['😀', '😃'])
  expect(found('🎉')).toEqual(['🎉'])
})

test('a picked emoji shows as it was picked, in the catalogue or not', () => {
  // The frequent section stands before the recent one, and the same thumbs up may be in both.
  const [frequent, recent] = pickerSections('', 'recent', ['🦖', '👍\u{1F3FD}'], ['👍\u{1F3FD}'])
  expect(frequent?.entries).toMatchObject([{ name: 'thumbs up', displayEmoji: '👍\u{1F3FD}' }])
  expect(recent?.entries).toMatchObject([{ name: 'Recent emoji', displayEmoji: '🦖' }, { name: 'thumbs up' }])
})

test('a tone replaces another and stands before the colour mark', () => {
  expect(applySkinTone('👍\u{1F3FB}', '\u{1F3FE}')).toBe('👍\u{1F3FE}')
  expect(applySkinTone('👍\u{1F3FB}', '')).toBe('👍')
  expect(applySkinTone('✍\uFE0F', '\u{1F3FD}')).toBe('✍\u{1F3FD}\uFE0F')
  expect(findEmojiEntry('✍')).toBeUndefined()
})
