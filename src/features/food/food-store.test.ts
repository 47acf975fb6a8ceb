import { backend } from '@/core/data/backend'
import { takingBack, UNDO_FAILED } from '@/core/data/quick-writes'
import { makeTries } from '@/core/data/tries'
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

const { begin } = makeTries(uuidv4)
const ids = () => begin(uuidv4(), Date.now())

test('foods come back by how often they are eaten at this hour', async () => {
  const noon = new Date(`${today}T12:00:00`)
  const soup = { name: ' Soup ', portion: '300 g', kcal: 210, source: 'openfoodfacts' } as RecentFood
  expect(await saveFood(uid, { name: ' ' }, 'lunch', uuidv4())).toBe('What did you eat?')
  const id = uuidv4()
  expect([await saveFood(uid, soup, 'lunch', id, noon), await saveFood(uid, soup, 'lunch', id, noon)]).toEqual([
    null,
    null,
  ])
  for (const meal of ['breakfast', 'dinner'] as const) await saveFood(uid, { name: 'Toast' }, meal, uuidv4(), noon)
  const foods = await loadRecentFoods(uid, 4, noon)
  expect(foods).toMatchObject([
    { name: 'Soup', portion: '300 g', kcal: 210, source: 'openfoodfacts' },
    { name: 'Toast', portion: null, kcal: null, source: 'manual' },
  ])
  expect([await removeFoods([id])(), await removeFoods([id])()]).toEqual([null, UNDO_FAILED])
})

test('an earlier meal is found, eaten again and taken back', async () => {
  const day = (n: number) => shiftDay(today, n)
  for (const name of ['Rice', 'Dal', 'Salad']) await saveFood(uid, { name }, 'lunch', uuidv4(), new Date(), day(-2))
  await saveFood(uid, { name: 'Old' }, 'lunch', uuidv4(), new Date(), day(-7))
  await saveFood(uid, { name: 'Older' }, 'dinner', uuidv4(), new Date(), day(-8))
  expect(await earlierMeals(uid, today)).toEqual({ lunch: { date: day(-2) } })
  const { ids: copies } = await copyMeal(uid, day(-2), 'lunch', today, ids())
  const { data } = await backend.from('food_logs').select('id, name').eq('local_date', today)
  expect(copies.map((id) => data?.find((row) => row.id === id)?.name)).toEqual(['Rice', 'Dal', 'Salad'])
  await removeFoods(copies.slice(0, 1))()
  expect([await removeFoods(copies)(), await removeFoods(copies)()]).toEqual([null, UNDO_FAILED])
  expect(await copyMeal(uid, day(-1), 'lunch', today, ids())).toEqual({
    error: 'That meal is not there any more.',
    ids: [],
  })
})

test('an undo whose answer got lost is done at the second press', async () => {
  let pressed = 0
  const undo = takingBack('undo food', async () => {
    pressed += 1
    if (pressed === 1) throw new Error('Failed to fetch')
    return { data: [], error: null }
  })
  expect([await undo(), await undo()]).toEqual([UNDO_FAILED, null])
})

test('a portion of its own is a food of its own', () => {
  const food = (name: string, meal: string, portion: string | null = null) => ({ name, meal, portion }) as RecentFood
  const newestFirst = [
    food('toast', 'breakfast'),
    food('soup', 'lunch'),
    food('Toast ', 'breakfast'),
    food('toast', 'snack', '2'),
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
