import { ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isId } from '@/core/ids'
import { exerciseKey } from '../exercise-names'
import type { ExerciseHistoryRow } from '../record-rules'
import type { WorkoutSet } from '../set-rules'

// What earlier workouts tell the one being logged.

/** An exercise's sets, to be asked for with it. */
export const SETS = 'activity_sets(reps, weight_kg, duration_s, is_warmup)'
/** Without exercises that were left with none, as by a save that broke off. */
const ANY_SETS = 'activity_sets!inner(reps, weight_kg, duration_s, is_warmup)'

type SetRow = { reps: number | null; weight_kg: number | null; duration_s: number | null; is_warmup: boolean }

export const toSet = ({ reps, weight_kg, duration_s, is_warmup }: SetRow): WorkoutSet => ({
  reps,
  weightKg: weight_kg === null ? null : Number(weight_kg),
  durationS: duration_s,
  isWarmup: is_warmup,
})

/** The exercise's latest loggings, or null when they can't be read. */
export async function loadHistory(name: string, limit = 8): Promise<ExerciseHistoryRow[] | null> {
  const rows = await ask(backend.rpc('exercise_history', { _name: name, _limit: limit }))
  return rows.state === 'ready' ? (rows.value ?? []) : null
}

/** Last time's sets; none when there was no last time, null when it can't be read. What is stored of this workout isn't. */
export async function loadLastSets(uid: string, name: string, sessionId: string): Promise<WorkoutSet[] | null> {
  const key = exerciseKey(name)
  if (!uid || !key) return []
  const last = await ask(
    backend
      .from('activity_exercises')
      .select(ANY_SETS)
      .eq('user_id', uid)
      .eq('name_key', key)
      .neq('session_id', sessionId)
      .order('created_at', { ascending: false })
      // As its history does, where it was done twice in one workout.
      .order('sort_order')
      .order('set_number', { referencedTable: 'activity_sets' })
      .limit(1),
  )
  return last.state === 'ready' ? (last.value[0]?.activity_sets ?? []).map(toSet) : null
}

/** An earlier workout's name, and its exercises in their order with their sets. */
export async function loadWorkout(uid: string, sessionId: string) {
  const rows = backend
    .from('activity_exercises')
    .select(`name, activity_sessions(label), ${SETS}`)
    .eq('session_id', sessionId)
    .eq('user_id', uid)
    .order('sort_order')
    .order('set_number', { referencedTable: 'activity_sets' })
  return mapAnswer(isId(sessionId) ? await ask(rows) : { state: 'ready', value: [] }, (found) => ({
    label: found[0]?.activity_sessions?.label?.trim() ?? '',
    exercises: found.map(({ name, activity_sets }) => ({ name, sets: activity_sets.map(toSet) })),
  }))
}
