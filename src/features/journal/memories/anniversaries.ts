import { daysBetween, monthOf, parseDay, shiftDay, shiftMonth } from '@/core/days'

/** An earlier day that today recalls. */
export type Anniversary = {
  date: string
  /** "A year ago today" */
  label: string
  /** The higher, the sooner it is chosen. */
  weight: number
}

const YEARS = 5

/** The same date in another month; null where that month is too short for it. No other day is an anniversary. */
export const shiftMonths = (day: string, months: number): string | null =>
  parseDay(day) && parseDay(`${shiftMonth(monthOf(day), months)}-${day.slice(8)}`)

export const weekAgo = (day: string): string | null => parseDay(day) && shiftDay(day, -7)

/** Whoever is new has no older days yet: for them a week ago counts too. */
export function inFirstMonth(today: string, joinedOn: string | null): boolean {
  const days = daysBetween(joinedOn ?? '', today)
  return days >= 7 && days <= 30
}

/** The days that today recalls, the dearest first. */
export function anniversariesFor(today: string, years = YEARS, withWeek = false): Anniversary[] {
  const back: [months: number, label: string, weight: number][] = [
    ...Array.from({ length: years }, (_, n): [number, string, number] => [
      12 * (n + 1),
      n === 0 ? 'A year ago today' : `${n + 1} years ago today`,
      999 - n,
    ]),
    [6, 'Six months ago', 6],
    [3, 'Three months ago', 3],
    [1, 'A month ago', 1],
  ]
  const found = back.map(([months, label, weight]) => ({ date: shiftMonths(today, -months), label, weight }))
  if (withWeek) found.push({ date: weekAgo(today), label: 'A week ago', weight: 0 })
  return found.filter((day): day is Anniversary => day.date !== null)
}
