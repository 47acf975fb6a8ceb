/*
 * Checks the rules that give a message its media kind, its one-line text, its reaction groups, its
 * file name and icon, and whether it is meant for the reader. The first helper below fills in a
 * plain message by 'ann', so a case names only the fields it is about; the second makes the part
 * for a file that is still on the phone.
 */
import type { ChatMessage } from '../thread/chat-message'
import { fileFace, isForMe, mediaOf, messageLine, reactionGroups } from './message-rules'

const message = (parts: Partial<ChatMessage>): ChatMessage => ({
  id: '1',
  userId: 'ann',
  content: '',
  mediaUrl: null,
  viewOnce: false,
  viewedAt: null,
  replyToId: null,
  createdAt: '2026-05-01T09:00:00Z',
  editedAt: null,
  pinnedAt: null,
  reactions: [],
  row: {},
  ...parts,
})
const local = (kind: 'photo' | 'voice' | 'file') => ({ file: { kind, uri: 'blob:http://x/1', name: null } })

// Each row holds the changed fields, the expected media and the expected line. Words win over the
// media's label, and spaces around them are cut.
test.each([
  [{}, null, ''],
  [{ content: '  See you  ' }, null, 'See you'],
  [{ mediaUrl: 'a/1.jpg' }, 'photo', '📷 Photo'],
  [{ mediaUrl: 'a/1.jpg', content: 'The lake' }, 'photo', 'The lake'],
  [{ mediaUrl: 'a/1.m4a' }, 'voice', '🎤 Voice note'],
  [{ mediaUrl: 'a/1.pdf' }, 'file', '📎 File'],
  [{ mediaUrl: 'sticker:noto:1f600' }, 'rich', 'Sticker'],
  // A browser's own files have addresses without an ending.
  [local('photo'), 'photo', '📷 Photo'],
  [local('voice'), 'voice', '🎤 Voice note'],
  [local('file'), 'file', '📎 File'],
])('%j', (parts, media, line) => {
  expect([mediaOf(message(parts)), messageLine(message(parts))]).toEqual([media, line])
})

test('reactions stand in the order in which each emoji first came', () => {
  // The last 👍 joins the group that ben's began, so that group stays first and counts 2.
  const reactions = [
    { userId: 'ben', emoji: '👍' },
    { userId: 'ann', emoji: '🔥' },
    { userId: 'ann', emoji: '👍' },
  ]
  expect(reactionGroups(reactions, 'ann')).toEqual([
    { emoji: '👍', count: 2, mine: true },
    { emoji: '🔥', count: 1, mine: true },
  ])
  // Seen by ben, the same 🔥 is only ann's: the count stays 1 and `mine` turns false.
  expect(reactionGroups(reactions, 'ben')[1]).toEqual({ emoji: '🔥', count: 1, mine: false })
})

test('what names somebody or answers them is for them, but not their own words', () => {
  const mine = message({ userId: 'ben' })
  expect(isForMe(message({ content: 'Hi @River!' }), null, 'ben', 'river')).toBe(true)
  expect(isForMe(message({ content: 'Yes' }), mine, 'ben', 'river')).toBe(true)
  // Name and reply would both fit here; the writer's own id overrules them.
  expect(isForMe(message({ userId: 'ben', content: '@river' }), mine, 'ben', 'river')).toBe(false)
  // An empty username must match nothing, and a reply to eve isn't one to ben.
  expect(isForMe(message({ content: 'Yes' }), message({ userId: 'eve' }), 'ben', '')).toBe(false)
})

test('a file has its own name while it is on its way', () => {
  const file = { kind: 'file' as const, uri: 'blob:x', name: 'Plan.pdf' }
  expect(fileFace(message({ file }))).toEqual({ name: 'Plan.pdf', icon: 'document-text' })
  // Without a local file the name is the last part of the stored path, and its ending picks the
  // icon.
  expect(fileFace(message({ mediaUrl: 'a/17-4.xlsx' }))).toEqual({ name: '17-4.xlsx', icon: 'grid' })
})
