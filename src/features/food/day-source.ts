import { backend } from '@/core/data/backend'
import type { DayItem } from '@/core/day/day-lines'
import { rowsOfDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { showCalories } from '@/features/health/show-calories'
import { type DayFood, mealLines } from './day-line-rules'

/** A day's meals. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const [foods, showsCalories] = await Promise.all([
    rowsOfDay<DayFood>(
      (columns) =>
        backend.from('food_logs').select(columns).eq('user_id', userId).eq('local_date', day).order('created_at'),
      'id, meal, name, kcal, created_at, photo_path',
      'id, meal, name, kcal, created_at',
    ),
    showCalories(userId),
  ])
  return mealLines(foods, day, showsCalories)
}

export default {
  key: 'food',
  kind: 'meal',
  load: loadDay,
  tables: ['food_logs'],
} satisfies DaySource
