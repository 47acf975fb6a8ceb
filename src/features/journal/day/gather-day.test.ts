import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { gatherDay } from './gather-day'

const line = (id: string): DayItem => ({ id, kind: 'meal', at: null, emoji: '🍲', text: id })

/** Answers after so many milliseconds, or never. */
const source = (key: string, ms: number | null, fails = false): DaySource => ({
  key,
  kind: 'meal',
  rows: {},
  lines: () =>
    new Promise((done, refuse) => {
      if (ms !== null) setTimeout(() => (fails ? refuse(new Error(key)) : done([line(key)])), ms)
    }),
})

beforeEach(() => jest.useFakeTimers({ doNotFake: ['setImmediate'] }))
afterEach(() => jest.useRealTimers())

async function gather(sources: DaySource[]) {
  const told: string[][] = []
  const tell = (items: DayItem[]) => void told.push(items.map(({ id }) => id))
  const result = gatherDay('ann', '2026-03-05', [], tell, sources)
  const began = Date.now()
  const ended = result.then(() => Date.now() - began)
  await jest.advanceTimersByTimeAsync(10_000)
  const { items, failed } = await result
  return { told, items: items.map(({ id }) => id), failed, ms: await ended }
}

test('a day whose sources answer quickly is told once, when it is whole', async () => {
  const day = await gather([source('slower', 90), source('quick', 10), source('broken', 20, true)])
  expect(day).toEqual({ told: [], items: ['slower', 'quick'], failed: ['broken'], ms: 90 })
})

test('a silent source holds up no other, and counts as failed after eight seconds', async () => {
  const day = await gather([source('silent', null), source('slow', 2000), source('quick', 10)])
  expect(day.told).toEqual([['quick'], ['slow', 'quick'], ['slow', 'quick']])
  expect(day).toMatchObject({ items: ['slow', 'quick'], failed: ['silent'], ms: 8000 })
})
