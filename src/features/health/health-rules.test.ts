/*
 * Pins down how typed health values are read, checked and written, and which source of a day's
 * number counts. Most tests are tables of an input and its expected answer, with the cases chosen
 * at the edges where a rule changes.
 */
import {
  checkValue,
  formatMinutes,
  hhmm,
  lastDates,
  type MetricKey,
  parseDuration,
  parseNumber,
  pick,
  walkTitle,
  weekdayShort,
} from './health-rules'

test.each([
  ['72,5 kg', 72.5],
  ['1,234', 1.234],
  ['-5', null],
  ['1.2.3', null],
  ['.', null],
  ['kg', null],
])('the number in "%s" is %s', (typed, value) => expect(parseNumber(typed)).toBe(value))

// A bare number of one or two digits means hours, so 45 gives 2700 minutes here and only
// checkValue refuses it. Three digits without a unit match no form.
test.each([
  ['7:30', 450],
  ['7h30', 450],
  ['7 hrs 30 min', 450],
  ['450 min', 450],
  ['7,5', 450],
  ['۷:۳۰', 450],
  ['7', 420],
  ['45', 2700],
  ['450', null],
  ['', null],
])('"%s" typed as sleep is %s minutes', (typed, minutes) => expect(parseDuration(typed)).toBe(minutes))

// Rounding comes before the split into hours: 59.6 becomes 60 and reads "1 h", not "60 min".
test.each([
  [0, '0 min'],
  [59.6, '1 h'],
  [61, '1 h 1 min'],
  [-1, ''],
  [null, ''],
])('%s minutes read "%s"', (minutes, text) => expect(formatMinutes(minutes)).toBe(text))

// A phone's 0 is a number and beats the 5000 typed. The diary is no source for steps, and NaN is
// passed over like a gap.
test.each<[MetricKey, object, number | null, string | null]>([
  ['steps', { healthConnect: 0, manual: 5000 }, 0, 'health_connect'],
  ['steps', { diary: 4000 }, null, null],
  ['weight', { healthConnect: 79.4, manual: 80 }, 80, 'manual'],
  ['sleep', { manual: Number.NaN, diary: 400, wendlow: 1 }, 400, 'diary'],
])("of the day's %s in %j counts %s", (metric, candidates, value, source) => {
  expect(pick(metric, candidates)).toEqual({ value, source })
})

// The limits themselves may be stored. For sleep the lower one is the smallest positive number, so
// 0 fails.
test.each<[MetricKey, number | null, boolean]>([
  ['steps', 200_000, true],
  ['steps', 200_001, false],
  ['sleep', 0, false],
  ['sleep', 1200, true],
  ['restingHr', 24, false],
  ['weight', 400, true],
  ['weight', null, false],
])('%s of %s may be stored: %s', (metric, value, fine) => expect(checkValue(metric, value) === null).toBe(fine))

// Every walk starts at minute 59, the last of its hour: 04:59 is still night and 11:59 still
// morning.
test('a walk is called by its day and hour', () => {
  const on = (day: number, hour: number | null) => ({
    local_date: `2026-03-0${day}`,
    started_at: hour === null ? null : new Date(2026, 2, day, hour, 59).toISOString(),
  })
  expect(walkTitle(on(8, 4), '2026-03-08')).toBe('Today, night')
  expect(walkTitle(on(7, 11), '2026-03-08')).toBe('Yesterday, morning')
  expect(walkTitle(on(6, 20), '2026-03-08')).toMatch(/6.*, evening$/)
  expect(walkTitle(on(8, null), '2026-03-08')).toBe('Today')
  expect(walkTitle(on(8, null), '2027-03-08')).toMatch(/2026/)
})

test('days and clocks', () => {
  expect(lastDates(3, '2026-03-01')).toEqual(['2026-02-27', '2026-02-28', '2026-03-01'])
  expect(lastDates(0, '2026-03-01')).toEqual([])
  expect([weekdayShort('2026-03-01'), weekdayShort('soon')]).toEqual(['Sun', ''])
  // Hours don't wrap at 24, and negative minutes count as 0.
  expect([hhmm(450), hhmm(1500), hhmm(-3)]).toEqual(['7:30', '25:00', '0:00'])
})
