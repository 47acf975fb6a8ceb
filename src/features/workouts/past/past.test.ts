import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../../backend/testing'
import { saveTypedWorkout } from '../quick-log'
import { parseWorkoutText } from '../typed-workout'
import { bestLifts, type PastWorkout, workoutDetail } from './past-rules'
import { loadWorkouts } from './past-store'

const day = (local_date: string, typed: string, more: Partial<PastWorkout> = {}): PastWorkout => ({
  id: local_date,
  local_date,
  started_at: null,
  label: null,
  duration_s: null,
  note: null,
  intensity: 4,
  exercises: parseWorkoutText(typed).exercises.map((exercise) => ({ id: '', ...exercise })),
  ...more,
})

test('best sets: what is done most often first, and of equal sets the newer', () => {
  const lifts = bestLifts([
    day('2026-03-05', 'bench 3x5 100, deadlift 1x5 140'),
    day('2026-03-03', 'bench 1x5 100, plank 45s'),
    day('2026-03-01', 'bench 1x4 100, squat 1x5 90, squat 1x6 90'),
  ])
  expect(lifts.map(({ name, count, best, date }) => [name, count, best.reps, best.weightKg, date])).toEqual([
    ['Bench Press', 3, 5, 100, '2026-03-05'],
    ['Back Squat', 2, 6, 90, '2026-03-01'],
    ['Deadlift', 1, 5, 140, '2026-03-05'],
  ])
})

test('what a workout was, in a line', () => {
  const workout = day('2026-03-05', 'bench 3x8 60', { label: 'Push day', duration_s: 20 })
  expect(workoutDetail(workout, '2026-03-06')).toBe('Push day · 1 min · 1,440 kg moved · Hard')
  expect(workoutDetail(workout, '2026-03-05')).toBe('Push day · 1 min · 1,440 kg moved')
})

test('workouts come with their exercises and sets in order, newest first, a page at a time', async () => {
  const { email, password, id: uid } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  for (const typed of ['squat 1x5 80', 'bench 1x8 60, row 1x10 40, bench 1x6 65']) {
    await saveTypedWorkout(uid, parseWorkoutText(typed).exercises, 30, uuidv4())
  }
  const names = async (from: number) => {
    const page = await loadWorkouts(uid, from, 1)
    return (
      page.state === 'ready' && [
        page.value.hasMore,
        ...page.value.workouts.map(({ exercises }) => exercises.map((one) => [one.name, one.sets[0]?.weightKg])),
      ]
    )
  }
  expect(await names(0)).toEqual([
    true,
    [
      ['Bench Press', 60],
      ['Barbell Row', 40],
      ['Bench Press', 65],
    ],
  ])
  expect(await names(1)).toEqual([false, [['Back Squat', 80]]])
  expect(await names(2)).toEqual([false])
})
