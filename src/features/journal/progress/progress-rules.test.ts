/*
 * Checks the numbers of the progress screen against a fixed day, from pages built by their
 * distance to it. It covers streaks longer than what is loaded, pages still in the outbox, and the
 * counts by mood, month and words.
 */
import { shiftDay } from '@/core/days'
import { type ProgressPage, type ProgressPages, statsOf, withWaitingPages } from './progress-rules'

const TODAY = '2026-03-31'
const page = (ago: number, more: Partial<ProgressPage> = {}) => ({
  date: shiftDay(TODAY, -ago),
  mood: null,
  words: 0,
  ...more,
})
/**
 * By default the count equals the loaded pages, so nothing older is assumed on the server.
 */
const all = (pages: ProgressPage[], more: Partial<ProgressPages> = {}) => ({
  pages,
  count: pages.length,
  run: 0,
  longest: 0,
  ...more,
})

test('a run that began before the oldest page that is loaded is as long as the server says', () => {
  const year = Array.from({ length: 366 }, (_, ago) => page(ago))
  expect(statsOf(all(year, { count: 400, run: 400, longest: 400 }), TODAY)).toMatchObject({
    current: 400,
    longest: 400,
  })
  // Without the page of three days ago the run ends inside the loaded pages, at 3, and the 512 of
  // the server stays the longest.
  const broken = year.filter((_, ago) => ago !== 3)
  expect(statsOf(all(broken, { count: 400, run: 3, longest: 512 }), TODAY)).toMatchObject({ current: 3, longest: 512 })
})

test('pages that wait on the phone count, each once', () => {
  const waiting = [0, 1].map((ago) => ({
    kind: 'diary_page',
    key: shiftDay(TODAY, -ago),
    data: { page: { content: '<p>By the river</p><p>again</p>', mood: 'happy' } },
  }))
  // Yesterday is both stored and waiting: its 90 words give way to the 4 that wait, so the total
  // is 4 + 4 + 1 = 9 and the count rises by one only.
  const known = all([page(1, { words: 90 }), page(2, { words: 1 })], { run: 2, longest: 2 })
  const counted = withWaitingPages(known, waiting as never)
  expect([counted.count, statsOf(counted, TODAY)]).toMatchObject([3, { current: 3, longest: 3, totalWords: 9 }])
})

test('moods count by how they feel, and pages without a word lower no average', () => {
  // 30 days back is 1 March and 31 is 28 February, so two pages fall in this month. The unknown
  // mood still counts, the missing one does not. 11 words over two worded pages make 5.5, rounded
  // to 6.
  const stats = statsOf(
    all([
      page(0, { mood: 'happy', words: 7 }),
      page(30, { mood: 'loved', words: 4 }),
      page(31, { mood: 'a word of later', words: 0 }),
      page(40, { mood: 'tired' }),
      page(41),
    ]),
    TODAY,
  )
  expect(stats).toMatchObject({
    current: 1,
    thisMonth: 2,
    valenceCounts: { great: 2, good: 0, neutral: 1, low: 1, rough: 0 },
    valenceTotal: 4,
    totalWords: 11,
    avgWords: 6,
  })
})
