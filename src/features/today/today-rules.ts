import type { OutboxItem } from '@/core/data/outbox'
import { shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'
import { previewOf, streakOf, waitingPages, withWaiting } from '@/features/journal/tab/journal-rules'
import { moodColor } from '@/features/moods/mood-rules'

/** A diary page as Today knows it: its first words on one line, for the newest ones. */
export type PageLine = { date: string; mood: string | null; updated_at: string | null; preview: string }

export type WeekDay = { day: string; letter: string; isToday: boolean; written: boolean; color: string | null }

/** The last seven days, today last, each with its page's mood as a colour. */
export function weekOf(pages: readonly PageLine[], today: string): WeekDay[] {
  return [-6, -5, -4, -3, -2, -1, 0].map((back) => {
    const day = shiftDay(today, back)
    const page = pages.find(({ date }) => date === day)
    const letter = WEEKDAYS[weekdayOf(day)]?.charAt(0) ?? ''
    return { day, letter, isToday: back === 0, written: page !== undefined, color: moodColor(page?.mood) }
  })
}

export const pagesText = (count: number): string => (count === 1 ? '1 page' : `${count} pages`)

type Journal = { pages: readonly PageLine[]; count: number }

/** The pages that wait on this phone, as Today shows them. */
export const waitingLines = (outbox: readonly OutboxItem[]) =>
  waitingPages(outbox).map(({ key, data, queuedAt }) => {
    const { content, mood } = data.page
    return { date: key, mood, updated_at: queuedAt, preview: previewOf(content) }
  })

/** The server's pages, and over them those that wait on this phone. */
function withOutbox(pages: readonly PageLine[], outbox: readonly OutboxItem[]): readonly PageLine[] {
  const waiting = waitingLines(outbox)
  if (waiting.length === 0) return pages
  const others = pages.filter(({ date }) => !waiting.some((page) => page.date === date))
  return [...others, ...waiting].sort((a, b) => (a.date < b.date ? 1 : -1))
}

/**
 * What the newest pages tell, of `count` in all. `run` is the server's count of days in a row. What waits in the `outbox` is
 * written, whatever the server knows.
 */
export function journalOf(stored: Journal, today: string, run: number, outbox: readonly OutboxItem[] = []) {
  const pages = withOutbox(stored.pages, outbox)
  const known = withWaiting({ days: stored.pages, hasMore: stored.count > stored.pages.length, run }, outbox)
  const days = new Set(pages.map(({ date }) => date))
  const yesterday = shiftDay(today, -1)
  return {
    page: pages.find(({ date }) => date === today) ?? null,
    recent: pages.filter(({ date }) => date !== today).slice(0, 4),
    count: stored.count + known.days.length - stored.pages.length,
    streak: streakOf(known, today),
    thisMonth: pages.filter(({ date }) => date.startsWith(today.slice(0, 7))).length,
    /** The day that would join two runs can still be written. */
    yesterdayOpen: !days.has(yesterday) && days.has(shiftDay(today, -2)),
    week: weekOf(pages, today),
  }
}

type Newcomer = { display_name: string | null; created_at: string | null; journey_types: string[] | null }

/** What a person is asked for first: everybody their name, and newer accounts what brings them here. */
export function asksFirst(profile: Newcomer, since: string | null): 'onboarding' | 'profile' | null {
  if (!profile.display_name?.trim()) return 'onboarding'
  if (!since || profile.journey_types?.length || !profile.created_at) return null
  return Date.parse(profile.created_at) >= Date.parse(since) ? 'onboarding' : 'profile'
}
