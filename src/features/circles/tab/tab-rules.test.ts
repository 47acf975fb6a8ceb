import type { MyCircle } from '../my-circles'
import { inTabOrder, withMyTick } from './tab-rules'

const habit = { id: 'h', name: 'Walk', total: 2, done: 1, mine: false, streak: 4 }
const circle = (id: string, words: Partial<MyCircle> = {}): MyCircle => ({
  id,
  name: id,
  kind: 'general',
  purpose: null,
  visibility: 'private',
  joinCode: 'ABCDEF',
  isOwner: false,
  memberCount: 2,
  answered: false,
  away: false,
  habit,
  ...words,
})

test('circles that wait come first, and one ticked just now keeps its place', () => {
  const ticked = circle('ticked', { habit: { ...habit, mine: true } })
  const circles = [circle('away', { away: true }), circle('bare', { habit: null }), ticked, circle('waits')]
  const ids = (here: string[]) => inTabOrder(circles, new Set(here)).map(({ id }) => id)
  expect(ids([])).toEqual(['waits', 'away', 'bare', 'ticked'])
  expect(ids(['ticked'])).toEqual(['ticked', 'waits', 'away', 'bare'])
})

test.each([
  ['the last one completes the day', {}, { mine: true, done: 2, streak: 5 }],
  ['others are still to come', { habit: { ...habit, total: 3 } }, { mine: true, done: 2, streak: 4 }],
  ['who is away is not counted', { away: true }, { mine: true, done: 1, streak: 4 }],
  ['twice is once', { habit: { ...habit, mine: true } }, { done: 1, streak: 4 }],
])('a tick where %s', (_case, words, expected) => {
  expect(withMyTick(circle('a', words)).habit).toMatchObject(expected)
})
