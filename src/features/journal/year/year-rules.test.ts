/*
 * Checks the year rules on small, hand-made years: colours and legend, the figures about a year,
 * the merging of deletions and saved pages, and coverage. The helpers build days and key them by
 * date, as the rules expect.
 */
import type { DayNumbers } from '@/features/health/day-numbers-store'
import { numbersAsText } from '../page-store'
import {
  averageOf,
  brightestMonth,
  cellColor,
  coverageOf,
  LENSES,
  type Lens,
  legendOf,
  lengthOfMonth,
  longestRun,
  withoutDeleted,
  withSavedPages,
  type YearDay,
} from './year-rules'

const DAY = { isNight: false, lineStrong: 'line' }
/**
 * Searches LENSES alone, which doesn't hold the prayed lens; the cast would hide an undefined for
 * that key.
 */
const lensOf = (key: Lens['key']) => LENSES.find((lens) => lens.key === key) as Lens
const day = (date: string, mood: string | null = null, numbers: Partial<DayNumbers> | null = null): YearDay => {
  // These fields are filled with null because screenHours compares with null. Were they left
  // undefined, an empty set of numbers would count as 0 hours and get the palest colour instead of
  // the line's.
  const none = { sleep_hrs: null, screen_chill_hrs: null, screen_work_hrs: null }
  return { date, mood, numbers: numbers && ({ ...none, ...numbers } as DayNumbers) }
}
const year = (...days: YearDay[]) => new Map(days.map((one) => [one.date, one]))

test.each<[Lens['key'], Partial<DayNumbers> | null, string]>([
  ['sleep', { sleep_hrs: 4.9 }, '#C9D6EE'],
  ['sleep', { sleep_hrs: 5 }, '#9BB2DF'],
  ['sleep', { sleep_hrs: 6.5 }, '#6E8ECB'],
  ['sleep', { sleep_hrs: 12 }, '#4568AB'],
  ['sleep', null, 'line'],
  ['screen', { screen_chill_hrs: 2 }, '#E0B591'],
  ['screen', {}, 'line'],
])('the colour of %s with %j', (key, numbers, color) => {
  // A bound belongs to the step above it: 5 hours isn't under 5, so it gets the second colour. For
  // 12 hours no bound is found, and the resulting -1 picks the last colour.
  expect(cellColor(lensOf(key), day('2026-01-01', 'happy', numbers), DAY)).toBe(color)
})

test('moods colour by how they feel, and each colour is explained', () => {
  // The unfamiliar word still gets a colour; only the null mood falls back to the line.
  const colors = ['happy', 'a word of later', null].map((mood) => cellColor(lensOf('mood'), day('', mood), DAY))
  expect(colors).toEqual(['#F2B66D', '#9A8FA8', 'line'])
  expect(legendOf(lensOf('sleep'), DAY).map(({ label }) => label)).toEqual([
    'under 5h',
    '5 to 6.5h',
    '6.5 to 8h',
    '8h+',
    'not tracked',
  ])
})

test('a year in numbers', () => {
  const days = year(
    day('2026-03-01', 'happy', { sleep_hrs: 7 }),
    day('2026-02-28', 'calm', { sleep_hrs: 7.5 }),
    day('2026-02-27', 'down'),
    day('2026-01-02', null, { sleep_hrs: 7.5 }),
  )
  // The run goes from 27 February over the month's end to 1 March, though the days are given out
  // of order. February and March tie for brightest, and the earlier wins as index 1. The average
  // is 22 / 3, rounded to 7.3, without the day that has no numbers.
  expect([longestRun(days), brightestMonth(days), averageOf(lensOf('sleep'), days)]).toEqual([3, 1, 7.3])
  expect([longestRun(year()), brightestMonth(year()), averageOf(lensOf('sleep'), year())]).toEqual([0, null, null])
  // Month 1 is February: 2024 is a leap year, and 2100 isn't, as a century not divisible by 400.
  expect([2024, 2026, 2100].map((one) => lengthOfMonth(one, 1))).toEqual([29, 28, 28])
})

test('a kept year knows what was deleted and saved here since', () => {
  const page = day('2026-03-01', 'happy', { water_litres: 2 })
  const glasses = day('2026-03-02', null, { water_litres: 1 })
  const gone = {
    deleted: { '2026-03-01': 20 },
    listed: { journal: { read: 30, from: '2026-01-01', dates: ['2026-03-03'] } },
    leaving: [],
  }
  // The year was read at 10 and the page deleted at 20, so it leaves both maps. The day with only
  // glasses isn't in days and therefore stays.
  const left = withoutDeleted({ read: 10, days: year(page), water: year(page, glasses) }, gone)
  expect([[...left.days.keys()], [...left.water.keys()]]).toEqual([[], ['2026-03-02']])

  const copy = { id: '', content: '', mood: 'calm', is_published: false, comment_mode: null, updated_at: null }
  const saved = (date: string, at: number) => ({
    date,
    at,
    page: { ...copy, metrics: numbersAsText({ water_litres: 3 }) },
  })
  // Only the first gets in: the second was saved at 5, before the year was read at 10, and the
  // third belongs to another year.
  const kept = [saved('2026-03-03', 40), saved('2026-03-04', 5), saved('2025-03-03', 40)]
  const now = withSavedPages(left, kept, gone, 2026)
  expect([...now.days.keys()]).toEqual(['2026-03-03'])
  expect(now.water.get('2026-03-03')).toMatchObject({ mood: 'calm', numbers: { water_litres: 3 } })
})

test('no more than every day so far is covered', () => {
  const days = year(day('2026-01-01'), day('2026-01-02'), day('2026-01-09'))
  // The page of 9 January lies ahead and isn't counted: 2 of 2 days give 100, then 2 of 4 give 50.
  expect([coverageOf(2026, days, '2026-01-02'), coverageOf(2026, days, '2026-01-04')]).toEqual([100, 50])
  // A later today is capped at the year's last day, so 3 of 365 days give 0.8, rounded to 1.
  expect(coverageOf(2026, days, '2027-05-01')).toBe(1)
})
