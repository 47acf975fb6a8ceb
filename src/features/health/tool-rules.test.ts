/*
 * Pins the pure rules of the health tools with fixed inputs and expected results: typed heights,
 * goals, clock times and nights, the sentences shown, and the breathing countdown. Nothing is
 * mocked; functions that depend on the present get it as an argument, so results don't change with
 * the day of the run. Dates are built from local parts, which keeps the expected clock times the
 * same in other time zones.
 */
import { BREATH_PATTERNS, breathAt, phaseAt } from './breathing-rules'
import {
  bmi,
  fastingLine,
  fastStage,
  feelWord,
  formatLitres,
  hms,
  inBedWords,
  loggedSleepMinutes,
  nightFromClocks,
  parseClock,
  parseHeight,
  parseWaterGoal,
  reachedLine,
  readNight,
  wakeDayOf,
  waterLine,
} from './tool-rules'

// Feet and inches become centimetres before rounding: 5 ft 11 is 71 inches, times 2.54 is 180.34,
// so 180.3. "1'" is read but gives 30.48, below the 50 cm limit. "180.55" fails earlier, as one
// decimal is the most the pattern takes.
test.each([
  ['180', 180],
  ['180,0 cm', 180],
  ['5 ft 11 in', 180.3],
  ['5 11', 180.3],
  ['5\'11"', 180.3],
  ["6'", 182.9],
  ["1'", null],
  ['180.55', null],
  ['30', null],
  ['5', null],
])('a height typed as %s', (typed, cm) => expect(parseHeight(typed)).toBe(cm))

// Under 20 a number counts as litres, so 19 becomes 19,000 ml while 2500 stays as typed.
test.each([
  ['2.5', 2500],
  ['2,5 L', 2500],
  ['2500', 2500],
  ['19', 19_000],
  ['', null],
])('a goal for water typed as %s', (typed, ml) => expect(parseWaterGoal(typed)).toBe(ml))

test.each([
  ['7', 420],
  ['23:30', 1410],
  ['11:30 pm', 1410],
  ['7:5', null],
  ['24:00', null],
])('a time typed as %s', (typed, minutes) => expect(parseClock(typed)).toBe(minutes))

// "11:30" to "7:30" would last 1200 minutes, more than the 840 allowed unsaid, so 690 moves by 720
// to 1410, which is 23:30. "12" to "8am" wraps past midnight to 0:00.
test.each([
  ['11:30', '7:30', '23:30 7:30'],
  ['11.30', '07.30', '23:30 7:30'],
  ['12:30', '8', '0:30 8:00'],
  ['10', '6', '22:00 6:00'],
  ['１１：３０', '٧:٣٠', '23:30 7:30'],
  ['11:30', '7:30 a.m.', '23:30 7:30'],
  ['11', '7am', '23:00 7:00'],
  ['10:30', '6:30am', '22:30 6:30'],
  ['12', '8am', '0:00 8:00'],
  // A nap or a short night, and what takes fourteen hours.
  ['1:00', '9:00', '1:00 9:00'],
  ['9', '11:30', '9:00 11:30'],
  ['5', '7 pm', '5:00 19:00'],
  ['6:00', '8:00', '6:00 8:00'],
  ['10:00', '12:00', '10:00 12:00'],
  // As they stand.
  ['8:00', '23:00', '8:00 23:00'],
  ['11:30 am', '7:30', '11:30 7:30'],
  ['0:30', '0:10', '0:30 0:10'],
  ['23:30', '7:30', '23:30 7:30'],
])('a night typed as %s to %s', (bed, wake, read) => {
  // An unread night turns into an empty string here, so it fails against the expected times
  // instead of throwing.
  const ends = Object.values(readNight(bed, wake) ?? {})
  expect(ends.map((at) => `${Math.floor(at / 60)}:${String(at % 60).padStart(2, '0')}`).join(' ')).toBe(read)
})

test('a bedtime later than waking was the evening before', () => {
  const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).getTime()
  expect(nightFromClocks(1410, 420, '2026-03-02')).toEqual({ bed: at(1, 23, 30), wake: at(2, 7) })
  expect(nightFromClocks(60, 420, '2026-03-02')).toEqual({ bed: at(2, 1), wake: at(2, 7) })
  // The night before, and a nap that ended after midnight.
  const afterMidnight = new Date(2026, 2, 2, 0, 10)
  // At 0:10 a wake time of 7:00 is still ahead, so it belongs to yesterday; 0:05 has passed and
  // belongs to today.
  expect([420, 5].map((wake) => wakeDayOf(wake, '2026-03-01', afterMidnight))).toEqual(['2026-03-01', '2026-03-02'])
  // Twenty hours is the last length kept. 20.01 hours round to 1201 minutes and 0.008 hours to 0,
  // and both are refused.
  const hours = (n: number) => loggedSleepMinutes(0, n * 3_600_000)
  expect([hours(20), hours(20.01), hours(0.008), hours(-1)]).toEqual([1200, null, null, null])
})

test('a night that was left open names its day', () => {
  const bed = new Date(2026, 2, 2, 23, 10)
  const after = (hours: number) => inBedWords(bed.toISOString(), bed.getTime() + hours * 3_600_000)
  expect([after(8), after(20)]).toEqual(['In bed since 23:10', 'In bed since 23:10'])
  expect(after(24)).toBe('In bed since yesterday, 23:10')
  expect(after(24 * 21)).toMatch(/^In bed since .*\b2\b.*, 23:10$/)
})

test('water, fasts and feelings in words', () => {
  expect([formatLitres(250), formatLitres(1234), formatLitres(2000)]).toEqual(['250 ml', '1.23 L', '2 L'])
  expect([waterLine(0, 250), waterLine(250, 250), waterLine(100, 250)]).toEqual([
    'No water logged yet',
    '1 glass, 250 ml',
    '0 glasses, 100 ml',
  ])
  expect([fastingLine(0), fastingLine(965)]).toEqual(['Fasting 0 min', 'Fasting 16 h 5 min'])
  expect([reachedLine(959, 960), reachedLine(960, 960)]).toEqual([null, 'You reached 16 h.'])
  expect([1439, 1440, 2160].map(fastStage)).toEqual(['running', 'checkin', 'close'])
  // Hours run on past 24 instead of turning into days.
  expect([hms(245), hms(129_600)]).toEqual(['0:04:05', '36:00:00'])
  expect([2, 4.5, 0.5, 6].map(feelWord)).toEqual(['Easy', 'Wiped out', null, null])
  expect([bmi(70, 175), bmi(20, 170), bmi(70, 272)]).toEqual([22.9, null, 9.5])
})

test('a breath counts down to one, and never to none', () => {
  const counts = BREATH_PATTERNS.flatMap((one) => {
    const length = one.phases.reduce((sum, { seconds }) => sum + seconds, 0)
    return Array.from({ length }, (_, second) => breathAt(one, second)?.left)
  })
  // A phase of four seconds must read 4, 3, 2, 1.
  const down = (from: number) => Array.from({ length: from }, (_, at) => from - at)
  expect(counts).toEqual(BREATH_PATTERNS.flatMap(({ phases }) => phases.flatMap(({ seconds }) => down(seconds))))
})

test('breathing goes round', () => {
  const pattern = (key: string) => BREATH_PATTERNS.find((one) => one.key === key) ?? { phases: [] }
  expect(phaseAt(pattern('box'), 21)).toEqual({ index: 1, progress: 0.25, cycles: 1 })
  expect(phaseAt(pattern('calm'), -3)).toEqual({ index: 0, progress: 0, cycles: 0 })
})
