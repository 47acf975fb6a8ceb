import { shiftDay } from '@/core/days'
import { habitCounts, habitRow } from '@/features/habit-rows/habit-today'
import { asksFirst, journalOf, type PageLine } from './today-rules'

const today = '2026-03-11' // A Wednesday.
const page = (date: string): PageLine => ({ date, mood: null, updated_at: null, preview: '' })
const pages = (...days: string[]): PageLine[] => days.map((day) => page(`2026-03-${day}`))
const all = (pages: PageLine[]) => ({ pages, count: pages.length })

test.each([
  [['11', '10', '09'], 3, false],
  [['10', '09'], 2, false],
  [['09', '08'], 0, true],
  [['11', '09'], 1, true],
  [[], 0, false],
])('pages on %s give a run of %d, and yesterday is open: %s', (days, streak, yesterdayOpen) => {
  expect(journalOf(all(pages(...days)), today, 0)).toMatchObject({ streak, yesterdayOpen })
})

test('a run goes on past the pages that are loaded', () => {
  const newest = Array.from({ length: 90 }, (_, back) => page(shiftDay(today, -back)))
  expect(journalOf({ pages: newest, count: 250 }, today, 200).streak).toBe(200)
  // One that ended within them is told by the pages alone.
  expect(journalOf({ pages: newest.slice(3), count: 250 }, today, 200).streak).toBe(0)
})

// Written over 'unknown', the phone had no copy of that day: its list of pages tells whether there was one.
test.each([null, 'unknown'])('a page that waits on this phone is written, over %s', (base) => {
  const data = { page: { content: '<p>In a tunnel</p>', mood: 'calm' }, base }
  const waits = { id: '', kind: 'diary_page', key: today, queuedAt: '', tries: 0, held: false, data }
  const journal = journalOf(all(pages('10', '09')), today, 2, [waits])
  expect(journal).toMatchObject({ streak: 3, count: 3, thisMonth: 3, page: { mood: 'calm', preview: 'In a tunnel' } })
  expect(journal.recent).toHaveLength(2)
})

test('a week has a letter and a colour for each day', () => {
  const written = [{ ...page('2026-03-11'), mood: 'calm' }, ...pages('08')]
  const { week, recent, page: todays } = journalOf(all(written), today, 0)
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
  expect([todays?.date, recent.length]).toEqual([today, 1])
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
