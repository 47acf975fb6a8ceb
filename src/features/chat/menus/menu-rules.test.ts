import { canStillEdit, choicesFor } from './menu-rules'

const SENT = '2026-05-01T09:00:00.000Z'
const at = Date.parse(SENT)
const DAY = 86_400_000

const own = {
  id: '1',
  userId: 'me',
  content: 'Hello',
  mediaUrl: null,
  viewOnce: false,
  viewedAt: null,
  replyToId: null,
  createdAt: SENT,
  editedAt: null,
  pinnedAt: null,
  reactions: [],
  row: {},
}
const member = { uid: 'me', kind: 'circle', role: 'member' } as const
const peer = { uid: 'me', kind: 'dm', role: 'member' } as const
const theirs = { ...own, userId: 'ann' }

test.each([
  ['own words in a circle', own, member, 0, 'react reply forward hide save edit unsend'],
  [
    'changed, a day later',
    { ...own, row: { edited_at: SENT } },
    member,
    DAY + 1,
    'react reply forward hide save history unsend',
  ],
  [
    'own words to one person, a year later',
    { ...own, row: { edited_at: SENT } },
    peer,
    365 * DAY,
    'react reply forward hide edit unsend',
  ],
  ['own words to somebody who is blocked', own, { ...peer, isBlocked: true }, 0, 'forward hide unsend'],
  ['a photo', { ...own, mediaUrl: 'me/1.jpg' }, peer, 0, 'react reply forward hide unsend'],
  ['a photo for one look', { ...theirs, mediaUrl: 'ann/1.jpg', viewOnce: true }, peer, 0, 'react reply hide report'],
  [
    "others' words, for an admin",
    theirs,
    { ...member, role: 'admin' as const },
    0,
    'react reply forward pin hide report save',
  ],
  ['on its way', { ...own, sending: 'under way' as const }, member, 0, ''],
  ['not gone out', { ...own, sending: 'failed' as const }, member, 0, 'again discard'],
])('%s', (_what, message, reader, later, choices) => {
  expect(choicesFor(message, reader, at + later).join(' ')).toBe(choices)
})

test('a message can be changed for a day, to the moment', () => {
  expect([canStillEdit(SENT, at + DAY), canStillEdit(SENT, at + DAY + 1), canStillEdit('', at)]).toEqual([
    true,
    false,
    false,
  ])
})
