import { grouped, parseNumber, parseWhole } from './numbers'

test.each([
  [1234.5, '1,235'],
  [999, '999'],
  [-0.2, '0'],
  [-1234567, '-1,234,567'],
])('%d is written %s', (n, text) => {
  expect(grouped(n)).toBe(text)
})

test.each([
  ['72,5 kg', 72.5, 73],
  ['8,420', 8.42, 8420],
  ['1.234.567', null, 1_234_567],
  ['12 000 steps', 12000, 12000],
  ['٨٤٢٠', 8420, 8420],
  ['۷۲٫۵', 72.5, 73],
  ['', null, null],
  ['some', null, null],
])('%s is %d, and %d whole things', (text, number, whole) => {
  expect([parseNumber(text), parseWhole(text)]).toEqual([number, whole])
})
