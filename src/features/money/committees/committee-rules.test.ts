/*
 * Pins the calendar rules of a committee: on which day a turn falls, which turn a day belongs to,
 * how the line about one's own turn reads, and what typed member counts become. Every day is
 * passed in, so no result depends on the clock.
 */
import { currentTurn, memberCount, membersText, turnDate, yourTurnLine } from './committee-rules'

const monthly = (startsOn: string) => ({ startsOn, every: 'month' as const, members: 5 })

// Turn 3 from 31 January is 31 March, not the 28th: it is counted from the start, not from the
// shortened February day.
test.each([
  ['2025-01-31', 'month', 2, '2025-02-28'],
  ['2025-01-31', 'month', 3, '2025-03-31'],
  ['2024-01-31', 'month', 2, '2024-02-29'],
  ['2025-11-30', 'month', 3, '2026-01-30'],
  ['2025-01-30', 'week', 3, '2025-02-13'],
] as const)('from %s every %s, turn %i falls on %s', (startsOn, every, turn, day) => {
  expect(turnDate({ startsOn, every }, turn)).toBe(day)
})

test('a committee waits for its start and stays at its last turn', () => {
  // With five members the last turn falls on 31 May, so 1 September still answers 5.
  const days = ['2025-01-30', '2025-01-31', '2025-02-27', '2025-02-28', '2025-03-31', '2025-09-01']
  expect(days.map((day) => currentTurn(monthly('2025-01-31'), day))).toEqual([0, 1, 1, 2, 3, 5])
})

test("one's turn tells its day and the pot, which can be hidden", () => {
  // 500,000 minor units times 6 members is 3,000,000, written as Rs 30,000.
  const committee = { ...monthly('2025-11-30'), members: 6, contributionMinor: 500_000, currency: 'PKR' }
  expect(yourTurnLine(committee, 3, '2025-12-05')).toBe('Your turn: 3rd, Fri 30 Jan 2026 · Rs 30,000')
  expect(yourTurnLine(committee, 1, '2025-12-05', () => 'Rs ••••')).toBe('Your turn: 1st, Sun 30 Nov · Rs ••••')
  expect(yourTurnLine({ ...committee, contributionMinor: 0 }, 2, '2025-12-05')).toBe('Your turn: 2nd, Tue 30 Dec')
})

test('members are typed in the digits of any script', () => {
  expect(['١٢', '6 people', '123', 'x'].map(membersText)).toEqual(['12', '6', '12', ''])
  expect(['', '1', '2', '60', '61'].map(memberCount)).toEqual([null, null, 2, 60, null])
})
