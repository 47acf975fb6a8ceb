import { dateNear, dateWords } from '@/core/date-words'
import { dayWord, shiftDay } from '@/core/days'
import { grouped } from '@/core/numbers'
import { lastDates, shortSteps } from '@/features/health/health-rules'
import type { Figures } from '../food-hit'
import { dayTotals } from '../totals-rules'

/** One thing eaten. */
export type FoodEntry = Figures & {
  id: string
  meal: string
  name: string
  brand: string | null
  portion: string | null
  image_url: string | null
  /** Absent on an older server. */
  photo_path?: string | null
}

export type FoodWeekDay = { date: string; kcal: number; counted: number; total: number }

/** The seven days that end on this one. */
export function weekOf(rows: { local_date: string; kcal: number | null }[], day: string): FoodWeekDay[] {
  return lastDates(7, day).map((date) => {
    const { kcal, counted, total } = dayTotals(rows.filter(({ local_date }) => local_date === date))
    return { date, kcal, counted, total }
  })
}

/** What a day of the week strip shows in its little room: "1k", "2.3k", "·". */
export function weekValue({ kcal, counted, total }: FoodWeekDay, showsCalories: boolean): string {
  if (total === 0 || !showsCalories) return '·'
  return counted === 0 ? '?' : shortSteps(kcal)
}

/** The same for somebody who hears it. */
export function weekWords({ kcal, counted, total }: FoodWeekDay, showsCalories: boolean): string {
  if (total === 0) return 'nothing logged'
  if (!showsCalories) return 'something logged'
  if (counted === 0) return 'no calorie figure'
  return `${grouped(kcal)} kcal${counted < total ? ' counted' : ''}`
}

/** "Today", "Yesterday", "Tue, 3 Mar". */
export const dayLabel = (day: string, today: string): string =>
  dayWord(day, today, (other) => dateNear(other, today, 'shortDay'))

/** Of a day, or of one of its meals. */
export const nothingWords = (isToday: boolean): string => (isToday ? 'Nothing yet' : 'Nothing logged')

/** When an earlier meal was, seen from the day that is shown: "yesterday", "Mon". */
export const whenWord = (day: string, shown: string): string =>
  day === shiftDay(shown, -1) ? 'yesterday' : dateWords(day, 'shortWeekday')

/** What stands below an entry's name. */
export const entryLine = ({ brand, portion, kcal }: FoodEntry, showsCalories: boolean): string =>
  [brand, portion, showsCalories && (kcal === null ? 'no calorie figure' : `${grouped(kcal)} kcal`)]
    .filter(Boolean)
    .join(' · ')
