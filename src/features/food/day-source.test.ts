import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, shiftDay } from '@/core/days'
import { setShowCalories } from '@/features/health/show-calories'
import { newPerson } from '../../../backend/testing'
import { type DayFood, mealLine, mealLines } from './day-line-rules'
import source from './day-source'

const linesOf = (userId: string, day: string) => readDay(userId, day, [source])(source)

const day = '2026-03-10'
const foods = (...kcal: (number | null)[]) => kcal.map((each, place) => ({ name: ` Food ${place + 1}`, kcal: each }))

const cases: [meal: string, foods: ReturnType<typeof foods>, text: string, quiet: string][] = [
  ['breakfast', foods(800, 420.4), 'Breakfast: Food 1, Food 2 · 1,220 kcal', 'Breakfast: Food 1, Food 2'],
  ['snack', foods(null), 'Snacks: Food 1', 'Snacks: Food 1'],
  ['lunch', foods(0), 'Lunch: Food 1 · 0 kcal', 'Lunch: Food 1'],
  [
    'dinner',
    foods(100, 200, 300, null, null),
    'Dinner: Food 1, Food 2, Food 3, Food 4 and 1 more · 600 kcal counted',
    'Dinner: Food 1, Food 2, Food 3, Food 4 and 1 more',
  ],
  ['brunch', [{ name: 'Egg', kcal: null }], 'Food: Egg', 'Food: Egg'],
  // Else the figure would stand before the name.
  ['lunch', [{ name: 'دال', kcal: 450 }], 'Lunch: \u200e\u2068دال\u2069 · 450 kcal', 'Lunch: \u200e\u2068دال\u2069'],
]

test.each(cases)('%s', (meal, eaten, text, quiet) => {
  expect([mealLine(meal, eaten), mealLine(meal, eaten, false)]).toEqual([text, quiet])
})

test('meals stand in the order of a day, unknown ones together at its end', () => {
  const created_at = new Date(`${day}T12:00:00`).toISOString()
  const food = (meal: string, more: Partial<DayFood> = {}) => ({
    id: meal,
    meal,
    name: meal,
    kcal: null,
    created_at,
    ...more,
  })
  const eaten = [food('tea'), food('dinner'), food('supper', { photo_path: 'a.jpg' }), food('breakfast')]
  expect(mealLines(eaten, day, true)).toMatchObject([
    { id: `meal:${day}:breakfast`, at: created_at, detail: null },
    { id: `meal:${day}:dinner` },
    { id: `meal:${day}:other`, text: 'Food: tea, supper', detail: '📷 With a photo' },
  ])
})

test("a day's meals as the server has them", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const [today, yesterday] = [isoDay(new Date()), shiftDay(isoDay(new Date()), -1)]
  const egg = { meal: 'lunch', name: 'Egg', kcal: 80 }
  await backend.from('food_logs').insert([
    { ...egg, local_date: today },
    { ...egg, local_date: yesterday },
  ])
  expect(await linesOf(me.id, today)).toMatchObject([{ text: 'Lunch: Egg · 80 kcal', at: expect.any(String) }])
  await setShowCalories(me.id, false)
  // What was written down a day later has no time of that day.
  expect(await linesOf(me.id, yesterday)).toMatchObject([{ text: 'Lunch: Egg', at: null }])
})
