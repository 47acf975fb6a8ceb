import { lengthWords } from './walkie-rules'

test.each([
  [0, '1 s'],
  [59_400, '59 s'],
  [59_500, '1:00'],
  [60_500, '1:01'],
  [90_000, '1:30'],
])('%i ms are %s', (ms, words) => expect(lengthWords(ms)).toBe(words))
