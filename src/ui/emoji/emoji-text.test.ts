/*
 * Pins down how message text is split into emoji, how one emoji is recognised and toned, and how
 * emoji and keys convert both ways.
 */
import { emojiOnly, isSingleEmoji, withTone } from './emoji-text'
import { emojiKey, notoEmoji } from './keys'

/**
 * Seven code points, four people and three joiners, so it fits the ten that a single lookup tries.
 */
const FAMILY = '👨‍👩‍👧‍👦'

// The last row holds only two emoji, but its 31 code points exceed 3 × 10, so the text is refused
// before any lookup.
test.each<[string, number, string, string[] | null]>([
  ['nothing', 3, ' \n\u00A0', null],
  ['one without the colour mark', 3, '❤', ['❤']],
  ['tones and spaces', 3, ' 👍🏽 \n 🎉 ', ['👍🏽', '🎉']],
  ['a family and a flag are one each', 3, `${FAMILY}🇵🇰`, [FAMILY, '🇵🇰']],
  ['a word beside it', 3, 'ok 👍', null],
  ['a digit, though it is part of a keycap', 3, '1', null],
  ['more than asked for', 3, '🔥🔥🔥🔥', null],
  ['as many as asked for', 5, '🔥🔥🔥🔥', ['🔥', '🔥', '🔥', '🔥']],
  ['too long to be looked at', 3, `🔥${' '.repeat(29)}🔥`, null],
])('emoji of a message: %s', (_, max, text, found) => {
  expect(emojiOnly(text, max)).toEqual(found)
})

test.each([
  ['❤️', true],
  [' 👍🏽 ', true],
  [FAMILY, true],
  ['🔥🔥', false],
  ['🔥 ', true],
  ['', false],
  ['a', false],
])('%j is a single emoji: %s', (text, single) => {
  expect(isSingleEmoji(text)).toBe(single)
})

// The tone goes right after the first code point, before any joiner; tone 0 returns the text
// untouched, colour mark included.
test('a skin tone goes to the first person and takes the place of the colour mark', () => {
  expect(withTone('✋', 3)).toBe('✋\u{1F3FD}')
  expect(withTone('☝\uFE0F', 1)).toBe('☝\u{1F3FB}')
  expect(withTone('👩‍🚀', 5)).toBe('👩\u{1F3FF}‍🚀')
  expect(withTone('☝\uFE0F', 0)).toBe('☝\uFE0F')
})

test('a key names an emoji and can be read back', () => {
  for (const [emoji, key] of [
    ['©\uFE0F', 'a9_fe0f'],
    ['👍\u{1F3FD}', '1f44d_1f3fd'],
    ['❤\uFE0F‍🔥', '2764_fe0f_200d_1f525'],
  ] as const) {
    expect(emojiKey(emoji)).toBe(key)
    expect(notoEmoji(key)).toBe(emoji)
  }
  // Unreadable keys give an empty string instead of throwing; 110000 is one past the last code
  // point, 10FFFF.
  for (const key of ['', 'xyz', '1f525_', '110000', '-1']) expect(notoEmoji(key)).toBe('')
})
