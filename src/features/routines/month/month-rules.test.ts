import { besideLine, type MonthRows, monthDaysOf, monthText } from './month-rules'

const DAY = '2026-03-05'

const run = (id: string, done: number, fields: object = {}) => ({
  id,
  routine_id: 'r',
  local_date: DAY,
  started_at: `${DAY}T07:00:00Z`,
  finished_at: `${DAY}T07:30:00Z`,
  lighter: false,
  routine_run_steps: ['a', 'b'].slice(0, done).map((step_id) => ({ step_id, status: 'done', at: `${DAY}T07:10:00Z` })),
  ...fields,
})

const rows: MonthRows = {
  routines: [
    {
      id: 'r',
      name: 'Morning',
      emoji: '☕',
      part: 'morning',
      routine_steps: ['a', 'b'].map((id) => ({ id, days: [], archived_at: null })),
    },
  ],
  runs: [
    run('late', 1, { finished_at: `${DAY}T21:00:00Z`, routine_id: 'gone' }),
    run('early', 2),
    run('none', 0, { finished_at: null }),
    run('saturday', 1, { local_date: '2026-03-07', lighter: true }),
  ],
  skin: [{ localDate: DAY, feel: 4, tags: ['Calm', 'Smooth'], factors: ['Stress', 'Sun'] }],
  photoDays: [DAY, DAY, '2026-03-09'],
  nights: new Map([
    [DAY, 448],
    ['2026-03-08', 420],
  ]),
  moods: [{ date: DAY, mood: 'calm' }],
}

test("a day has its runs in the day's order, with its night beside them", () => {
  const days = monthDaysOf(rows)
  expect(days.map(({ date, runs }) => [date, runs.map(({ id }) => id)])).toEqual([
    [DAY, ['early', 'late']],
    ['2026-03-07', ['saturday']],
    ['2026-03-08', []],
    ['2026-03-09', []],
  ])
  expect(days.map(besideLine)).toEqual(['Slept 7.5 h · Mood: calm', '', 'Slept 7 h', ''])
})

test('a month as a text', () => {
  expect(monthText('2026-03', monthDaysOf(rows), ['mood'])).toBe(`Routines and skin, March 2026

Thu 5 Mar
Morning, all 2 steps
A routine, all 1 step
Skin felt good · calm, smooth
Around it: stress, sun
Took 2 skin photos
Slept 7.5 h
Mood: calm

Sat 7 Mar
Morning, the lighter version

Mon 9 Mar
Took a skin photo

Not in this copy, because it didn't load: mood.

From Wendlow. Private unless you share it.`)
  expect(monthText('2026-04', [])).toContain('\n\nNothing written down for this month.\n\n')
})
