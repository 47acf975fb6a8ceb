import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { callOnce } from '@/core/data/unanswered'
import { deleteOne, updateOne } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidOf } from '@/core/ids'
import type { ActivityKind } from '@/features/health/exercise-types'
import { MOVING_KINDS } from '@/features/health/metrics-store'
import { WORKOUT_LIMITS, wholeMinutes } from '@/features/health/quick-workout'
import { isFilled, type WorkoutSet } from './set-rules'
import { type TypedExercise, toDoAgain } from './typed-workout'

// Workouts written down in one tap, and taken back in another. Foods are in food-store.ts.

export type AgainWorkout = {
  id: string
  label: string | null
  local_date: string
  exercises: number
  minutes: number | null
}

type GymRow = Omit<AgainWorkout, 'exercises' | 'minutes'> & {
  duration_s: number | null
  activity_exercises: { name: string; sort_order: number }[]
}

/** The last workouts to do again and how the person moved last; null when it can't be read. */
export async function loadAgain(
  uid: string,
): Promise<{ workouts: AgainWorkout[]; lastKind: ActivityKind | null } | null> {
  try {
    const latest = (columns: string, kinds: ActivityKind[], limit: number) =>
      backend
        .from('activity_sessions')
        .select(columns)
        .eq('user_id', uid)
        .in('kind', kinds)
        .order('created_at', { ascending: false })
        .limit(limit)
    // Apart, or somebody's daily walks would leave no room for the workout of each week.
    const [gym, moved] = await Promise.all([
      latest('id, label, local_date, duration_s, activity_exercises!inner(name, sort_order)', ['gym'], 30).returns<
        GymRow[]
      >(),
      latest('kind', [...MOVING_KINDS], 1).returns<{ kind: ActivityKind }[]>(),
    ])
    if (gym.error || moved.error) return null
    const workouts = toDoAgain(gym.data, 3).map(({ duration_s, ...workout }) => ({
      ...workout,
      minutes: duration_s ? Math.max(1, Math.round(duration_s / 60)) : null,
    }))
    return { workouts, lastKind: moved.data[0]?.kind ?? null }
  } catch {
    return null
  }
}

type SetRow = Pick<WorkoutSet, 'reps'> & {
  set_number: number
  weight_kg: number | null
  duration_s: number | null
  is_warmup: boolean
}
type NewWorkout = { label: string | null; minutes: number; at: Date; exercises: { name: string; sets: SetRow[] }[] }

/** Under which id it stands, and how many sets it has. */
export type WrittenWorkout = { id: string; sets: number }

/** For `failureWords`. */
export const NOT_A_WORKOUT = {
  ...WORKOUT_LIMITS,
  'workout:nothing-typed': 'Nothing to save yet. Try a line like bench 3x8 60.',
  'workout:nothing-done': 'That workout has no sets to repeat.',
  otherwise: 'Could not save this. Check your connection and try again.',
}

/** Where the writes below end: a workout is whole once its sets are there, and its first exercise has the id from the form. */
export const WORKOUT_ROW = 'activity_sets.exercise_id'

/**
 * Writes a workout with all that belongs to it, or nothing: what was written goes again when a step fails. Sent again with
 * the same id it is the same workout, with its newest sets.
 */
async function writeWorkout(uid: string, id: string, workout: NewWorkout): Promise<Answer<WrittenWorkout>> {
  const { label, at, exercises } = workout
  const minutes = wholeMinutes(workout.minutes)
  if (minutes === null) return failed('refused', 'workout:minutes')
  return callOnce('activity_sets', id, { minutes, exercises }, async (now) => {
    const sessionId = uuidOf(`${now} session`)
    const exerciseId = (place: number) => (place === 0 ? now : uuidOf(`${now} ${place}`))
    const times = {
      started_at: new Date(at.getTime() - minutes * 60_000).toISOString(),
      ended_at: at.toISOString(),
      duration_s: minutes * 60,
    }
    const session = {
      id: sessionId,
      user_id: uid,
      local_date: isoDay(at),
      timezone: timeZone(),
      kind: 'gym',
      label,
      source: 'manual',
      ...times,
    }
    const exerciseRows = exercises.map(({ name }, place) => {
      return { id: exerciseId(place), session_id: sessionId, user_id: uid, name, sort_order: place }
    })
    const setRows = exercises.flatMap(({ sets }, place) =>
      sets.map((set, at) => ({
        id: uuidOf(`${now} ${place} ${at}`),
        exercise_id: exerciseId(place),
        user_id: uid,
        ...set,
      })),
    )
    const steps: (() => Promise<Answer<unknown>>)[] = [
      async () => {
        const made = await ask(backend.from('activity_sessions').insert(session))
        if (made.state !== 'failed' || made.why !== 'taken') return made
        // An earlier try has arrived, or a part of it.
        const known = await updateOne('activity_sessions', sessionId, times)
        if (known.state !== 'ready') return known
        return ask(backend.from('activity_exercises').delete().eq('session_id', sessionId))
      },
      () => ask(backend.from('activity_exercises').insert(exerciseRows)),
      () => ask(backend.from('activity_sets').insert(setRows)),
    ]
    for (const step of steps) {
      const done = await step()
      if (done.state === 'ready') continue
      console.info('[quick] save workout failed', done.state === 'failed' ? done.message : done.state)
      await removeSession(sessionId)
      return done
    }
    return { state: 'ready', value: { id: sessionId, sets: setRows.length } }
  })
}

/** Saves an earlier workout's exercises and sets as one that ends now. */
export async function repeatDone(
  uid: string,
  earlier: { id: string; label: string | null },
  minutes: number,
  id: string,
  at = new Date(),
): Promise<Answer<WrittenWorkout>> {
  const found = await ask(
    backend
      .from('activity_exercises')
      .select('name, activity_sets(set_number, reps, weight_kg, duration_s, is_warmup)')
      .eq('session_id', earlier.id)
      .eq('user_id', uid)
      .order('sort_order')
      .order('set_number', { referencedTable: 'activity_sets' })
      .setHeader(UNSEEN, '1'),
  )
  if (found.state !== 'ready') return found
  const exercises = found.value
    .map(({ name, activity_sets }) => ({
      name,
      sets: activity_sets.filter(({ reps, duration_s }) => isFilled({ reps, durationS: duration_s })),
    }))
    .filter(({ sets }) => sets.length > 0)
  if (exercises.length === 0) return failed('refused', 'workout:nothing-done')
  return writeWorkout(uid, id, { label: earlier.label, minutes, at, exercises })
}

/** Saves exercises that were typed as one workout that ends now. */
export async function saveTypedWorkout(
  uid: string,
  typed: TypedExercise[],
  minutes: number,
  id: string,
  at = new Date(),
): Promise<Answer<WrittenWorkout>> {
  const exercises = typed
    .filter(({ sets }) => sets.some(isFilled))
    .map(({ name, sets }) => ({
      name,
      sets: sets.map(({ reps, weightKg, durationS, isWarmup }, place) => ({
        set_number: place + 1,
        reps,
        weight_kg: weightKg,
        duration_s: durationS,
        is_warmup: isWarmup,
      })),
    }))
  if (exercises.length === 0) return failed('refused', 'workout:nothing-typed')
  return writeWorkout(uid, id, { label: null, minutes, at, exercises })
}

/** How a session felt, one of `FEELS`; null clears it. */
export const setFeel = (sessionId: string, intensity: number | null): Promise<Answer<unknown>> =>
  updateOne('activity_sessions', sessionId, { intensity })

/** Its exercises and sets go with it. */
export const removeSession = (id: string): Promise<Answer<unknown>> => deleteOne('activity_sessions', id)
