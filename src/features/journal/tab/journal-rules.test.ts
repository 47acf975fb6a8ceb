import type { OutboxItem } from '@/core/data/outbox'
import { shiftDay } from '@/core/days'
import {
  type JournalDay,
  type JournalPages,
  PAGE_SIZE,
  rowsOf,
  streakOf,
  toDay,
  withNewest,
  withOlder,
  withWaiting,
} from './journal-rules'

const TODAY = '2026-03-05'
const ago = (days: number) => shiftDay(TODAY, -days)

const page = (date: string, over: Partial<JournalDay> = {}): JournalDay => ({
  id: `id ${date}`,
  date,
  content: 'Words',
  mood: null,
  thumb: null,
  photoCount: 0,
  ...over,
})
const daysFrom = (from: number, count: number) => Array.from({ length: count }, (_, n) => page(ago(from + n)))
const waiting = (key: string, content: string): OutboxItem => ({
  id: key,
  kind: 'diary_page',
  key,
  queuedAt: '',
  tries: 0,
  held: false,
  data: { page: { content, mood: 'calm' } },
})

const pages = (days: JournalDay[], hasMore = false, run = 0): JournalPages => ({
  days,
  total: days.length,
  hasMore,
  run,
})

test.each([
  ['today and the two days before', [0, 1, 2], 3],
  ['a run that today may still go on', [1, 2, 4], 2],
  ['a long run that has ended', [2, 3, 4, 5], 0],
  ['nothing', [], 0],
])('the streak of %s', (_, days, streak) => {
  expect(streakOf(pages(days.map((n) => page(ago(n)))), TODAY)).toBe(streak)
})

test('a streak longer than what is loaded is the length that the server knows', () => {
  expect(streakOf(pages(daysFrom(0, 30), true, 412), TODAY)).toBe(412)
  // One that ends within the loaded pages is counted from them: they are newer than the answer about the person.
  expect(streakOf(pages([...daysFrom(0, 10), ...daysFrom(11, 20)], true, 9), TODAY)).toBe(10)
})

test('a day whose page waits on the phone counts, once', () => {
  const outbox = [waiting(TODAY, '<p>New</p>'), { ...waiting(ago(12), ''), held: true }]
  expect(streakOf(withWaiting(pages(daysFrom(1, 5)), outbox), TODAY)).toBe(6)
  expect(streakOf(withWaiting(pages(daysFrom(1, 30), true, 1200), outbox), TODAY)).toBe(1201)
  const stored = pages(daysFrom(0, 5))
  expect(withWaiting(stored, outbox)).toBe(stored)
  // What may lie there already isn't counted once more.
  const old = pages(daysFrom(0, 30), true, 30)
  expect(withWaiting(old, [waiting(ago(40), '')])).toMatchObject({ days: { length: 30 }, run: 30 })
})

test('the newest pages replace those on the screen, and what was scrolled to stays', () => {
  const shown = pages([...daysFrom(1, 30), ...daysFrom(31, 30)], true)
  const newest = pages(daysFrom(0, PAGE_SIZE), true)
  const merged = withNewest(shown, newest)
  expect(merged.days.map(({ date }) => date)).toEqual(daysFrom(0, 61).map(({ date }) => date))
  expect(withNewest(shown, pages(daysFrom(0, 3))).days).toHaveLength(3)
})

test('older pages join at the end, none of them twice, until a short answer', () => {
  const shown = withOlder(pages(daysFrom(0, 30), true), daysFrom(29, 30))
  expect([shown.days.length, shown.hasMore]).toEqual([59, true])
  expect(withOlder(shown, []).hasMore).toBe(false)
})

test('a page is listed by its first words, in plain text, and its first photo', () => {
  const stored = {
    id: 'a',
    date: TODAY,
    mood: 'calm',
    content: `<p>Tom &amp; I</p><p>${'walked '.repeat(900)}</p>`,
    journal_media: [
      { url: 'second', sort_order: 1 },
      { url: 'first', sort_order: null },
    ],
  }
  const day = toDay(stored)
  expect(day).toMatchObject({ thumb: 'first', photoCount: 2 })
  expect(day.content).toMatch(/^Tom & I walked walked/)
  expect(day.content).toHaveLength(280)
  expect(toDay({ ...stored, content: '<p> </p>', journal_media: [] })).toMatchObject({ content: '', thumb: null })
})

test('months have headings, and pages that wait on the phone stand in their place', () => {
  const days = [page('2026-01-02'), page('2025-12-31', { thumb: 'a.jpg', photoCount: 2 }), page('2025-01-05')]
  const outbox = [waiting('2025-12-31', '<p>New</p>'), waiting('2026-01-01', '<p>Alone</p>')]
  const rows = rowsOf(days, outbox)
  expect(rows.map(({ id, kind }) => `${kind} ${id}`)).toEqual([
    'month 2026-01',
    'page id 2026-01-02',
    'page waiting:2026-01-01',
    'month 2025-12',
    'photo id 2025-12-31',
    'month 2025-01',
    'page id 2025-01-05',
  ])
  expect(rows[4]).toMatchObject({ content: 'New', mood: 'calm', photoCount: 2, waiting: true })
})
