import { asksFirst, habitCounts, habitRow, journalOf, type PageLine } from './today-rules'

const today = '2026-03-11' // A Wednesday.
const pages = (...days: string[]): PageLine[] =>
  days.map((day) => ({ date: `2026-03-${day}`, mood: null, updated_at: null, preview: '' }))

test.each([
  [['11', '10', '09'], 3, false],
  [['10', '09'], 2, false],
  [['09', '08'], 0, true],
  [['11', '09'], 1, true],
  [[], 0, false],
])('pages on %s give a run of %d, and yesterday is open: %s', (days, streak, yesterdayOpen) => {
  expect(journalOf(pages(...days), today)).toMatchObject({ streak, yesterdayOpen })
})

test('a week has a letter and a colour for each day', () => {
  const { week, recent, page } = journalOf([{ ...pages('11')[0], mood: 'calm' } as PageLine, ...pages('08')], today)
  expect(week.map(({ letter }) => letter).join('')).toBe('TFSSMTW')
  expect(week.map(({ written, color }) => color ?? written)).toEqual([
    false,
    false,
    false,
    true,
    false,
    false,
    '#7BC5A0',
  ])
  expect([page?.date, recent.length]).toEqual([today, 1])
})

const habit = (frequency: string, ...logs: [day: string, status: string][]) => ({
  frequency,
  customDays: [1],
  logs: logs.map(([day, status]) => ({ date: `2026-03-${day}`, status })),
})

test.each([
  ['an open habit is owed', habit('daily'), 0, 1],
  ['a done one too', habit('daily', ['11', 'done']), 1, 1],
  ['a skipped one is not', habit('daily', ['11', 'skipped']), 0, 0],
  ['nor a day off', habit('custom_days'), 0, 0],
  ['until it is done all the same', habit('custom_days', ['11', 'done']), 1, 1],
  ['a weekly one kept on Monday is not', habit('weekly', ['09', 'done']), 0, 0],
  ['but one kept last week is', habit('weekly', ['07', 'done']), 0, 1],
])('%s', (_, one, done, owed) => expect(habitCounts([habitRow(one, today)])).toEqual({ done, owed }))

test.each([
  ['  ', '2020-01-01T00:00:00+00:00', ['calm'], 'onboarding'],
  ['Noor', '2026-11-09T00:00:00+00:00', [], 'onboarding'],
  ['Noor', '2026-11-08T23:59:59.9+00:00', [], 'profile'],
  ['Noor', '2026-11-10T00:00:00+00:00', ['calm'], null],
])('"%s" since %s with %s is asked for %s first', (display_name, created_at, journey_types, first) => {
  expect(asksFirst({ display_name, created_at, journey_types }, '2026-11-09T00:00:00Z')).toBe(first)
})
