/*
 * Checks how a day's lines are gathered: their order, what counts as a failure, and which sources
 * are asked at all. Some tests hand in made-up sources, others take the registered ones. Where
 * failures of the server matter, `fetch` is replaced. The last test signs in a new person and lets
 * its requests through, so that it can count them.
 */
import { backend } from '@/core/data/backend'
import { type DayItem, type DayKind, dayKinds } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { newPerson } from '../../../backend/testing'
import { loadDayItems, sourcesOfDay } from './day-items'

const line = (kind: DayKind, id: string): DayItem => ({ id, kind, at: null, emoji: '', text: id })

/**
 * The waits make the answers arrive in another order than the sources stand in: `food` after 0 ms,
 * `letters` after 15, `habits` after 20.
 */
const source = (key: string, kind: DayKind, wait: number, fails = false): DaySource => ({
  key,
  kind,
  rows: {},
  lines: async () => {
    await new Promise((done) => setTimeout(done, wait))
    if (fails) throw new Error(key)
    return [line(kind, `${key}:1`), line(kind, `${key}:2`)]
  },
})

const sources: DaySource[] = [
  source('habits', 'habit', 20),
  source('letters', 'letter', 15, true),
  source('food', 'meal', 0),
  {
    key: 'money',
    kind: 'money',
    rows: {},
    // Throws while it is called, without ever returning a promise. `linesOf` calls the readers in
    // a `map` before `allSettled` has anything to catch, so `readDay` must turn this into a
    // rejection, or every other source's lines would be lost.
    lines: () => {
      throw new Error('before its first await')
    },
  },
]

test('lines and failures come in the order of the registry, whoever answers first', async () => {
  const { items, failed } = await loadDayItems('ann', '2026-03-10', [], sources)
  expect(items.map(({ id }) => id)).toEqual(['habits:1', 'habits:2', 'food:1', 'food:2'])
  expect(failed).toEqual(['letters', 'money'])
})

test('a kind that is left out is never asked for', async () => {
  const { items, failed } = await loadDayItems('ann', '2026-03-10', ['habit', 'letter', 'money'], sources)
  // The two lines are those of `food`. `letters` and `money` would have failed if asked, so the
  // empty list shows that they weren't.
  expect([items.length, failed]).toEqual([2, []])
})

test('every source fails when the server does, and is silent where it lacks the tables', async () => {
  // Builds a new response for each request, as the body of one can be read only once.
  const answer = (status: number, code: string) => async () =>
    new Response(JSON.stringify({ code, message: code }), { status })
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation(answer(500, 'XX000'))
  expect((await loadDayItems('ann', '2026-03-10')).failed).toEqual((await sourcesOfDay()).map(({ key }) => key))
  request.mockImplementation(answer(404, 'PGRST205'))
  expect(await loadDayItems('ann', '2026-03-10')).toEqual({ items: [], failed: [] })
  request.mockRestore()
})

test('the settings can name every kind that a day shows', async () => {
  const named = dayKinds().map(({ kind }) => kind)
  expect((await sourcesOfDay()).filter(({ kind }) => !named.includes(kind))).toEqual([])
  expect(new Set(named).size).toBe(named.length)
})

test('an older server tells what it has, and is asked for no more the next time', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await backend.from('fasts').insert({ local_date: '2026-03-10', started_at: new Date().toISOString() })
  // The id tells which table reached `lines`, and with how many rows.
  const told = (key: string, rows: DaySource['rows']): DaySource => ({
    key,
    kind: 'health',
    rows,
    lines: (found) => Object.keys(found).map((table) => line('health', `${key} ${table} ${found[table]?.length}`)),
  })
  // `fasts` has no `mood` here, so the second choice of columns brings the row. `pilgrimages`
  // doesn't exist, which gives neither a line nor a failure.
  const older = [
    told('newer column', { fasts: { columns: ['id, mood', 'id'], where: (day) => [['local_date', 'eq', day]] } }),
    told('no table', { pilgrimages: { columns: 'id' } }),
  ]
  const request = jest.spyOn(globalThis, 'fetch')
  const { items, failed } = await loadDayItems(me.id, '2026-03-10', [], older)
  expect([items.map(({ id }) => id), failed]).toEqual([['newer column fasts 1'], []])
  // Forgets the calls of the first load but keeps counting. What follows is one request, for the
  // `id` of `fasts`: the missing column and table aren't tried again.
  request.mockClear()
  await loadDayItems(me.id, '2026-03-10', [], older)
  expect(request).toHaveBeenCalledTimes(1)
  request.mockRestore()
})
