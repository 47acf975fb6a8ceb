import { store } from '@/platform/store'
import { shiftDay } from '../days'
import { forgetCopiesBut, forgetCopiesOf, isOffline, keepCopy, readCopy, savedWhen } from './copies'

test('only the newest copies of an index stay', async () => {
  const days = Array.from({ length: 15 }, (_, n) => `day:${shiftDay('2025-03-01', n)}`)
  await Promise.all(days.map((name) => keepCopy('ann', name, { name }, { name: 'day', keep: 14 })))
  await keepCopy('ann', 'day:2025-03-02', 'again', { name: 'day', keep: 14 })
  expect(await readCopy('ann', 'day:2025-03-01')).toBeNull()
  expect((await readCopy('ann', 'day:2025-03-02'))?.value).toBe('again')
  expect(await store.keys('wendlow:copy:ann:')).toHaveLength(15)

  await keepCopy('anna', 'today', 1)
  await forgetCopiesOf('ann')
  expect(await store.keys('wendlow:copy:ann')).toEqual(['wendlow:copy:anna:today'])
})

test('with a circle that somebody has left go its cards, its chat and its challenges, and no other', async () => {
  const [mine, left] = ['a0000000-0000-4000-8000-000000000001', 'a0000000-0000-4000-8000-000000000002']
  const index = { name: 'circle', keep: 40 }
  for (const id of [mine, left]) {
    await keepCopy('joy', `circle:${id}`, 1, index)
    for (const name of [`circle-answers:${id} 2025-03-01`, `chat:circle:${id}:general`]) await keepCopy('joy', name, 1)
    await keepCopy('joy', `challenge:of-${id === mine ? 'mine' : 'theirs'}`, 1, undefined, { of: `circle:${id}` })
  }
  // Opened from elsewhere: this circle's own page never was.
  const unseen = 'a0000000-0000-4000-8000-000000000003'
  await keepCopy('joy', 'challenge:unseen', 1, undefined, { of: `circle:${unseen}` })
  await forgetCopiesBut('joy', 'circle', [mine])
  const names = (await store.keys('wendlow:copy:joy:')).map((key) => key.slice('wendlow:copy:joy:'.length))
  const [answers, chat] = [`circle-answers:${mine} 2025-03-01`, `chat:circle:${mine}:general`]
  const parts = `circle:${mine}:index`
  expect(names.sort()).toEqual(['challenge:of-mine', chat, answers, `circle:${mine}`, parts, 'circle:index'].sort())
})

test('maps and sets come back as such', async () => {
  const value = { ticks: new Map([['a', { days: new Set([1, 2]) }]]), none: null }
  await keepCopy('eve', 'habits', value)
  expect((await readCopy('eve', 'habits'))?.value).toEqual(value)
})

test.each(['{"value":1}', 'null', 'not json'])('%s reads as no copy', async (text) => {
  await store.set('wendlow:copy:ben:today', text)
  expect(await readCopy('ben', 'today')).toBeNull()
})

test('nobody has no copies', async () => {
  await keepCopy('', 'today', 1)
  expect(await readCopy('', 'today')).toBeNull()
  expect(await store.keys('wendlow:copy::')).toEqual([])
})

test.each([
  [null, false],
  [{ status: 0, error: null }, false],
  [{ status: 0, error: { message: 'anything' } }, true],
  [{ error: { message: 'TypeError: Failed to fetch' } }, true],
  [{ error: { message: 'NetworkError when attempting' } }, true],
  [{ error: { message: 'The request Timed Out' } }, true],
  [{ status: 403, error: { message: 'permission denied' } }, false],
  [{ error: {} }, false],
])('%j is offline: %p', (result, offline) => {
  expect(isOffline(result)).toBe(offline)
})

test('a copy says when it was saved', () => {
  const now = new Date(2025, 2, 10, 9, 5)
  const words = (...at: [number, number, number, number, number]) => savedWhen(new Date(...at).toISOString(), now)
  expect(words(2025, 2, 10, 9, 5)).toMatch(/^at 9:05/)
  expect(words(2025, 2, 9, 23, 59)).toMatch(/^yesterday at 11:59/)
  expect(words(2025, 2, 3, 9, 5)).toMatch(/^on .*March.* at 9:05/)
})
