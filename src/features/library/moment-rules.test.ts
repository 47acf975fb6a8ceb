import { progressMark } from './moment-rules'

test.each([
  [4, 5, 10, 'halfway'],
  [8, 9, 10, 'nearly_done'],
  [4, 9, 10, 'nearly_done'],
  [9, 10, 10, null],
  [null, 2, 4, 'halfway'],
  [1, 3, 3, null],
  [5, 5, 10, null],
  [6, 5, 10, null],
  [0, 40, 80, 'halfway'],
  [149, 150, 301, null],
  [150, 151, 301, 'halfway'],
  [269, 270, 300, 'nearly_done'],
  [0, 5, null, null],
] as const)('from %s to %s of %s is %s', (before, now, total, mark) => {
  expect(progressMark(before, now, total)).toBe(mark)
})
