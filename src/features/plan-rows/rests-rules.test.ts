/*
 * Checks the calendar side of plans: which days count when rests interrupt them, how rests are
 * added and ended, and what status follows. Most cases share one five-day plan with a rest on 2
 * and 3 March, so its last day is the 7th. The final test covers the mean behind a team goal's
 * figure.
 */
import { visionOverall } from './progress-rules'
import {
  addRest,
  dateOfDay,
  endRest,
  lastDayReached,
  lastDayWithRests,
  type PlanRest,
  planDates,
  planDayOn,
} from './rests-rules'
import { planStatus } from './status-rules'

const march = (day: number) => `2026-03-${String(day).padStart(2, '0')}`
const rest = (from: number, to: number, by?: string): PlanRest => ({
  from: march(from),
  to: march(to),
  ...(by && { by }),
})
const plan = { startDate: march(1), durationDays: 5, rests: [rest(2, 3)] }

test('the days of a plan go round its rests', () => {
  expect(planDates(plan)).toEqual([1, 4, 5, 6, 7].map(march))
  expect(lastDayWithRests(plan)).toBe(march(7))
  // The 4th is plan day 2, because the two rest days before it aren't counted. The 8th is past the
  // end.
  expect([2, 3, 4, 8].map((day) => planDayOn(plan, march(day)))).toEqual([null, null, 2, null])
  // Number 0 falls back to the first day, and 6 goes one day past the plan's end.
  expect([0, 1, 2, 6].map((number) => dateOfDay(plan, number))).toEqual([1, 1, 4, 8].map(march))
  // On the 3rd, a rest day, the count stays at 1; long after the end it is capped at the plan's 5
  // days.
  expect(['2026-02-28', march(3), march(20)].map((day) => lastDayReached(plan, day))).toEqual([null, 1, 5])
  // Nobody begins on a day of rest.
  const late = { ...plan, rests: [rest(1, 2)] }
  expect([planDayOn(late, march(1)), dateOfDay(late, 1), lastDayReached(late, march(2))]).toEqual([
    null,
    march(3),
    null,
  ])
})

// The length is rounded and kept within 1 to 30, and the first day counts: 2.5 becomes 3 days, 1
// to 3 March. Inside a rest that ends on the 5th, 2 days from the 3rd would end on the 4th and
// change nothing, while 7 move the end to the 9th. Whoever set it first stays its `by`.
test.each<[days: number, from: number, rests: PlanRest[], after: PlanRest[]]>([
  [0, 1, [], [rest(1, 1, 'me')]],
  [2.5, 1, [rest(9, 9)], [rest(1, 3, 'me'), rest(9, 9)]],
  [45, 1, [], [rest(1, 30, 'me')]],
  [2, 3, [rest(1, 5, 'you')], [rest(1, 5, 'you')]],
  [7, 3, [rest(1, 5, 'you')], [rest(1, 9, 'you')]],
])('%d days of rest from %d March with %j', (days, from, rests, after) => {
  expect(addRest(rests, march(from), days, 'me')).toEqual(after)
})

test('a rest ends the day before, and one that begins on the day is gone', () => {
  const rests = [rest(1, 5, 'me'), rest(9, 9)]
  // The shortened rest is built from its two dates alone, so `by` is gone.
  expect(endRest(rests, march(3))).toEqual([rest(1, 2), rest(9, 9)])
  expect(endRest(rests, march(1))).toEqual([rest(9, 9)])
  // When no rest covers the day, the very same array comes back, not a copy.
  expect(endRest(rests, march(7))).toBe(rests)
})

test.each([
  ['2026-02-28', null, 'not_started'],
  [march(3), null, 'active'],
  [march(7), null, 'active'],
  [march(8), null, 'overdue'],
  [march(3), `${march(2)}T10:00:00Z`, 'completed'],
])('on %s, completed at %s, a plan is %s', (today, completedAt, status) => {
  // The last day itself is still active. A completion date is looked at before the calendar, so it
  // wins on any day.
  expect(planStatus({ ...plan, completedAt }, today)).toBe(status)
})

test("a team goal's figure is the mean of its tasks and of the attempts that weren't dropped", () => {
  const attempts = [
    { pct: 50, outcome: null },
    { pct: 90, outcome: 'abandoned' },
    { pct: null, outcome: 'flopped' },
  ]
  // The tasks give 25 and the one attempt that counts gives 50: the mean, 37.5, is rounded to 38.
  expect(visionOverall({ done: 1, total: 4 }, attempts)).toBe(38)
  expect(visionOverall({ done: 0, total: 0 }, attempts.slice(1))).toBeNull()
})
