/*
 * Checks the lines that the day source makes of stored rows, by handing rows straight to
 * source.lines. A helper builds an unfinished run with a chosen number of done steps, and each
 * case overrides only the fields it is about.
 */
import source from './day-source'

/**
 * A Wednesday, day 3 of the week, so of the two steps bound to a weekday only step 3 is asked.
 */
const DAY = '2026-03-04'

const run = (done: number, fields: object = {}) => ({
  id: 'run',
  routine_id: 'r',
  started_at: '2026-03-04T07:00:00Z',
  finished_at: null,
  lighter: false,
  routine_run_steps: Array.from({ length: done }, (_, n) => ({
    step_id: `${n}`,
    status: 'done',
    at: `2026-03-04T07:0${n}:30Z`,
  })),
  routines: {
    name: 'Morning',
    emoji: null,
    part: 'morning',
    routine_steps: [
      { id: '0', days: [], archived_at: DAY },
      { id: '3', days: [3], archived_at: null },
      { id: '4', days: [0], archived_at: null },
      { id: '5', days: [], archived_at: DAY },
    ],
  },
  ...fields,
})

test('a run is told with the steps that were asked or answered, and not before one is done', () => {
  const told = (...runs: ReturnType<typeof run>[]) => source.lines({ routine_runs: runs }, DAY)
  expect(told(run(0))).toEqual([])
  // Steps 0 and 1 count because they were answered, though one is archived and the other is gone
  // from the routine. Step 3 is asked today; 4 belongs to another day and 5 is archived, which
  // makes 2 of 3. The time is that of the last answer.
  expect(told(run(2))).toMatchObject([
    { emoji: '☀️', text: 'Morning, 2 of 3 steps', at: '2026-03-04T07:01:30Z', href: `/routine-run?id=r&date=${DAY}` },
  ])
  const finished = { finished_at: '2026-03-04T07:20:00Z' }
  // Being finished is enough to be told, even with no step done. Without its routine, the run
  // falls back to a general name and emoji.
  expect(told(run(0, { ...finished, routines: null }))).toMatchObject([{ emoji: '✨', text: 'A routine, started' }])
  expect(told(run(1, { ...finished, lighter: true }))).toMatchObject([
    { text: 'Morning, the lighter version', at: finished.finished_at },
  ])
})

test('a break is told on its first day', () => {
  const away = { id: 'a', kind: 'away', routine_id: null, created_at: DAY, routines: null }
  const lines = source.lines({ routine_away: [away, { ...away, kind: 'ramadan' }] }, DAY)
  expect(lines.map(({ text }) => text)).toEqual(['Routines paused while away', 'Ramadan reminder times on'])
})
