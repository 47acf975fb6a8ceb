import { operate } from '../../../backend/testing'
import { isOpen, mostPicked, ranksPeople } from './poll-rules'

const NOON = Date.parse('2026-03-03T12:00:00Z')

test.each([
  [{ closedAt: null, closesAt: null }, true],
  [{ closedAt: '2026-03-01T12:00:00Z', closesAt: '2026-03-09T12:00:00Z' }, false],
  [{ closedAt: null, closesAt: '2026-03-03T12:00:00Z' }, false],
  [{ closedAt: null, closesAt: '2026-03-03T14:00:01+02:00' }, true],
  [{ closedAt: null, closesAt: 'soon' }, false],
])('%j is open: %s', (poll, right) => {
  expect(isOpen(poll, NOON)).toBe(right)
})

test('everything with the highest count is the most picked', () => {
  expect([[2, 2, 1], [0, 0], [null, 1], []].map(mostPicked)).toEqual([[0, 1], [], [1], []])
})

test.each([
  ['Who is the funniest?', [], true],
  ['Which cafe is best?', ['Sam Lee'], false],
  ['Is Sam the best cook?', ['Sam Lee'], true],
  ['Is Al the best cook?', ['Al B'], false],
  ['Is Zoé, the cook, the best?', ['ZOÉ Martin'], true],
  ['Who can stop by?', [], false],
  ['WHO is good-looking?', [], true],
  ['Who’s   the\nworst_driver?', [], true],
  ["Who's in for the top of the hill?", [], true],
  ['Which day suits most of us?', ['Lee'], false],
])('whether "%s" ranks people, here and on the server', async (question, names, right) => {
  const [server] = await operate<{ ranks: boolean }>('select private.ranks_people($1, $2) as ranks', [question, names])
  expect([ranksPeople(question, names), server?.ranks]).toEqual([right, right])
})
