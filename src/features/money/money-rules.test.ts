import { categoryFor, categoryIcon, paidWithChoices } from './categories'
import { monthCsv } from './month-file'
import type { MoneyEntryRecord, MoneyRule } from './records'
import { dueItems, dueOn, moneyWelcomeFor, ruleLine } from './repeat-rules'
import {
  againPairs,
  byCategory,
  daySentence,
  heavyDayLine,
  heavyDaySpend,
  mainCurrency,
  receivedSentence,
  topAmounts,
  totalsLine,
} from './totals'

const entry = (given: Partial<MoneyEntryRecord>): MoneyEntryRecord => ({
  id: 'e',
  localDate: '2026-03-10',
  kind: 'spent',
  amountMinor: 1000,
  currency: 'PKR',
  category: 'food',
  note: null,
  receiptPath: null,
  createdAt: '2026-03-10T10:00:00Z',
  paidWith: null,
  recurringId: null,
  dueOn: null,
  ...given,
})
const rule = (given: Partial<MoneyRule>): MoneyRule => ({
  id: 'r',
  amountMinor: 1000,
  currency: 'PKR',
  category: 'home',
  note: null,
  every: 'month',
  dayOfMonth: 31,
  weekday: null,
  startsOn: '2023-01-01',
  pausedAt: null,
  endedAt: null,
  ...given,
})

const spent = [
  entry({ amountMinor: 125000, note: '  lunch  ' }),
  entry({ amountMinor: 340, currency: 'GBP', category: 'fun' }),
  entry({ amountMinor: 1200, currency: 'USD', category: 'own' }),
  entry({ amountMinor: 900000, kind: 'received' }),
]
const own = [{ key: 'own', label: 'Cats', emoji: '🐈', custom: true }]

test('currencies are never added, and what comes in is no spending', () => {
  expect(totalsLine(spent)).toBe('Rs 1,250, $12 and £3.40')
  expect(receivedSentence(spent)).toBe('Received Rs 9,000')
  expect(totalsLine(spent.slice(3))).toBeNull()
  expect(byCategory([...spent, entry({ amountMinor: 375000, category: 'home' })], 'PKR')).toEqual([
    { category: 'home', minor: 375000, count: 1, share: 0.75 },
    { category: 'food', minor: 125000, count: 1, share: 0.25 },
  ])
  expect(mainCurrency([entry({ currency: 'USD' }), entry({}), entry({ currency: 'EUR' }), entry({})], 'JPY')).toBe(
    'PKR',
  )
  expect(mainCurrency(spent.slice(3), 'JPY')).toBe('JPY')
})

test('tells a day in a sentence', () => {
  expect(daySentence(spent.slice(0, 1))).toEqual({ text: 'Spent Rs 1,250 on Eating out', detail: 'lunch' })
  expect(daySentence([entry({ category: 'own' })], [], false)).toEqual({ text: 'Spent Rs 10', detail: null })
  expect(daySentence(spent, own)?.detail).toBe('Eating out, Fun, Cats')
  const five = ['food', 'bills', 'fun', 'home', 'gifts'].map((category) => entry({ category }))
  expect(daySentence(five)?.detail).toBe('Eating out, Bills, Fun and 2 more')
})

test('offers what is paid again and again', () => {
  const paid = [
    entry({ amountMinor: 500 }),
    entry({ amountMinor: 500, localDate: '2026-03-01' }),
    entry({ amountMinor: 700 }),
    entry({ amountMinor: 900, localDate: '2026-01-10' }),
    entry({ amountMinor: 900, localDate: '2026-01-09' }),
  ]
  expect(topAmounts(paid, 'food', '2026-03-10')).toEqual([
    { amountMinor: 500, currency: 'PKR', times: 2 },
    { amountMinor: 700, currency: 'PKR', times: 1 },
    { amountMinor: 900, currency: 'PKR', times: 1 },
  ])
  expect(topAmounts(paid, 'food', '2026-03-10', { n: 0 })).toEqual([])
  expect(
    topAmounts([entry({ currency: 'USD', createdAt: '2026-03-10T11:00:00Z' }), entry({})], 'food', '2026-03-10'),
  ).toEqual([{ amountMinor: 1000, currency: 'USD', times: 1 }])
  expect(againPairs(paid, 'PKR').map(({ amountMinor }) => amountMinor)).toEqual([500, 900])
})

test('compares hard days with the others only where there are enough of both', () => {
  const moods = Array.from({ length: 6 }, (_, at) => ({ date: `2026-03-0${at + 1}`, hard: at < 3 }))
  const costs = [
    entry({ localDate: '2026-03-01', amountMinor: 3000 }),
    entry({ localDate: '2026-03-05', amountMinor: 600 }),
  ]
  const figures = heavyDaySpend(costs, [...moods, { date: '2026-03-01', hard: false }], 'PKR')
  expect(figures && heavyDayLine(figures, 'PKR')).toBe(
    'On your 3 heavy days this month you spent about Rs 10 a day. On other days, about Rs 2.',
  )
  expect(heavyDaySpend(costs, moods.slice(1), 'PKR')).toBeNull()
})

test.each<[day: string, given: Partial<MoneyRule>, due: boolean]>([
  ['2024-02-29', {}, true],
  ['2023-02-28', {}, true],
  ['2024-02-28', {}, false],
  ['2026-03-31', {}, true],
  ['2026-03-31', { pausedAt: 'now' }, false],
  ['2026-03-31', { startsOn: '2026-04-01' }, false],
  ['2026-03-10', { every: 'week', weekday: 2, dayOfMonth: null }, true],
  ['2026-03-10', { every: 'week', weekday: 3, dayOfMonth: null }, false],
])('on %s %j is due: %s', (day, given, due) => {
  expect(dueOn(rule(given), day)).toBe(due)
})

test('rent that was paid two days late is not asked for again', () => {
  const rent = rule({ dayOfMonth: 1 })
  const paid = entry({ recurringId: 'r', dueOn: '2026-03-01', localDate: '2026-03-03' })
  expect(dueItems([rent], [], [], '2026-03-04')).toEqual([{ rule: rent, date: '2026-03-01' }])
  expect(dueItems([rent], [paid], [], '2026-03-04')).toEqual([])
  expect(dueItems([rent], [], [{ recurringId: 'r', localDate: '2026-03-01' }], '2026-03-04')).toEqual([])
})

test('says when something repeats', () => {
  const days = [1, 2, 3, 4, 11, 12, 13, 21, 22, 31]
  expect(days.map((dayOfMonth) => ruleLine(rule({ dayOfMonth })).split(' ').at(-1)).join()).toBe(
    '1st,2nd,3rd,4th,11th,12th,13th,21st,22nd,31st',
  )
  expect(ruleLine(rule({ every: 'week', weekday: 1 }))).toBe('Every week on Monday')
})

test('welcomes back after a week without an entry', () => {
  expect(moneyWelcomeFor(['2026-03-01', '2026-02-01'], '2026-03-09')).toBe('2026-03-01')
  expect(moneyWelcomeFor(['2026-03-02'], '2026-03-09')).toBeNull()
  expect(moneyWelcomeFor(['2026-03-01', '2026-03-09'], '2026-03-09')).toBeNull()
})

test('writes the month file', () => {
  const month = [
    entry({
      localDate: '2026-03-11',
      amountMinor: 1250,
      category: 'own',
      paidWith: 'jazzcash',
      note: 'tea, "chai"\ntoo',
    }),
    entry({ kind: 'received', amountMinor: 500000 }),
  ]
  expect(monthCsv(month, own)).toBe(
    'date,kind,amount,currency,category,paid_with,note\n' +
      '2026-03-10,received,5000,PKR,Eating out,,\n' +
      '2026-03-11,spent,12.50,PKR,Cats,JazzCash,"tea, ""chai"" too"\n',
  )
})

test('an own category that is gone is called "Other"', () => {
  expect(categoryFor('own')).toEqual({ key: 'own', label: 'Other', emoji: '✨' })
  expect(categoryIcon('own')).toBeNull()
  expect(paidWithChoices('pkr')).toHaveLength(6)
  expect(paidWithChoices('USD').map(({ label }) => label)).toEqual(['Cash', 'Card', 'Bank transfer', 'Other'])
})
