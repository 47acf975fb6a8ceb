import { byPerson, type OweRecord, openTotals } from './owe-rules'

const note = (
  person: string,
  direction: OweRecord['direction'],
  amountMinor: number,
  currency = 'PKR',
  settledOn: string | null = null,
): OweRecord => ({ id: '', person, direction, amountMinor, currency, note: null, localDate: '2026-03-10', settledOn })

test('two currencies are never added, a person is one however they are written, and what is settled is over', () => {
  const notes = [
    note('Ali ', 'lent', 100_000),
    note('ali', 'borrowed', 30_000),
    note('Nida', 'lent', 90_000, 'USD'),
    note('Omar', 'lent', 5000),
    note('omar', 'borrowed', 5000),
    note('Ali', 'lent', 900_000, 'PKR', '2026-03-11'),
  ]
  expect(openTotals(notes)).toEqual([
    { currency: 'PKR', lent: 105_000, borrowed: 35_000 },
    { currency: 'USD', lent: 90_000, borrowed: 0 },
  ])
  expect(byPerson(notes)).toEqual([
    { person: 'Nida', currency: 'USD', netMinor: 90_000 },
    { person: 'Ali', currency: 'PKR', netMinor: 70_000 },
  ])
  expect(byPerson(notes.slice(-1))).toEqual([])
})
