import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import { copyMeal, earlierMeals, loadRecentFoods, removeFoods, saveFood } from './food-store'
import { mealForHour, mealLabel, type RecentFood, rankRecentFoods } from './meal-rules'

const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

test('foods come back by how often they are eaten at this hour', async () => {
  const noon = new Date(`${today}T12:00:00`)
  const soup = { name: ' Soup ', portion: '300 g', kcal: 210, source: 'openfoodfacts' } as RecentFood
  expect(await saveFood(uid, { name: ' ' }, 'lunch', uuidv4())).toMatchObject({ why: 'refused' })
  const id = uuidv4()
  for (const _ of ['once', 'twice'])
    expect(await saveFood(uid, soup, 'lunch', id, noon)).toEqual({ state: 'ready', value: { id } })
  for (const meal of ['breakfast', 'dinner'] as const) await saveFood(uid, { name: 'Toast' }, meal, uuidv4(), noon)
  const foods = rankRecentFoods(await loadRecentFoods(uid), 'lunch')
  expect(foods).toMatchObject([
    { name: 'Soup', portion: '300 g', kcal: 210, source: 'openfoodfacts' },
    { name: 'Toast', portion: null, kcal: null, source: 'manual' },
  ])
})

test('an earlier meal is found, eaten again and taken back', async () => {
  const day = (n: number) => shiftDay(today, n)
  for (const name of ['Rice', 'Dal', 'Salad']) await saveFood(uid, { name }, 'lunch', uuidv4(), new Date(), day(-2))
  await saveFood(uid, { name: 'Old' }, 'lunch', uuidv4(), new Date(), day(-7))
  await saveFood(uid, { name: 'Older' }, 'dinner', uuidv4(), new Date(), day(-8))
  await saveFood(uid, { name: 'Photo' }, 'lunch', uuidv4(), new Date(), day(-1))
  expect(await earlierMeals(uid, today)).toEqual({ lunch: { date: day(-2) } })
  const copied = await copyMeal(uid, day(-2), 'lunch', today)
  expect(await copyMeal(uid, day(-2), 'lunch', today)).toEqual(copied)
  const copies = copied.state === 'ready' ? copied.value : []
  const { data } = await backend.from('food_logs').select('id, name').eq('local_date', today)
  expect(data).toHaveLength(3)
  expect(copies.map((copy) => data?.find((row) => row.id === copy)?.name)).toEqual(['Rice', 'Dal', 'Salad'])
  for (const _ of ['once', 'twice']) expect(await removeFoods(copies)).toMatchObject({ state: 'ready' })
  expect((await backend.from('food_logs').select('id').eq('local_date', today)).data).toEqual([])
  // What was taken back can be eaten again.
  expect(await copyMeal(uid, day(-2), 'lunch', today)).toEqual(copied)
  expect((await backend.from('food_logs').select('id').eq('local_date', today)).data).toHaveLength(3)
  expect(await copyMeal(uid, day(-1), 'lunch', today)).toMatchObject({ message: 'food:meal-gone' })
})

test('a portion of its own is a food of its own', () => {
  const food = (name: string, meal: string, portion: string | null = null) => ({ name, meal, portion }) as RecentFood
  const newestFirst = [
    food('toast', 'breakfast'),
    food('soup', 'lunch'),
    food('Toast ', 'breakfast'),
    food('toast', 'snack', '2'),
    // As what has no name is called.
    ...['Photo', 'Quick add'].map((name) => food(name, 'lunch')),
  ]
  expect(rankRecentFoods(newestFirst, 'lunch').map(({ name, portion }) => [name, portion])).toEqual([
    ['soup', null],
    ['toast', null],
    ['toast', '2'],
  ])
  expect([0, 4, 10, 11, 15, 16, 21, 22].map(mealForHour).map(mealLabel)).toEqual([
    ...['Snacks', 'Breakfast', 'Breakfast', 'Lunch', 'Lunch', 'Dinner', 'Dinner', 'Snacks'],
  ])
})
