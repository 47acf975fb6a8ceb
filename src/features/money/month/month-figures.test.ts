/*
 * Pins how the month's figures are worked out from plain entries, without a screen or a store.
 * Entries come from one small builder, so a case spells out just what matters to it.
 */
import type { MoneyEntryRecord } from '../records'
import { byDay, latelyFrom, monthFigures, ofMonth, withEntry } from './month-figures'

/**
 * createdAt takes the id, so of two entries on one day the higher id counts as newer.
 */
const entry = (id: string, localDate: string, amountMinor: number, more: Partial<MoneyEntryRecord> = {}) =>
  ({
    id,
    localDate,
    amountMinor,
    kind: 'spent',
    currency: 'EUR',
    category: 'food',
    createdAt: id,
    ...more,
  }) as MoneyEntryRecord

// Sixty days win in the first two rows; from 31 August they reach just 2 July, so the month's
// start wins.
test.each([
  ['2026-03-31', '2026-01-30'],
  ['2026-03-01', '2025-12-31'],
  ['2026-08-31', '2026-07-01'],
])('on %s the list reaches back to %s: last month whole, and the last weeks', (today, from) => {
  expect(latelyFrom(today)).toBe(from)
})

test('a month leads with the currency that was used most, and never adds two', () => {
  const march = [
    entry('4', '2026-03-09', 900, { currency: 'GBP' }),
    entry('3', '2026-03-09', 5000, { kind: 'received', currency: 'USD' }),
    entry('2', '2026-03-02', 250),
    entry('1', '2026-03-02', 750, { category: 'home' }),
  ]
  // GBP is chosen, yet EUR leads. The USD received stays out of the total, and home's share is 750
  // of 1000.
  expect(monthFigures(march, [entry('0', '2026-02-27', 400)], 'GBP')).toEqual({
    currency: 'EUR',
    total: 1000,
    before: 400,
    others: [{ currency: 'GBP', minor: 900 }],
    received: [{ currency: 'USD', minor: 5000 }],
    categories: [
      { category: 'home', minor: 750, count: 1, share: 0.75 },
      { category: 'food', minor: 250, count: 1, share: 0.25 },
    ],
  })
  expect(monthFigures([march[1] as MoneyEntryRecord], [], null)).toMatchObject({ currency: 'USD', total: 0 })
})

test('what was just written stands in its place once, on whichever day it is by now', () => {
  const before = [entry('2', '2026-03-09', 100), entry('1', '2026-03-02', 100)]
  // Entry 2 moves from 9 March to the 1st, and its old copy goes.
  const after = withEntry(withEntry(before, entry('3', '2026-03-05', 100)), entry('2', '2026-03-01', 120))
  expect(byDay(ofMonth(after, '2026-03')).map(({ id, entries }) => [id, entries.length])).toEqual([
    ['2026-03-05', 1],
    ['2026-03-02', 1],
    ['2026-03-01', 1],
  ])
})
