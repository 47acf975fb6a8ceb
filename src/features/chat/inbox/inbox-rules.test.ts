import { type Chat, callsFor, listed } from './inbox-rules'

const chat = (id: string, more: Partial<Chat> = {}): Chat => ({
  id,
  kind: 'circle',
  title: id,
  subtitle: 'circle',
  avatarUrl: null,
  avatarMark: null,
  peerId: null,
  username: null,
  last: null,
  lastAt: null,
  unread: 0,
  mentions: 0,
  muted: false,
  pinnedAt: null,
  isArchived: false,
  ...more,
})
const ids = (chats: Chat[]) => chats.map(({ id }) => id).join(' ')

test('pinned chats stand first, the oldest pin on top, then what was said last; archived ones are apart', () => {
  const all = [
    chat('quiet'),
    chat('old', { lastAt: '2026-05-01T08:00:00+00:00' }),
    chat('second', { pinnedAt: '2026-05-03T08:00:00+00:00', lastAt: '2026-05-09T08:00:00+00:00' }),
    chat('new', { lastAt: '2026-05-01T08:00:00.5+00:00' }),
    chat('first', { pinnedAt: '2026-05-02T08:00:00+00:00' }),
    chat('gone', { isArchived: true }),
  ]
  const { chats, archived } = listed(all, 'all')
  expect([ids(chats), ids(archived)]).toEqual(['first second new old quiet', 'gone'])
})

test('of a muted chat only what was meant for the person calls, and few chats are never filtered', () => {
  const all = [
    chat('said', { unread: 2 }),
    chat('muted', { unread: 2, muted: true }),
    chat('named', { unread: 2, muted: true, mentions: 1 }),
    chat('read', { kind: 'dm' }),
  ]
  expect(ids(all.filter(callsFor))).toBe('said named')
  expect(listed(all, 'unread')).toMatchObject({ filter: 'all', canFilter: false })
  const five = [...all, chat('fifth', { kind: 'dm' })]
  expect(ids(listed(five, 'unread').chats)).toBe('said named')
  expect(ids(listed(five, 'people').chats)).toBe('read fifth')
})
