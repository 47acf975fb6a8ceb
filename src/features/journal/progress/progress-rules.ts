/*
 * Turns the loaded pages into the numbers the progress screen shows. Waiting pages have to be
 * merged in first, since the statistics see only what they are given. Streaks and the count reach
 * beyond the loaded pages with the help of what the server says; the other numbers rest on the
 * loaded pages alone.
 */
import type { OutboxItem } from '@/core/data/outbox'
import { htmlToPreview } from '@/core/day/diary-text'
import { monthOf } from '@/core/days'
import { type MoodValence, moodValence } from '@/features/moods/mood-rules'
import { streakOf, waitingPages, withWaiting } from '../tab/journal-rules'

/**
 * The date is text with the year first, so comparing it as text sorts by time.
 */
export type ProgressPage = { date: string; mood: string | null; words: number }

/** The pages of the last year, newest first, and what the server knows of all of them. */
export type ProgressPages = { pages: ProgressPage[]; count: number; run: number; longest: number }

export type ProgressStats = {
  current: number
  longest: number
  thisMonth: number
  valenceCounts: Record<MoodValence, number>
  valenceTotal: number
  totalWords: number
  avgWords: number
  recent: ProgressPage[]
}

export const VALENCE_ORDER: MoodValence[] = ['great', 'good', 'neutral', 'low', 'rough']

const RECENT = 5

/** With the pages that wait on this phone to be sent. */
export function withWaitingPages(known: ProgressPages, outbox: readonly OutboxItem[]): ProgressPages {
  // Splitting an empty text gives one empty piece; the filter drops it, so such a page has 0
  // words, not 1.
  const waiting = waitingPages(outbox).map(({ key, data: { page } }) => ({
    date: key,
    mood: page.mood,
    words: htmlToPreview(page.content).split(' ').filter(Boolean).length,
  }))
  if (waiting.length === 0) return known
  const { pages, count } = known
  // The days grow only by dates that were not loaded, and that growth is added to the count below.
  const { days, run } = withWaiting({ days: pages, hasMore: count > pages.length, run: known.run }, outbox)
  // For a day that is both stored and waiting, the waiting page wins, as it holds what was written
  // on this phone.
  const all = [...pages.filter(({ date }) => !waiting.some((page) => page.date === date)), ...waiting]
  return {
    ...known,
    pages: all.sort((a, b) => (a.date < b.date ? 1 : -1)),
    count: count + days.length - pages.length,
    run,
  }
}

export function statsOf({ pages, count, run, longest }: ProgressPages, today: string): ProgressStats {
  const current = streakOf({ days: pages, hasMore: count > pages.length, run }, today)
  const valenceCounts: Record<MoodValence, number> = { great: 0, good: 0, neutral: 0, low: 0, rough: 0 }
  for (const { mood } of pages) {
    // A page without a mood gets no group, so the total can be lower than the number of pages.
    const valence = moodValence(mood)
    if (valence) valenceCounts[valence] += 1
  }
  const totalWords = pages.reduce((sum, { words }) => sum + words, 0)
  // Pages without words are left out of the average, and with none left it is 0 instead of a
  // division by zero.
  const worded = pages.filter(({ words }) => words > 0).length
  return {
    current,
    longest: Math.max(longest, current),
    thisMonth: pages.filter(({ date }) => monthOf(date) === monthOf(today)).length,
    valenceCounts,
    valenceTotal: Object.values(valenceCounts).reduce((sum, n) => sum + n, 0),
    totalWords,
    avgWords: worded === 0 ? 0 : Math.round(totalWords / worded),
    recent: pages.slice(0, RECENT),
  }
}
