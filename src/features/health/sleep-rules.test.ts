/*
 * Checks the arithmetic on spans of time and the wording about bedtimes with fixed input. Clock
 * times written as text go through `parseClock` first, because `bedtimeSpread` takes minutes after
 * midnight.
 */
import { bedtimeLine, bedtimeSpread, mergeIntervals, sleepMinutes } from './sleep-rules'
import { parseClock } from './tool-rules'

/**
 * Months count from 0, so 2 is March. The time is local.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).getTime()
/**
 * Eight hours, so 480 is the full night in the cases below.
 */
const night = { start: at(1, 23), end: at(2, 7) }

test('touching spans are one, and a reversed one is none', () => {
  const spans = [
    { start: 20, end: 30 },
    { start: 10, end: 20 },
    { start: 40, end: 35 },
  ]
  expect(mergeIntervals(spans)).toEqual([{ start: 10, end: 30 }])
})

// Half an hour awake gives 480 - 30 = 450. The span from 8:00 to 9:00 lies past the end at 7:00,
// so its negative overlap counts as 0.
test.each([
  ['time awake comes off', [{ ...night, stages: [{ start: at(2, 3), end: at(2, 3, 30), stage: 1 }] }], 450],
  ['two apps may tell of one night', [night, night], 480],
  [
    'awake after getting up takes nothing off',
    [{ ...night, stages: [{ start: at(2, 8), end: at(2, 9), stage: 3 }] }],
    480,
  ],
  ['light sleep is sleep', [{ ...night, stages: [{ start: at(2, 3), end: at(2, 4), stage: 4 }] }], 480],
  ['no session is no number', [], null],
])('%s', (_, sessions, minutes) => expect(sleepMinutes(sessions)).toBe(minutes))

// The first row sorts to 0, 10, 1430, 1435. Its longest gap is 1420, and 1440 - 1420 = 20.
test.each([
  ['on both sides of midnight', ['23:50', '00:10', '00:00', '23:55'], 20],
  ['around six in the evening', ['17:45', '18:15', '18:00', '17:50'], 30],
  ['before and after a change of shifts', ['23:00', '23:00', '16:00', '16:00'], 420],
  ['all around the clock', ['00:00', '06:00', '12:00', '18:00'], 1080],
  ['all the same', ['23:00', '23:00', '23:00', '23:00'], 0],
])('bedtimes %s', (_, times, spread) => expect(bedtimeSpread(times.map((time) => parseClock(time) ?? 0))).toBe(spread))

test('the line about bedtimes needs a few nights', () => {
  expect(bedtimeSpread([1380, 60])).toBeNull()
  expect(bedtimeLine(3, 7)).toBe('Your bedtime stayed within about 5 minutes across the last 7 nights.')
  expect(bedtimeLine(62, 7)).toBe('Your bedtime moved across 1 h over the last 7 nights.')
})
