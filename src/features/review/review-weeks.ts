import { dateWords } from '@/core/date-words'
import { mondayOf, shiftDay, weekdayOf } from '@/core/days'

/** The Monday of the week to look back on: the one that ends from Friday on, and the last one before that. */
export function reviewedWeek(day: string): string {
  const monday = mondayOf(day)
  return [5, 6, 0].includes(weekdayOf(day)) ? monday : shiftDay(monday, -7)
}

/** "2 Mar to 8 Mar". */
export const weekLabel = (monday: string): string =>
  `${dateWords(monday, 'date')} to ${dateWords(shiftDay(monday, 6), 'date')}`
