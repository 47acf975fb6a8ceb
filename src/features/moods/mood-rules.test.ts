import { moodColor, moodEmoji, moodFamily, moodValence } from './mood-rules'

test.each([
  ['okay', 3, 'neutral'],
  ['sleepy', 1, 'neutral'],
  [null, 3, null],
  ['calm', undefined, 'pleasant_low'],
  ['calm', 2, 'pleasant_low'],
  ['calm', 3, 'pleasant_high'],
  ['frustrated', 1, 'unpleasant_low'],
  ['frustrated', undefined, 'unpleasant_high'],
  ['down', 3, 'unpleasant_high'],
])('%s with energy %s is %s', (mood, energy, family) => expect(moodFamily(mood, energy)).toBe(family))

test('a word the app does not know is neutral and has no emoji', () => {
  expect([moodValence('sleepy'), moodColor('sleepy'), moodEmoji('sleepy')]).toEqual(['neutral', '#9A8FA8', null])
  expect([moodValence(''), moodColor(null), moodEmoji('constructor')]).toEqual([null, null, null])
})
