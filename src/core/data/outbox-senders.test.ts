import { setFeatures } from '../joins'
import type { OutboxSender } from './outbox'
import { loadAhead } from './outbox-senders'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('code that did not come at first is asked for again until it is there', async () => {
  const load = jest.fn(async (): Promise<OutboxSender> => async () => ({ status: 'sent' }))
  load.mockRejectedValueOnce(new Error('No connection'))
  setFeatures({ joins: () => [{ senders: { page: load } }], daySources: async () => [] })
  loadAhead()
  const asked: number[] = []
  for (const ms of [10_000, 60_000, 600_000]) {
    await jest.advanceTimersByTimeAsync(ms)
    asked.push(load.mock.calls.length)
  }
  expect(asked).toEqual([1, 2, 2])
})
