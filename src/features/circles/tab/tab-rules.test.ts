import type { MyCircle } from '../my-circles'
import { lastLine } from './chat-lines'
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

test('circles that wait come first', () => {
  const ticked = circle('ticked', { habit: { ...habit, mine: true } })
  const circles = [circle('away', { away: true }), circle('bare', { habit: null }), ticked, circle('waits')]
  expect(inTabOrder(circles, null).map(({ id }) => id)).toEqual(['waits', 'away', 'bare', 'ticked'])
})

test('then come chats that name the person, and the newest', () => {
  const chat = { last: 'Hi', unread: 1, mentions: 0, muted: false }
  const chats = new Map([
    ['old', { ...chat, at: '2026-05-01T08:00:00Z' }],
    ['named', { ...chat, at: '2026-04-01T08:00:00Z', mentions: 1 }],
    ['new', { ...chat, at: '2026-05-02T08:00:00+02:00' }],
  ])
  const circles = ['quiet', 'old', 'named', 'new'].map((id) => circle(id, { habit: null }))
  expect(inTabOrder([...circles, circle('waits')], chats).map(({ id }) => id)).toEqual([
    'waits',
    'named',
    'new',
    'old',
    'quiet',
  ])
})

test.each([
  ['Sara Malik', 's', ' See you ', null, 'Sara: See you'],
  ['Zoe', 'me', '', 'a.jpg', 'You: Photo'],
  ['Zoe', 'me', null, 'a.m4a', 'You: Voice note'],
  ['Sara', 's', '', 'a.pdf', 'Sara: File'],
  ['Sara', 's', '🎉 8!', 'a.jpg', 'Sara: 🎉 8!'],
  [null, null, 'Who is in?', null, 'Wendlow host: Who is in?'],
  [null, 's', 'Hi', null, 'Hi'],
  ['Sara', 's', ' ', null, null],
])('of %s (%s), who wrote "%s"', (last_sender_name, last_sender_id, last_body, last_media_url, line) => {
  expect(lastLine({ last_sender_name, last_sender_id, last_body, last_media_url }, 'me')).toBe(line)
})

test.each([
  ['the last one completes the day', {}, { mine: true, done: 2, streak: 5 }],
  ['others are still to come', { habit: { ...habit, total: 3 } }, { mine: true, done: 2, streak: 4 }],
  ['who is away is not counted', { away: true }, { mine: true, done: 1, streak: 4 }],
  ['twice is once', { habit: { ...habit, mine: true } }, { done: 1, streak: 4 }],
])('a tick where %s', (_case, words, expected) => {
  const before = circle('a', words)
  const ticked = withMyTick(before)
  expect(ticked.habit).toMatchObject(expected)
  if (!before.habit?.mine) expect(withMyTick(ticked, false)).toEqual(before)
})
