import { arrivalLabel } from '@/features/letters/arrival-label'
import { ageOf, appealTarget, type NotificationItem, sentenceOf, targetFor } from './notice-rules'

const NOW = new Date('2026-03-10T12:00:00Z')
const later = (minutes: number) => new Date(NOW.getTime() + minutes * 60_000).toISOString()

const notice = (change: Partial<NotificationItem>): NotificationItem => ({
  id: '1',
  actorId: 'a1',
  actorName: 'Ann',
  actorUsername: 'ann',
  actorAvatarUrl: null,
  actorMark: null,
  type: 'other',
  targetType: null,
  targetId: null,
  summary: null,
  metadata: {},
  isRead: false,
  createdAt: null,
  ...change,
})

test.each<[leads: string | null, change: Partial<NotificationItem>]>([
  ['/u/ann', { type: 'friend_request', metadata: { url: '/friends' } }],
  ['/friends', { type: 'friend_request', actorUsername: null, metadata: { url: '/friends' } }],
  ['/streaks', { type: 'mutual_streak_broken', metadata: { url: '/notifications' } }],
  ['/review', { type: 'moderation_notice', metadata: { url: '/review', kind: 'removed' } }],
  [null, { metadata: { url: 'https://example.com' } }],
  [null, { metadata: { url: '//example.com' } }],
  ['/entry/e1', { type: 'letter_posted', metadata: { entry_id: 'e1' } }],
  ['/entry/t1', { targetId: 't1', metadata: { kind: 'diary_published' } }],
  ['/entry/t1', { targetId: 't1', metadata: { source: 'entry_reaction' } }],
  ['/entry/t1', { type: 'post_liked', targetType: 'post', targetId: 't1' }],
  [null, { type: 'post_liked', targetType: 'thought', targetId: 't1' }],
  ['/entry/..%2Fadmin', { metadata: { entry_id: '../admin' } }],
  ['/u/ann', { type: 'followed' }],
  [
    '/chat/c1?kind=dm&title=Ann%20%26%20Bo&peerId=a1&username=ann',
    { type: 'message_received', actorName: 'Ann & Bo', metadata: { conversation_id: 'c1' } },
  ],
  [null, { type: 'message_received' }],
  ['/team/v1', { type: 'group_invite', metadata: { vision_id: 'v1', circle_id: 'c1' } }],
  ['/circle/c1', { type: 'group_challenge_started', metadata: { circle_id: 'c1' } }],
  [null, { type: 'constructor', metadata: { conversation_id: 'c1' } }],
])('%s opens for %j', (leads, change) => expect(targetFor(notice(change))).toBe(leads))

const nobody = { actorId: null, actorName: null, actorUsername: null }

test.each<[says: string, change: Partial<NotificationItem>]>([
  ['reacted to your entry', { type: 'post_liked' }],
  ['Someone reacted to your entry', { type: 'post_liked', ...nobody }],
  ['You earned a new badge', { type: 'badge_earned', ...nobody }],
  ['sent you a notification', { type: 'constructor' }],
  ['finished Book the pool', { summary: ' ANN finished Book the pool ' }],
  ['Anna finished', { summary: 'Anna finished' }],
  [
    'posted you a letter. It arrives in about 2 hours.',
    { type: 'letter_posted', metadata: { deliver_at: later(120) } },
  ],
  [
    'posted you a card. It has arrived.',
    { type: 'letter_posted', summary: 'Ann posted you a card.', metadata: { deliver_at: later(-1) } },
  ],
  [
    'wrote to you, and the letter has arrived.',
    { type: 'letter_posted', summary: 'x', metadata: { kind: 'letter_arrived' } },
  ],
  ['A letter has arrived.', { type: 'letter_posted', ...nobody, metadata: { kind: 'letter_arrived' } }],
])('"%s" is said of %j', (says, change) => expect(sentenceOf(notice(change), NOW)).toBe(says))

test.each([
  ['now', -0.9],
  ['59m', -59.9],
  ['1h', -90],
  ['23h', -1439],
  ['6d', -6.9 * 1440],
  ['1w', -8 * 1440],
  ['now', 3],
])('%s is the age of a notice made %d minutes from now', (age, minutes) =>
  expect(ageOf(later(minutes), NOW.getTime())).toBe(age),
)

test.each([
  [-1, 'delivered'],
  [5.4, 'any minute now'],
  [59.4, 'in about 59 minutes'],
  [59.6, 'in about 1 hour'],
  [23.6 * 60, 'in about 1 day'],
  [60 * 60, 'in about 3 days'],
])('a letter due in %d minutes: %s', (minutes, label) => expect(arrivalLabel(later(minutes), NOW)).toBe(label))

test.each<[about: string | undefined, change: Partial<NotificationItem>]>([
  ['restriction r1', { type: 'restriction_notice', metadata: { restriction_id: 'r1', kind: 'timeout' } }],
  [undefined, { type: 'restriction_notice', metadata: { restriction_id: 'r1', kind: 'lifted' } }],
  ['thought t1', { type: 'moderation_notice', metadata: { kind: 'removed', target_type: 'thought', target_id: 't1' } }],
  [undefined, { type: 'moderation_notice', metadata: { kind: 'held', target_type: 'thought', target_id: 't1' } }],
  [undefined, { type: 'moderation_notice', metadata: { kind: 'removed', target_type: 'thought', target_id: 7 } }],
])('a second look at %s', (about, change) => {
  const found = appealTarget(notice(change))
  expect(found ? `${found.type} ${found.id}` : undefined).toBe(about)
})
