/*
 * Checks the mailbox rules against one fixed noon and a handful of letters, each named after the
 * state it is in. Times are given as hours from that noon, so every expectation can be worked out
 * from the fixtures without the real clock. Most tests share the same letters, so a change to one
 * of them can shift several results.
 */
import { letterDate } from '../letter-rules'
import type { ComingLetter, Letter } from '../letters-store'
import { addressLine, between, correspondents, filtered, lookIn, metaLine, sorted, travelLine } from './mailbox-rules'

/**
 * Months count from zero, so this is noon on 2 June, local time.
 */
const now = new Date(2025, 5, 2, 12, 0)
/**
 * Negative hours lie in the past: at(-24) is a day before the fixed noon.
 */
const at = (hours: number) => new Date(now.getTime() + hours * 3_600_000).toISOString()
/**
 * Just one person has a display name, so the tests cover both a shown name and the fall back to
 * the username.
 */
const person = (id: string) => ({ id, username: id, display_name: id === 'ann' ? 'Ann' : '', avatar_url: null })

/**
 * Unless told otherwise, a letter was written 30 hours ago, landed 24 hours ago and is still
 * unopened.
 */
const letter = (id: string, from: string, to: string | null, more: Partial<Letter> = {}): Letter => ({
  id,
  senderId: from,
  recipientId: to,
  sender: person(from),
  recipient: to ? person(to) : null,
  subject: null,
  opening: 'Dear you',
  words: 300,
  stationery: 'cream',
  stamp: 'lamp',
  sentAt: at(-30),
  deliverAt: at(-24),
  openedAt: null,
  shareToken: null,
  inReplyTo: null,
  ...more,
})

const LETTERS = [
  letter('travels', 'me', 'bo', { deliverAt: at(3), sentAt: at(-1) }),
  letter('sealed', 'ann', 'me', { deliverAt: at(-3) }),
  letter('past', 'me', 'me'),
  letter('read', 'ann', 'me', { openedAt: at(-5) }),
  letter('past read', 'me', 'me', { openedAt: at(-5) }),
  letter('landed', 'me', 'ann', { sentAt: at(-2), deliverAt: at(-1) }),
  letter('linked', 'me', null, { shareToken: 'f' }),
]
const ids = (letters: readonly Letter[]) => letters.map(({ id }) => id)

test('letters lie in the pile of what became of them', () => {
  // The expected ids also pin the order, which is that of the input. The unopened letter to
  // oneself lies in the inbox, while letters the person sent elsewhere count as read once they
  // land, whether or not they were opened.
  const piles = sorted(LETTERS, 'me', now)
  expect(ids(piles.inbox)).toEqual(['sealed', 'past'])
  expect(ids(piles.transit)).toEqual(['travels'])
  expect(ids(piles.read)).toEqual(['read', 'past read', 'landed', 'linked'])
  expect(ids(filtered(piles.read, 'me', 'received'))).toEqual(['read', 'past read'])
  expect(ids(filtered(piles.read, 'me', 'sent'))).toEqual(['landed', 'linked'])
})

test('a letter from somebody else has come when it can be read, whatever the clock says', () => {
  // This lands 36 seconds after noon, yet it is in the inbox already: for letters from others the
  // rule does not ask the clock.
  const early = letter('early', 'ann', 'me', { deliverAt: at(0.01) })
  expect(ids(sorted([early], 'me', now).inbox)).toEqual(['early'])
  // Due 3.6 seconds ago and still listed as coming, so the next look is 30 seconds away.
  const coming = { deliverAt: at(-0.001) } as ComingLetter
  expect(travelLine(coming.deliverAt, now)).toMatch(/arrives any minute now$/)
  expect(lookIn([coming], [], now.getTime())).toBe(30_000)
})

test('the next look is just after the next letter lands, if that is today', () => {
  // The nearest future landing is one hour off: 3,600,000 ms plus a margin of 1,500. The time
  // already past is ignored, seven hours exceeds the six hour limit, and an empty list gives null.
  expect(lookIn([{ deliverAt: at(2) } as ComingLetter], [at(1), at(-1)], now.getTime())).toBe(3_601_500)
  expect(lookIn([], [at(7)], now.getTime())).toBeNull()
  expect(lookIn([], [], now.getTime())).toBeNull()
})

test.each([
  ['past', `from you, written ${letterDate(at(-30))}`, '2 min read'],
  ['sealed', 'from Ann', '2 min read'],
  ['landed', 'to Ann', '2 min read'],
  ['linked', 'to a link', '2 min read · sent as a link'],
])('the card of a letter: %s', (id, address, meta) => {
  const one = LETTERS.find((other) => other.id === id) as Letter
  expect([addressLine(one, 'me'), metaLine(one, 'me', now)]).toEqual([address, meta])
})

test('who has left is named as such', () => {
  expect(addressLine(letter('a', 'me', null), 'me')).toBe('to someone who has left')
})

test('whom one writes with, and what went between the two', () => {
  // Letters to oneself and the one without a recipient count for nobody. The first place goes to a
  // letter written an hour ago, ahead of one written two hours ago.
  expect(correspondents(LETTERS, 'me').map(({ name, count }) => `${name} ${count}`)).toEqual(['bo 1', 'Ann 3'])
  // Received letters are placed by landing and own ones by writing: 24, 3 and 2 hours ago.
  expect(ids(between(LETTERS, 'me', 'ann'))).toEqual(['read', 'sealed', 'landed'])
})
