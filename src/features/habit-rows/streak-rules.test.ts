import { shiftDay, sundayOf, weekdayOf } from '@/core/days'
import {
  completionRate,
  type HabitLog,
  type HabitSchedule,
  longestStreak,
  rateLabel,
  scheduleFrom,
  slippedYesterday,
  streak,
  streakUnit,
  tally,
  thisWeek,
} from './streak-rules'

const TODAY = '2026-03-11'
const DAILY: HabitSchedule = { kind: 'daily' }
const WEEKLY: HabitSchedule = { kind: 'weekly' }
const MON_WED_FRI: HabitSchedule = { kind: 'custom_days', days: [1, 3, 5] }

/** "03-10 done, 03-09 skipped" as logs. */
const logs = (text: string): HabitLog[] =>
  text
    .split(', ')
    .filter(Boolean)
    .map((entry) => ({ date: `2026-${entry.slice(0, 5)}`, status: entry.slice(6) }))

test.each<[schedule: HabitSchedule, entries: string, run: number, longest: number]>([
  [DAILY, '03-10 done, 03-09 done', 2, 2],
  [DAILY, '03-11 skipped, 03-10 done, 03-09 done', 2, 2],
  [DAILY, '03-10 skipped, 03-09 done, 03-08 done', 2, 2],
  [DAILY, '03-10 missed, 03-09 done', 0, 1],
  [DAILY, '03-11 done, 03-10 missed, 03-09 done', 1, 1],
  [DAILY, '03-10 nonsense, 03-09 done', 0, 1],
  [DAILY, '', 0, 0],
  [MON_WED_FRI, '03-06 done, 03-09 done, 03-10 done', 2, 3],
  [WEEKLY, '03-03 done, 02-24 skipped, 02-17 done', 2, 2],
  [WEEKLY, '03-09 skipped, 03-10 done, 03-11 missed', 1, 1],
  [WEEKLY, '03-09 missed, 03-10 skipped, 03-03 done', 1, 1],
  [scheduleFrom('custom_days', null), '03-11 done', 0, 1],
])('%j with %s runs %i, at most %i', (schedule, entries, run, longest) => {
  expect(streak(logs(entries), TODAY, schedule)).toBe(run)
  expect(longestStreak(logs(entries), schedule)).toBe(longest)
})

test.each<[schedule: HabitSchedule, entries: string, from: string, rate: number | null, done: number, owed: number]>([
  [DAILY, '03-09 done, 03-10 skipped', '2026-03-09', 100, 1, 2],
  [DAILY, '03-09 done', '2026-03-09', 50, 1, 3],
  [DAILY, '', TODAY, null, 0, 1],
  [DAILY, '03-11 missed', TODAY, 0, 0, 1],
  [DAILY, '', '2026-03-12', null, 0, 0],
  // From the instant at which a habit was made.
  [DAILY, '03-09 done, 03-10 done', '2026-03-09T18:00:00Z', 100, 2, 3],
  [WEEKLY, '03-03 done, 02-24 skipped', '2026-02-15', 50, 1, 3],
])('%j with %s since %s: %s %%, %i of %i', (schedule, entries, from, rate, done, owed) => {
  expect(completionRate(logs(entries), from, TODAY, schedule)).toBe(rate)
  expect(tally(logs(entries), from, TODAY, schedule)).toEqual({ done, owed })
})

test.each<[schedule: HabitSchedule, created: string, entries: string, today: string, slipped: boolean]>([
  [DAILY, '2026-03-01T22:00:00Z', '03-09 done', TODAY, true],
  [DAILY, '2026-03-01', '03-09 done, 03-11 done', TODAY, false],
  [DAILY, '2026-03-01', '', TODAY, false],
  [DAILY, '2026-03-10', '', TODAY, false],
  [MON_WED_FRI, '2026-03-01', '03-09 done', TODAY, false],
  [MON_WED_FRI, '2026-03-01', '03-09 done', '2026-03-12', true],
  [WEEKLY, '2026-01-01', '03-03 done', TODAY, false],
])('%j made %s with %s on %s: slipped yesterday is %s', (schedule, created, entries, today, slipped) => {
  expect(slippedYesterday(logs(entries), today, schedule, created)).toBe(slipped)
})

test('days roll over months, leap days and years, and a text that is no day stays as it is', () => {
  expect([shiftDay('2025-12-31', 1), shiftDay('2028-02-28', 1), shiftDay('2026-03-08', -1)]).toEqual([
    '2026-01-01',
    '2028-02-29',
    '2026-03-07',
  ])
  expect([sundayOf('2026-03-14'), sundayOf('2026-03-08'), weekdayOf('1969-12-28')]).toEqual([
    '2026-03-08',
    '2026-03-08',
    0,
  ])
  expect(['soon', 'some-or-no-day'].map((text) => shiftDay(text, 3))).toEqual(['soon', 'some-or-no-day'])
  expect([sundayOf('soon'), weekdayOf('soon')]).toEqual(['soon', 0])
})

test('the week has seven cells from Sunday on', () => {
  const cells = thisWeek(logs('03-09 done'), TODAY, MON_WED_FRI)
  expect(cells.map(({ date }) => date.slice(8))).toEqual(['08', '09', '10', '11', '12', '13', '14'])
  expect(cells[1]).toEqual({ date: '2026-03-09', status: 'done', due: true, future: false, isToday: false })
  expect(cells.filter(({ future }) => future)).toHaveLength(3)
})

test('words for rates and runs', () => {
  expect([null, 0, 40, 89, 90].map((percent) => rateLabel(percent))).toEqual([
    null,
    'rarely, so far',
    'some days',
    'most days',
    'almost every day',
  ])
  expect([40, 70, 90].map((percent) => rateLabel(percent, WEEKLY))).toEqual([
    'some weeks',
    'most weeks',
    'almost every week',
  ])
  expect([streakUnit(WEEKLY, 1), streakUnit(WEEKLY, 2), streakUnit(DAILY, 0)]).toEqual(['week', 'weeks', 'days'])
})

test('ten years of logs are counted in one pass', () => {
  const years = Array.from({ length: 3650 }, (_, n) => ({ date: shiftDay(TODAY, n - 3649), status: 'done' }))
  const begun = performance.now()
  for (let habit = 0; habit < 20; habit++) expect(streak(years, TODAY)).toBe(3650)
  // A fraction of a millisecond each on a quiet machine; a pass for every day would take seconds.
  expect(performance.now() - begun).toBeLessThan(1000)
})
