import type { DayItem, DayKind } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { loadDayItems, sourcesOfDay } from './day-items'

const line = (kind: DayKind, id: string): DayItem => ({ id, kind, at: null, emoji: '', text: id })

const source = (key: string, kind: DayKind, wait: number, fails = false): DaySource => ({
  key,
  kind,
  tables: ['habits'],
  load: async () => {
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
    tables: ['habits'],
    load: () => {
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
  expect([items.length, failed]).toEqual([2, []])
})

test('every source is silent where the server lacks its tables, and fails for any other reason', async () => {
  const answer = (status: number, code: string) => async () =>
    new Response(JSON.stringify({ code, message: code }), { status })
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation(answer(404, 'PGRST205'))
  expect(await loadDayItems('ann', '2026-03-10')).toEqual({ items: [], failed: [] })
  request.mockImplementation(answer(500, 'XX000'))
  expect((await loadDayItems('ann', '2026-03-10')).failed).toEqual((await sourcesOfDay()).map(({ key }) => key))
  request.mockRestore()
})
