import { shiftDay } from '@/core/days'

/**
 * Dates as the phone writes them. Its formatters are slow to make and not quick to ask, and a list asks at every row: so
 * each weekday and month is asked for once.
 */
const words = new Map<string, string>()

function word(key: string, day: string, options: Intl.DateTimeFormatOptions): string {
  let text = words.get(key)
  if (text === undefined) {
    text = new Date(`${day}T12:00:00`).toLocaleDateString(undefined, options)
    words.set(key, text)
  }
  return text
}

const weekdayOf = (day: string) => new Date(`${day}T12:00:00Z`).getUTCDay()

export function dayLabel(day: string, today: string): string {
  if (day === today) return 'Today'
  if (day === shiftDay(today, -1)) return 'Yesterday'
  return weekday(day)
}

export const weekday = (day: string): string => word(`weekday ${weekdayOf(day)}`, day, { weekday: 'long' })

/** "MAR". */
export const shortMonth = (day: string): string =>
  word(`short ${day.slice(5, 7)}`, day, { month: 'short' }).toLocaleUpperCase()

/** "March 2025", of "2025-03". */
export const monthAndYear = (month: string): string => word(month, `${month}-15`, { month: 'long', year: 'numeric' })
