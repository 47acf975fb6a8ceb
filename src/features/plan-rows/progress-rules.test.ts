/*
 * Checks how a plan's progress is counted and how its rests are read, against a fixed today. The
 * table lays each row's changes over one 30-day plan and compares the figures that the row names.
 * The last test cleans raw rests first, then uses the result for the last day and the logs.
 */
import { planLastDay, planProgress } from './progress-rules'
import { parseRests, withRestDays } from './rests-rules'

/**
 * A Wednesday. Its week, Sunday 8 to Saturday 14 March, lies wholly within the plan, so a daily
 * habit owes 7 in it.
 */
const TODAY = '2026-03-11'
const plan = { id: 'p', startDate: '2026-03-01', durationDays: 30, taskDone: 0, taskTotal: 0, rests: [] }
const habit = {
  planId: 'p',
  frequency: 'daily',
  customDays: [],
  createdAt: '2026-01-01',
  logs: ['01', '02', '03'].map((day) => ({ date: `2026-03-${day}`, status: 'done' })),
}

// One task of 8 is 12.5 percent, rounded to 13. A habit created on 21 March owes the 10 days up to
// the 30th. With the rest, the plan runs 32 days to 1 April: 30 are owed, and the 3rd, done during
// the rest, makes 31.
test.each<[object, object[], object]>([
  [{ taskDone: 4, taskTotal: 10 }, [], { pct: 40, habitOwed: 0, weekOwed: 0 }],
  [{}, [], { pct: null }],
  [{ taskDone: 1, taskTotal: 8 }, [], { pct: 13 }],
  [{}, [habit], { pct: 10, habitDone: 3, habitOwed: 30, habitOwedToDate: 11, weekOwed: 7 }],
  [{}, [{ ...habit, createdAt: '2026-03-21' }], { habitOwed: 10, habitOwedToDate: 0 }],
  [
    {},
    [
      { ...habit, createdAt: '2026-05-01' },
      { ...habit, planId: null },
    ],
    { pct: null, habitCount: 1 },
  ],
  // Two days of rest are owed by nobody, but for the one that was done, and the plan ends two days later.
  [{ rests: [{ from: '2026-03-03', to: '2026-03-04' }] }, [habit], { habitDone: 3, habitOwed: 31 }],
  [{}, [{ ...habit, frequency: 'weekly' }], { weekDone: 0, weekOwed: 1 }],
])('%j with %j', (more, habits, progress) => {
  expect(planProgress({ ...plan, ...more }, habits as (typeof habit)[], TODAY)).toMatchObject(progress)
})

test('rests move the last day, and are read with care', () => {
  const rests = parseRests([
    { from: '2026-03-05', to: '2026-03-04' },
    { from: '2026-03-02', to: '2026-03-03', by: 7, more: 1 },
    { from: 'soon', to: 'then' },
    null,
  ])
  // Dropped are the entry that ends before it begins, the one without dates and the null. A `by`
  // that isn't a string goes, but its rest stays.
  expect(rests).toEqual([{ from: '2026-03-02', to: '2026-03-03' }])
  expect(planLastDay({ startDate: '2026-03-01', durationDays: 5, rests })).toBe('2026-03-07')
  expect(planLastDay({ startDate: '2026-03-01', durationDays: 0 })).toBe('2026-03-01')
  // The missed log gives way to a skipped one. The rest's second day adds none, since the span
  // ends on the 2nd.
  expect(withRestDays([{ date: '2026-03-02', status: 'missed' }], rests, '2026-03-02', '2026-03-02')).toEqual([
    { date: '2026-03-02', status: 'skipped' },
  ])
})
