import { backend } from '@/core/data/backend'
import { shiftDay } from '@/core/days'
import type { PastWorkout } from '../past/past-rules'
import { isFilled, isWorkSet } from '../set-rules'
import type { SetCount } from './muscle-load'

/** The working sets of the seven days up to today, by exercise; null when they can't be read. */
export async function loadWeekSets(uid: string, today: string): Promise<SetCount[] | null> {
  const { data, error } = await backend
    .from('activity_sessions')
    .select('activity_exercises(name, activity_sets(reps, duration_s, is_warmup))')
    .eq('user_id', uid)
    .gte('local_date', shiftDay(today, -6))
    .lte('local_date', today)
    .order('created_at')
  if (error) return null
  return data.flatMap(({ activity_exercises: exercises }) =>
    exercises.map(({ name, activity_sets: sets }) => ({
      name,
      sets: sets.filter((set) => !set.is_warmup && isFilled({ reps: set.reps, durationS: set.duration_s })).length,
    })),
  )
}

/** The same of workouts that are known. */
export const weekSets = (workouts: PastWorkout[], today: string): SetCount[] =>
  workouts
    .filter(({ local_date: day }) => day >= shiftDay(today, -6) && day <= today)
    .flatMap(({ exercises }) => exercises.map(({ name, sets }) => ({ name, sets: sets.filter(isWorkSet).length })))
