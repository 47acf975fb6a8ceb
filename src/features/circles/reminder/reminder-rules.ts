import { shiftDay } from '@/core/days'
import { type HabitTime, instantOf } from '@/features/habits/reminder-rules'

const DAYS_AHEAD = 7

export type Away = { from: string; until: string | null }

/** Of today and the six days after it, the moments at which the habit is still open and one isn't away. */
export function reminderMoments(time: HabitTime, today: string, doneToday: boolean, away: readonly Away[]): Date[] {
  const isAway = (day: string) => away.some(({ from, until }) => from <= day && (!until || until >= day))
  return Array.from({ length: DAYS_AHEAD }, (_, n) => shiftDay(today, n))
    .filter((day, n) => !(n === 0 && doneToday) && !isAway(day))
    .map((day) => instantOf(day, time))
}

/** "8 pm", "8:05 am". */
export function clockWord(hour: number, minute: number): string {
  const minutes = minute === 0 ? '' : `:${String(minute).padStart(2, '0')}`
  return `${hour % 12 || 12}${minutes} ${hour < 12 ? 'am' : 'pm'}`
}

/** A habit's name in the middle of a sentence: "read 10 pages", but "TV time". */
export const habitInSentence = (name: string): string =>
  name.trim().replace(/^[A-Z](?=[a-z])/, (first) => first.toLowerCase())
