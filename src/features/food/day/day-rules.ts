import { dateWords } from '@/core/date-words'
import { dayWord, shiftDay } from '@/core/days'
import { grouped } from '@/core/numbers'
import { lastDates, shortSteps } from '@/features/health/health-rules'

/** One thing eaten. A figure that isn't known is null, never 0. */
export type FoodEntry = {
  id: string
  meal: string
  name: string
  brand: string | null
  portion: string | null
  kcal: number | null
  protein_g: number | null
  carbs_g: number | null
  fat_g: number | null
  image_url: string | null
  photo_path: string | null
}

type Figures = { kcal: number | null; protein_g?: number | null; carbs_g?: number | null; fat_g?: number | null }

export type DayTotals = {
  kcal: number
  protein: number
  carbs: number
  fat: number
  /** How many entries have a calorie figure, and how many there are. */
  counted: number
  total: number
}

export function dayTotals(entries: Figures[]): DayTotals {
  const sum = (figure: (entry: Figures) => number | null | undefined) =>
    Math.round(entries.reduce((total, entry) => total + (figure(entry) ?? 0), 0))
  return {
    kcal: sum(({ kcal }) => kcal),
    protein: sum(({ protein_g }) => protein_g),
    carbs: sum(({ carbs_g }) => carbs_g),
    fat: sum(({ fat_g }) => fat_g),
    counted: entries.filter(({ kcal }) => kcal !== null).length,
    total: entries.length,
  }
}

/** What the sum of calories leaves out; null when it leaves out nothing. */
export function totalsCaveat({ counted, total }: Pick<DayTotals, 'counted' | 'total'>): string | null {
  const missing = total - counted
  if (missing === 0) return null
  if (counted === 0) return 'Nothing logged today has a calorie figure'
  return `${missing} of ${total} items ${missing === 1 ? 'has' : 'have'} no calorie figure`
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
  return `${grouped(kcal)} kcal${counted < total ? ' counted' : ''}`
}

/** "Today", "Yesterday", "Tue, 3 Mar". */
export const dayLabel = (day: string, today: string): string =>
  dayWord(day, today, (other) => dateWords(other, 'shortDay'))

/** When an earlier meal was, seen from the day that is shown: "yesterday", "Mon". */
export const whenWord = (day: string, shown: string): string =>
  day === shiftDay(shown, -1) ? 'yesterday' : dateWords(day, 'shortWeekday')

/** What stands below an entry's name. */
export const entryLine = ({ brand, portion, kcal }: FoodEntry, showsCalories: boolean): string =>
  [brand, portion, showsCalories && (kcal === null ? 'no calorie figure' : `${grouped(kcal)} kcal`)]
    .filter(Boolean)
    .join(' · ')
