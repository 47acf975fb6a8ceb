import { within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import { grouped } from '@/core/numbers'
import { MEALS } from './meal-rules'

export type DayFood = {
  id: string
  meal: string
  name: string
  kcal: number | null
  created_at: string
  /** Absent on an older server. */
  photo_path?: string | null
}

const LOOKS: Record<string, [label: string, emoji: string]> = {
  breakfast: ['Breakfast', '🍳'],
  lunch: ['Lunch', '🍛'],
  dinner: ['Dinner', '🍽️'],
  snack: ['Snacks', '🍎'],
}
const lookOf = (meal: string) => LOOKS[meal] ?? ['Food', '🍽️']

const NAMED = 4

/** "Breakfast: Oats, Egg · 420 kcal"; "counted" when some of the foods have no figure. */
export function mealLine(meal: string, foods: Pick<DayFood, 'name' | 'kcal'>[], showsCalories = true): string {
  const names = foods.map(({ name }) => within(name.trim())).filter(Boolean)
  const more = names.length > NAMED ? ` and ${names.length - NAMED} more` : ''
  const known = foods.flatMap(({ kcal }) => (kcal === null ? [] : [kcal]))
  const sum = grouped(known.reduce((total, kcal) => total + kcal, 0))
  const calories =
    showsCalories && known.length > 0 ? ` · ${sum} kcal${known.length < foods.length ? ' counted' : ''}` : ''
  return `${lookOf(meal)[0]}: ${names.slice(0, NAMED).join(', ')}${more}${calories}`
}

/** A line a meal, in the order of a day. */
export function mealLines(foods: DayFood[], day: string, showsCalories: boolean): DayItem[] {
  const isMeal = (meal: string) => (MEALS as readonly string[]).includes(meal)
  return [...MEALS, 'other'].flatMap((meal) => {
    const eaten = foods.filter((food) => (isMeal(food.meal) ? food.meal : 'other') === meal)
    const first = eaten[0]
    if (!first) return []
    return {
      id: `meal:${day}:${meal}`,
      kind: 'meal',
      at: first.created_at,
      emoji: lookOf(meal)[1],
      text: mealLine(meal, eaten, showsCalories),
      detail: eaten.some(({ photo_path }) => photo_path) ? '📷 With a photo' : null,
      href: `/food?date=${day}`,
    }
  })
}
