import { clockTime, dayWindow, grouped, isoDay, parseDay, partOf, shiftDay } from './days'

const local = (hour: number, minute = 0) => new Date(2025, 2, 1, hour, minute).toISOString()

test.each([
  ['2024-02-28', 1, '2024-02-29'],
  ['2024-02-28', 2, '2024-03-01'],
  ['2025-01-01', -1, '2024-12-31'],
  ['2025-03-30', 1, '2025-03-31'],
])('%s and %i days', (day, days, expected) => {
  expect(shiftDay(day, days)).toBe(expected)
})

test.each([
  ['2024-02-29', true],
  ['2025-02-29', false],
  ['2025-13-01', false],
  ['2025-2-3', false],
  [' 2025-02-03', false],
  ['0050-01-01', false],
  ['', false],
])('%p names a day: %p', (text, valid) => {
  expect(parseDay(text)).toBe(valid ? text : null)
})

test("a day's window runs from midnight to midnight", () => {
  const { from, to } = dayWindow('2024-12-31')
  expect(isoDay(new Date(from))).toBe('2024-12-31')
  expect(isoDay(new Date(Date.parse(from) - 1))).toBe('2024-12-30')
  expect(isoDay(new Date(to))).toBe('2025-01-01')
  expect(isoDay(new Date(Date.parse(to) - 1))).toBe('2024-12-31')
})

test.each([
  [local(0, 5), 'Morning', '12:05 am'],
  [local(11, 59), 'Morning', '11:59 am'],
  [local(12), 'Afternoon', '12:00 pm'],
  [local(17), 'Evening', '5:00 pm'],
  ['nonsense', 'Anytime', ''],
])('%s', (at, part, clock) => {
  expect([partOf(at), clockTime(at)]).toEqual([part, clock])
})

test.each([
  [1234.5, '1,235'],
  [999, '999'],
  [-0.2, '0'],
  [-1234567, '-1,234,567'],
])('%d is written %s', (n, text) => {
  expect(grouped(n)).toBe(text)
})
