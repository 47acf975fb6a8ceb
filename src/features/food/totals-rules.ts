import type { Figures } from './food-hit'

export type DayTotals = {
  kcal: number
  protein: number
  carbs: number
  fat: number
  /** How many entries have a calorie figure, of how many there are. */
  counted: number
  total: number
}

export const entriesForMeal = <T extends { meal: string }>(entries: T[], meal: string): T[] =>
  entries.filter((entry) => entry.meal === meal)

/** Of a week's rows only the calories are loaded. */
export function dayTotals(entries: (Pick<Figures, 'kcal'> & Partial<Figures>)[]): DayTotals {
  const sum = (figure: keyof Figures) => Math.round(entries.reduce((all, entry) => all + (entry[figure] ?? 0), 0))
  return {
    kcal: sum('kcal'),
    protein: sum('protein_g'),
    carbs: sum('carbs_g'),
    fat: sum('fat_g'),
    counted: entries.filter(({ kcal }) => kcal !== null).length,
    total: entries.length,
  }
}

/** Says how much the calories of a day leave out; null when they are whole. */
export function totalsCaveat({ counted, total }: Pick<DayTotals, 'counted' | 'total'>, isToday = true): string | null {
  const missing = total - counted
  if (missing === 0) return null
  if (counted === 0) return `Nothing logged ${isToday ? 'today' : 'that day'} has a calorie figure`
  return `${missing} of ${total} items ${missing === 1 ? 'has' : 'have'} no calorie figure`
}
