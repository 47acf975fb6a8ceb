import { isToldOf, type OutboxItem } from '@/core/data/outbox'
import { parseDay } from '@/core/days'
import { type CheckinRow, waitingCheckins, withoutTakenBack } from '@/features/moods/checkin-store'
import { type MoodFamily, moodFamily } from '@/features/moods/mood-rules'
import { pickPrompt } from '@/features/moods/prompt-rules'
import type { QueuedDiaryPage } from '../page-store'
import type { DayPage } from './day-store'

/** The day that an address asks for: today for what is no day, and for one that hasn't come. */
export function askedDay(asked: string | undefined, today: string): string {
  const day = parseDay(asked)
  return day && day < today ? day : today
}

/** The page that waits on this phone to be sent, which is newer than the server's. */
export function waitingPage(outbox: OutboxItem[], date: string): DayPage | null {
  const item = outbox.find(({ kind, key, held }) => kind === 'diary_page' && key === date && !held)
  const page = (item?.data as QueuedDiaryPage | undefined)?.page
  return page ? { content: page.content, mood: page.mood } : null
}

export type DayCheckin = CheckinRow & {
  /** Waits on this phone, or was sent a moment ago. */
  waiting: boolean
  /** No answer has come, and the person is told. */
  willSync: boolean
}

/** The server's check-ins and those that it may not have had yet when they were read, in order of time. */
export function allCheckins(
  rows: CheckinRow[],
  unread: OutboxItem[],
  outbox: OutboxItem[],
  date: string,
): DayCheckin[] {
  const waiting = waitingCheckins(unread)
  const late = new Set(waitingCheckins(outbox.filter(isToldOf)).map(({ id }) => id))
  const waitingIds = new Set(waiting.map(({ id }) => id))
  const more = waiting.filter(({ id, local_date }) => local_date === date && !rows.some((row) => row.id === id))
  return [...withoutTakenBack(rows, unread), ...more]
    .map((row) => ({ ...row, waiting: waitingIds.has(row.id), willSync: late.has(row.id) }))
    .sort((a, b) => (a.at < b.at ? -1 : 1))
}

/** How the day felt: as the page says, else as the latest check-in does. */
export function dayFamily(page: DayPage | null, checkins: CheckinRow[]): MoodFamily | null {
  const latest = checkins.at(-1)
  return moodFamily(page?.mood ?? latest?.mood, latest?.energy)
}

/** The question that an empty page asks. A day that is over is looked back on from its evening. */
export const dayPrompt = (family: MoodFamily | null, date: string, now: Date | null): string =>
  pickPrompt(family, now ?? new Date(`${date}T20:00:00`))
