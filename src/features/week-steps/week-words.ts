import { dateWords } from '@/core/date-words'
import { mondayOf, shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'

// Weeks of steps begin on Monday, and are named by it.

export const sundayAfter = (monday: string): string => shiftDay(monday, 6)

export const isPastWeek = (monday: string, today: string): boolean => sundayAfter(monday) < today

export const inWeek = (day: string | null, monday: string): boolean =>
  day !== null && day >= monday && day <= sundayAfter(monday)

/** "This week", "Next week" and "Last week"; other weeks have no name. */
export function weekName(monday: string, today: string): string | null {
  const now = mondayOf(today)
  if (monday === now) return 'This week'
  if (monday === shiftDay(now, 7)) return 'Next week'
  return monday === shiftDay(now, -7) ? 'Last week' : null
}

/** "2 Mar to 8 Mar", as the phone writes dates. */
export const weekSpan = (monday: string): string =>
  `${dateWords(monday, 'date')} to ${dateWords(sundayAfter(monday), 'date')}`

/** "Mon", the same on every phone. */
export const shortWeekday = (day: string): string => (WEEKDAYS[weekdayOf(day)] ?? '').slice(0, 3)

/** The day for which a step is planned. */
export function plannedWord(day: string | null, today: string): string {
  if (day === null) return 'Any day'
  if (day === today) return 'Today'
  return day === shiftDay(today, 1) ? 'Tomorrow' : shortWeekday(day)
}

export type DayChoice = { label: string; date: string | null }

/** What is left of a week to plan a step for. */
export function dayChoices(monday: string, today: string): DayChoice[] {
  const days = [0, 1, 2, 3, 4, 5, 6].map((later) => shiftDay(monday, later)).filter((day) => day >= today)
  return [
    { label: 'Any day', date: null },
    ...days.map((date) => ({ label: date === today ? 'Today' : shortWeekday(date), date })),
  ]
}

/** Where a step goes that won't be done today: to tomorrow, or to any day once its week is over. */
export function dayAfterToday(step: { weekStart: string }, today: string): string | null {
  const tomorrow = shiftDay(today, 1)
  return inWeek(tomorrow, step.weekStart) ? tomorrow : null
}
