import { HOST_ID } from '@/features/circles/host/host-rules'
import { makeMarks } from './read-marks'
import { messageOf } from './rows'
import { meantFor, unreadAt } from './unread'

jest.mock('@/platform/app-state', () => ({ onAppState: () => () => {}, isInFront: () => true }))

const at = (minute: number) => `2026-05-01T10:${String(minute).padStart(2, '0')}:00.5+00:00`
const said = (minute: number, user_id: string | null, content = '', more: object = {}) =>
  messageOf({ id: `m${minute}`, user_id, content, created_at: at(minute), ...more })

test('new is what others had written when the chat was opened, not what came while one watched', () => {
  const messages = [said(1, 'ann'), said(2, 'ann'), said(3, 'me'), said(4, null), said(5, 'ben'), said(6, 'ann')]
  expect(messages[3]?.userId).toBe(HOST_ID)
  const ids = (readAt: string | null) => unreadAt(messages, 'me', { readAt, newest: at(5) }).map(({ id }) => id)
  expect(ids(at(1))).toEqual(['m2', 'm5'])
  expect(ids(null)).toEqual([])
})

test('of many, those that name or answer somebody are theirs', () => {
  const many = Array.from({ length: 8 }, (_, n) => said(n + 2, 'ann', n === 3 ? 'Hey @Me_1!' : 'x'))
  const answer = said(20, 'ann', 'Yes', { reply_to_message_id: 'm1' })
  const all = [said(1, 'me'), ...many, answer]
  const me = { uid: 'me', username: 'me_1' }
  expect(meantFor([...many, answer], all, me).map(({ id }) => id)).toEqual(['m5', 'm20'])
  expect(meantFor([...many.slice(2), answer], all, me)).toEqual([])
})

describe('marks', () => {
  beforeEach(() => jest.useFakeTimers())
  afterEach(() => jest.useRealTimers())
  const key = { uid: 'me', kind: 'dm', id: 'chat', channelId: null } as const

  test('what stands there counts at once, what follows in one go, and what was seen last when one leaves', async () => {
    const mark = jest.fn().mockResolvedValue(true)
    const marks = makeMarks(key, mark)
    const until = () => mark.mock.calls.map(([, newest]) => newest)
    marks.saw(at(1))
    expect(until()).toEqual([at(1)])
    marks.saw(at(2))
    await jest.advanceTimersByTimeAsync(1000)
    marks.saw(at(3))
    await jest.advanceTimersByTimeAsync(1000)
    expect(until()).toEqual([at(1)])
    await jest.advanceTimersByTimeAsync(300)
    expect(until()).toEqual([at(1), at(3)])
    marks.saw(at(4))
    marks.leave()
    expect(until()).toEqual([at(1), at(3), at(4)])
    marks.leave()
    marks.saw(at(4))
    await jest.advanceTimersByTimeAsync(2000)
    expect(mark).toHaveBeenCalledTimes(3)
  })

  test('a mark that failed goes out with the next look', async () => {
    const mark = jest.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
    const marks = makeMarks(key, mark)
    marks.saw(at(1))
    await jest.advanceTimersByTimeAsync(0)
    marks.saw(at(1))
    await jest.advanceTimersByTimeAsync(2000)
    expect(mark).toHaveBeenCalledTimes(2)
  })

  test('what was read over a line that broke counts as read, also after the chat was left', async () => {
    const mark = jest.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(false).mockResolvedValue(true)
    const marks = makeMarks(key, mark)
    marks.saw(at(1))
    await jest.advanceTimersByTimeAsync(0)
    marks.leave()
    await jest.advanceTimersByTimeAsync(60_000)
    expect(mark.mock.calls).toEqual(Array(3).fill([key, at(1)]))
  })
})
