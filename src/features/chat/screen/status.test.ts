import { timeWords } from '@/core/date-words'
import { circleStatus, peerStatus } from './status'

const now = Date.parse('2026-05-01T12:00:00Z')
const ago = (minutes: number) => now - minutes * 60_000
const two = { isTyping: false, isHere: false, leftAt: null, username: 'ann' }

test.each([
  [{ ...two, isTyping: true, isHere: true }, 'typing…'],
  [{ ...two, isHere: true, leftAt: ago(3) }, 'online'],
  [{ ...two, leftAt: ago(0.9) }, 'last seen just now'],
  [{ ...two, leftAt: ago(59.9) }, 'last seen 59m ago'],
  [{ ...two, leftAt: ago(60) }, `last seen ${timeWords(new Date(ago(60)))}`],
  [two, '@ann'],
  [{ ...two, username: null }, ''],
])('%j is told as "%s"', (given, words) => expect(peerStatus(given, now)).toBe(words))

test.each([
  ['Sara', 4, 1, 'Sara is typing…'],
  [null, 4, 1, '4 members · 1 checked in today'],
  [null, 1, null, '1 member'],
  [null, 0, null, ''],
])('while %s types, %i members of whom %s are done are told as "%s"', (typist, members, done, words) =>
  expect(circleStatus(typist, members, done)).toBe(words),
)
