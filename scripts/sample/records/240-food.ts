import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { makeMeal } from '../pictures.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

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

/** From their packs: the figures of 100 g, and the grams of a serving. */
const OWN_FOODS = [
  { name: 'Lentil soup', brand: 'Homemade', kcal100: 70, protein100: 4.6, serving_g: 300 },
  { name: 'Granola', brand: 'Market stall', kcal100: 452, protein100: 10.4, carbs100: 58, fat100: 19, serving_g: 45 },
  { name: "Sana's chutney", kcal100: 148, serving_g: 20 },
]
const FAVOURITES = [
  ['2000000000002', 'Oat and honey bar', 'Trail Pantry', 448, 8.1, '1 bar (40 g)'],
  ['2000000000008', 'Greek yoghurt', 'Hill Dairy', 97, 9, '170 g'],
  ['2000000000035', 'Green tea', 'Quiet Leaf', 1, 0, '250 ml'],
]

/** Most meals of the last half year, the newest with a photo; favourites, and foods from their packs. */
export const fill: Fill = async (me, days) => {
  const rows = days.slice(-180).flatMap((local_date) =>
    Object.entries(FOODS).flatMap(([meal, foods]) => {
      const eaten = Date.parse(`${local_date}T${String(HOURS[meal]).padStart(2, '0')}:00:00Z`) < Date.now()
      if (!eaten || chance(local_date, meal) < 0.25) return []
      const [name, portion, kcal] = pick(foods, local_date, meal)
      return { user_id: me.id, local_date, meal, name, portion, kcal, source: 'manual' }
    }),
  )
  const newest = rows.at(-1)
  const photo_path = `${me.id}/${newest?.local_date}-${crypto.randomUUID()}.jpg`
  must(await me.client.storage.from('food-photos').upload(photo_path, await makeMeal(), { contentType: 'image/jpeg' }))
  await insertAll(
    me,
    'food_logs',
    rows.map((row) => ({ ...row, photo_path: row === newest ? photo_path : null })),
  )
  const hours = Object.entries(HOURS).map(([meal, hour]) => `when '${meal}' then ${hour}`)
  await dateRows(me, 'food_logs', `local_date + make_interval(hours => case meal ${hours.join(' ')} end)`)

  await insertAll(me, 'my_foods', OWN_FOODS)
  const favourites = FAVOURITES.map(([external_id, name, brand, kcal100, protein100, serving]) => ({
    fav_key: `id:${external_id}`,
    source: 'openfoodfacts',
    ...{ external_id, name, brand, kcal100, protein100, serving },
  }))
  await insertAll(me, 'food_favourites', favourites)
}
