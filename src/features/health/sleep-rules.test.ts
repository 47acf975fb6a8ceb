import { bedtimeLine, bedtimeSpread, mergeIntervals, sessionsEndingOn, sleepMinutes } from './sleep-rules'

const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).getTime()
const night = { start: at(1, 23), end: at(2, 7) }

test('touching spans are one, and a reversed one is none', () => {
  const spans = [
    { start: 20, end: 30 },
    { start: 10, end: 20 },
    { start: 40, end: 35 },
  ]
  expect(mergeIntervals(spans)).toEqual([{ start: 10, end: 30 }])
})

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

test('a night belongs to the day on which it ends', () => {
  const [early, late] = [
    { start: at(1, 20), end: at(2, 0) },
    { start: at(2, 20), end: at(3, 0) },
  ]
  expect(sessionsEndingOn([early, night, late], '2026-03-02')).toEqual([early, night])
})

test.each([
  ['on both sides of midnight', [at(1, 23, 50), at(3, 0, 10), at(4, 0), at(4, 23, 55)], 20],
  ['around six in the evening', [at(1, 17, 45), at(2, 18, 15), at(3, 18), at(4, 17, 50)], 30],
  ['before and after a flight', [at(1, 23), at(2, 23), at(3, 16), at(4, 16)], 420],
  ['all around the clock', [at(1, 0), at(2, 6), at(3, 12), at(4, 18)], 1080],
  ['all the same', [at(1, 23), at(2, 23), at(3, 23), at(4, 23)], 0],
])('bedtimes %s', (_, times, spread) => expect(bedtimeSpread(times)).toBe(spread))

test('the line about bedtimes needs a few nights', () => {
  expect(bedtimeSpread([at(1, 23), at(3, 1)])).toBeNull()
  expect(bedtimeLine(3, 7)).toBe('Your bedtime stayed within about 5 minutes across the last 7 nights.')
  expect(bedtimeLine(62, 7)).toBe('Your bedtime moved across 1 h over the last 7 nights.')
})
