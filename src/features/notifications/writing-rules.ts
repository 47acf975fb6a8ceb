import { DAY_MS } from '@/core/days'
export const DEFAULT_HOUR = 20

const DAYS_AHEAD = 7

/** One for each day of a week. */
export const WRITING_LINES = [
  'Your page for today is open. One line is enough.',
  'What stayed with you today?',
  "A minute for today's page?",
  "Tonight's page is here whenever you are ready.",
  'What made you smile today?',
  'Write down one thing from today.',
  'How was today, in your own words?',
]

/** The line of a date's local day: another one each day, the same after a week. */
export function writingLine(date: Date): string {
  const day = Math.floor(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS)
  const length = WRITING_LINES.length
  return WRITING_LINES[((day % length) + length) % length] ?? ''
}

/** The moments of the next seven local days, today's only while it lies ahead. */
export function dailyMoments(hour: number, minute: number, now: Date): Date[] {
  const moments = Array.from(
    { length: DAYS_AHEAD },
    (_, days) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour, minute),
  )
  return moments.filter((at) => at > now)
}

function readNumber(stored: string | null, most: number, otherwise: number): number {
  const number = Number.parseInt(stored ?? '', 10)
  return number >= 0 && number <= most ? number : otherwise
}

/** An hour as it was stored; another one where that is none. */
export const readHour = (stored: string | null, otherwise = DEFAULT_HOUR): number => readNumber(stored, 23, otherwise)
export const readMinute = (stored: string | null): number => readNumber(stored, 59, 0)

/** "9 AM". */
export const formatHour = (hour: number): string => `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`
