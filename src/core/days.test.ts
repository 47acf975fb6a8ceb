import {
  clockTime,
  createdDay,
  daysBetween,
  dayWindow,
  dayWord,
  hourLabel,
  isoDay,
  mondayOf,
  monthDays,
  monthGrid,
  monthName,
  nextWeekdayAt,
  parseDay,
  parseTime,
  partOf,
  shiftDay,
  shiftDayByMonths,
  shiftMonth,
  sundayOf,
  weekdayOf,
} from './days'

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

test('what names no day comes back as it is', () => {
  expect([shiftDay('soon', 3), sundayOf('soon'), mondayOf('soon'), shiftDayByMonths('soon', 1)]).toEqual(
    Array(4).fill('soon'),
  )
  expect([weekdayOf('soon'), daysBetween('soon', '2026-01-01')]).toEqual([0, Number.NaN])
})

test('weeks begin on Sunday or on Monday', () => {
  const days = ['2026-12-13', '2026-12-14', '2026-12-20']
  expect(days.map(sundayOf)).toEqual(['2026-12-13', '2026-12-13', '2026-12-20'])
  expect(days.map(mondayOf)).toEqual(['2026-12-07', '2026-12-14', '2026-12-14'])
})

test.each([
  [[2026, 2, 8, 18, 59], 0, 19, [2026, 2, 8, 19]],
  [[2026, 2, 8, 19], 0, 19, [2026, 2, 15, 19]],
  [[2026, 2, 7, 12], 5, 17, [2026, 2, 13, 17]],
] as [number[], number, number, number[]][])('after %p the next weekday %i at %i', (from, weekday, hour, at) => {
  const instant = ([year = 0, month = 0, ...rest]: number[]) => new Date(year, month, ...rest)
  expect(nextWeekdayAt(weekday, hour, instant(from))).toEqual(instant(at))
})

test('months', () => {
  expect([shiftMonth('2026-01', -1), shiftMonth('2026-11-30', 14), shiftMonth('2026-13', 1)]).toEqual([
    '2025-12',
    '2028-01',
    '2026-13',
  ])
  expect(monthDays('2024-02')).toEqual({ from: '2024-02-01', to: '2024-02-29' })
  expect([shiftDayByMonths('2026-01-31', 1), shiftDayByMonths('2024-02-29', -12)]).toEqual(['2026-02-28', '2023-02-28'])
  expect([monthName('2026-05-17'), monthName('2026-13')]).toEqual(['May 2026', '2026-13'])
})

test.each([
  ['2026-02', 4, 0, 0],
  ['2026-05', 6, 5, 6],
  ['soon', 0, 0, 0],
])('%s has %i weeks, its first day after %i gaps, its last before %i', (month, weeks, before, after) => {
  const grid = monthGrid(month)
  const gaps = (week: (string | null)[] | undefined) => (week ?? []).filter((day) => day === null).length
  expect([grid.length, gaps(grid[0]), gaps(grid.at(-1))]).toEqual([weeks, before, after])
})

test('the words for a day', () => {
  const words = ['2026-03-02', '2026-03-03', '2026-03-04', '2026-03-05'].map((day) => dayWord(day, '2026-03-03'))
  expect(words).toEqual(['Yesterday', 'Today', 'Tomorrow', 'Thu 5 Mar'])
})

test('a stored instant belongs to its local day', () => {
  const late = new Date(2026, 2, 3, 23, 59)
  expect([createdDay(late.toISOString()), createdDay('2026-03-03')]).toEqual(['2026-03-03', '2026-03-03'])
})

test('times of day', () => {
  expect(['07:30:00', ' 7:05', '24:00', '7.30', '07:300', null].map(parseTime)).toEqual([
    { hour: 7, minute: 30 },
    { hour: 7, minute: 5 },
    null,
    null,
    null,
    null,
  ])
  expect([hourLabel(0), hourLabel(21, 30), hourLabel(12)]).toEqual(['12 am', '9:30 pm', '12 pm'])
})
