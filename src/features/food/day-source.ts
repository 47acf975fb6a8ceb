import type { DaySource } from '@/core/day/day-source'
import { type DayFood, mealLines } from './day-line-rules'

type Rows = { food_logs: DayFood[]; body_prefs?: { show_calories: boolean } | null }

/** A day's meals. */
export default {
  key: 'food',
  kind: 'meal',
  rows: {
    food_logs: {
      columns: ['id, meal, name, kcal, created_at, photo_path', 'id, meal, name, kcal, created_at'],
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
    body_prefs: { columns: 'show_calories' },
  },
  lines: ({ food_logs = [], body_prefs }: Rows, day) => mealLines(food_logs, day, body_prefs?.show_calories !== false),
} satisfies DaySource
