import { backend } from '@/core/data/backend'
import { newPerson } from '../../../../backend/testing'
import { loadRestDays, markRestDay, unmarkRestDay } from './rest-days-store'
import { canRestToday, resolveDisplayTotal, runOf, weekDots, weekLine } from './steps-rules'

const TODAY = '2026-03-10'

test.each([
  [0, null, 500, 0, 'health_connect'],
  [3000, 5000, 400, 3000, 'health_connect'],
  [null, 4000, 500, 4500, 'live'],
  [null, null, 12, 12, 'live'],
  [null, 0, 0, 0, 'manual'],
  [null, null, 0, null, null],
])('the phone says %s, typed %s, felt %s: %s', (healthConnect, manual, liveSinceStart, total, source) =>
  expect(resolveDisplayTotal({ healthConnect, manual, liveSinceStart })).toEqual({ total, source }),
)

const series = (...values: (number | null)[]) =>
  values.map((value, at) => ({ date: `2026-03-${String(11 - values.length + at).padStart(2, '0')}`, value }))

test('each day of the week stands somehow to the goal', () => {
  const dots = weekDots(series(6000, 100, 200, null, 7000, null), 6000, ['2026-03-06', '2026-03-09'], TODAY)
  expect(dots.map(({ state }) => state)).toEqual(['unknown', 'met', 'rest', 'open', 'unknown', 'met', 'open'])
  expect(weekLine(dots)).toBe('2 of the last 7 days at your goal')
  expect(weekLine(weekDots(series(6000), 0, [], TODAY))).toBeNull()
})

test.each([
  ['a day without a number is passed over', series(9, 9, null, 9, 9), [], 4],
  ['today may still get there', series(9, 9, 1), [], 2],
  ['a day of rest ends nothing', series(9, 1, 9), ['2026-03-09'], 2],
  ['any other day below the goal does', series(9, 1, 9), [], 1],
])('a run: %s', (_, days, rests, run) => expect(runOf(days, 9, rests, TODAY)).toBe(run))

test.each([
  [['2026-03-04', '2026-03-07'], false],
  [['2026-03-03', '2026-03-08'], true],
  [[TODAY], false],
])('after rests on %j another today: %s', (rests, may) => expect(canRestToday(rests, TODAY)).toBe(may))

test('a day of rest is marked once and taken back once', async () => {
  const { email, password, id } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  expect([await markRestDay(id, TODAY), await markRestDay(id, TODAY)]).toEqual([null, null])
  expect(await loadRestDays(id, '2026-03-01')).toEqual([TODAY])
  expect(await loadRestDays(id, '2026-03-11')).toEqual([])
  expect(await unmarkRestDay(id, TODAY)).toBeNull()
  expect(await unmarkRestDay(id, TODAY)).toBe('Could not undo that. Check your connection and try again.')
})
