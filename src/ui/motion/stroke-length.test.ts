import { pathLength } from './stroke-length'

test.each([
  ['M0 0 L3 4', 5],
  ['M0 0 H10 V5 Z', 15 + Math.hypot(10, 5)],
  ['M0 0 H10 M50 50 V60', 20],
  ['M0 0 3 4 6 8', 10],
  ['M0 0 Q5 0 10 0 20 0 30 0', 30],
])('the line of %s', (d, length) => {
  expect(pathLength(d)).toBeCloseTo(length, 3)
})
