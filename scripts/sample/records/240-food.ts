import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, pick } from '../writing.ts'

type Food = [name: string, portion: string | null, kcal: number | null]

const HOURS: Record<string, number> = { breakfast: 8, lunch: 13, snack: 16, dinner: 19 }
const FOODS: Record<string, Food[]> = {
  breakfast: [
    ['Oats with banana', '1 bowl', 320],
    ['Eggs and toast', '2 eggs', 350],
    ['Yoghurt', '150 g', 95],
    ['Paratha', null, null],
  ],
  lunch: [
    ['Lentil soup', '300 g', 210],
    ['Chicken and rice', '1 plate', 560],
    ['Cheese sandwich', '1', 380],
  ],
  snack: [
    ['Apple', '1', 80],
    ['Dates', '3', 70],
    ['Almonds', '30 g', 175],
  ],
  dinner: [
    ['Dal with roti', '1 bowl', 430],
    ['Pasta with vegetables', '250 g', 410],
    ['Fish and potatoes', '1 plate', 520],
  ],
}

/** Most meals of the last half year. */
export const fill: Fill = async (me, days) => {
  const rows = days.slice(-180).flatMap((local_date) =>
    Object.entries(FOODS).flatMap(([meal, foods]) => {
      const eaten = Date.parse(`${local_date}T${String(HOURS[meal]).padStart(2, '0')}:00:00Z`) < Date.now()
      if (!eaten || chance(local_date, meal) < 0.25) return []
      const [name, portion, kcal] = pick(foods, local_date, meal)
      return { user_id: me.id, local_date, meal, name, portion, kcal, source: 'manual' }
    }),
  )
  await insertAll(me, 'food_logs', rows)
  const hours = Object.entries(HOURS).map(([meal, hour]) => `when '${meal}' then ${hour}`)
  await dateRows(me, 'food_logs', `local_date + make_interval(hours => case meal ${hours.join(' ')} end)`)
}
