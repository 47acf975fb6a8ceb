import { backend } from '@/core/data/backend'
import { makeTries } from '@/core/data/tries'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { parseWorkoutText } from '@/features/workouts/typed-workout'
import { newPerson } from '../../../backend/testing'
import { copyMeal, earlierMeals, loadRecentFoods, removeFood, removeFoods, saveFood } from './food-store'
import { mealForHour, mealLabel, type RecentFood, rankRecentFoods } from './meal-rules'
import { loadAgain, removeSession, repeatDone, saveTypedWorkout, setFeel } from './quick-log'
import { QUICK_FAILED, UNDO_FAILED } from './quick-writes'

const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

const { begin } = makeTries(uuidv4)
const ids = () => begin(uuidv4(), Date.now())
const setsOf = async (sessionId: string) => {
  const { data } = await backend
    .from('activity_exercises')
    .select('name, sort_order, activity_sets(set_number, reps, weight_kg, duration_s)')
    .eq('session_id', sessionId)
    .order('sort_order')
    .order('set_number', { referencedTable: 'activity_sets' })
  return data
}

test("a typed workout is stored once however often it is sent, and done again with last time's sets", async () => {
  const { exercises } = parseWorkoutText('bench 2x8 60, plank 45s')
  const idFor = ids()
  const typed = await saveTypedWorkout(uid, exercises, 30, idFor)
  expect(typed).toEqual({ error: null, sessionId: idFor('session'), sets: 3 })
  expect(await saveTypedWorkout(uid, exercises, 30, idFor)).toEqual(typed)
  const stored = await setsOf(typed.sessionId)
  expect(stored).toMatchObject([
    { name: 'Bench Press', activity_sets: [{ set_number: 1, reps: 8, weight_kg: 60 }, { set_number: 2 }] },
    { name: 'Plank', activity_sets: [{ set_number: 1, reps: null, duration_s: 45 }] },
  ])

  // A set that was emptied isn't done again, and the others keep their numbers.
  await backend.from('activity_sets').update({ reps: null }).eq('id', idFor('set:0:0'))
  const again = await repeatDone(uid, { id: typed.sessionId, label: 'Push day' }, 45.4, ids())
  expect(again).toMatchObject({ error: null, sets: 2 })
  expect((await setsOf(again.sessionId))?.[0]?.activity_sets).toMatchObject([{ set_number: 2, reps: 8, weight_kg: 60 }])

  const offered = await loadAgain(uid)
  expect(offered?.lastKind).toBe('gym')
  expect(offered?.workouts).toMatchObject([
    { id: again.sessionId, label: 'Push day', exercises: 2, minutes: 45 },
    { id: typed.sessionId, label: null, exercises: 2, minutes: 30 },
  ])
  const history = await backend.rpc('exercise_history', { _name: 'bench-press!', _limit: 5 })
  expect(history.data).toEqual([
    { local_date: today, sets: 1, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
    { local_date: today, sets: 2, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
  ])
  expect([await removeSession(again.sessionId), await removeSession(again.sessionId)]).toEqual([null, UNDO_FAILED])
  expect(await setsOf(again.sessionId)).toEqual([])
})

test('a workout is written whole or not at all', async () => {
  // The last set is more than the server takes, and only the last step finds out.
  const set = { reps: 2000, weightKg: null, durationS: null, isWarmup: false }
  const failed = await saveTypedWorkout(uid, [{ name: 'Squat', sets: [set] }], 30, ids())
  expect(failed).toMatchObject({ error: QUICK_FAILED, sets: 0 })
  expect((await backend.from('activity_sessions').select('id')).data).toEqual([])
  expect((await saveTypedWorkout(uid, [], 30, ids())).error).toMatch(/^Nothing to save yet/)
  expect((await saveTypedWorkout(uid, [], 0.4, ids())).error).toBe('Between 1 and 600 minutes.')
  const empty = { id: uuidv4(), label: null }
  expect((await repeatDone(uid, empty, 30, ids())).error).toBe('That workout has no sets to repeat.')
})

test('how a session felt is kept, and told when there is no such session', async () => {
  const { sessionId } = await saveTypedWorkout(uid, parseWorkoutText('squat 1x5').exercises, 30, ids())
  expect([await setFeel(sessionId, 4), await setFeel(uuidv4(), 4)]).toEqual([null, QUICK_FAILED])
  const { data } = await backend.from('activity_sessions').select('intensity').single()
  expect(data?.intensity).toBe(4)
})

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
  expect([await removeFood(id), await removeFood(id)]).toEqual([null, UNDO_FAILED])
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
  await removeFood(copies[0] ?? '')
  expect([await removeFoods(copies), await removeFoods(copies), await removeFoods([])]).toEqual([
    null,
    UNDO_FAILED,
    null,
  ])
  expect(await copyMeal(uid, day(-1), 'lunch', today, ids())).toEqual({
    error: 'That meal is not there any more.',
    ids: [],
  })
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
  expect([0, 10, 11, 15, 16, 21, 22].map(mealForHour).map(mealLabel)).toEqual([
    ...['Breakfast', 'Breakfast', 'Lunch', 'Lunch', 'Dinner', 'Dinner', 'Snacks'],
  ])
})
