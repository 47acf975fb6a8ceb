import { backend } from '@/core/data/backend'
import { attempt, makeLeftBehind, QUICK_FAILED, takingBack } from '@/core/data/quick-writes'
import type { IdFor } from '@/core/data/tries'
import { isoDay, timeZone } from '@/core/days'
import type { ActivityKind } from '@/features/health/exercise-types'
import { MOVING_KINDS } from '@/features/health/metrics-store'
import { quickWorkout } from '@/features/health/quick-workout'
import { TOOL_FAILED } from '@/features/health/tool-writes'
import { isFilled, type WorkoutSet } from './set-rules'
import { recentWorkouts, type TypedExercise } from './typed-workout'

// Workouts written down in one tap, and taken back in another. Foods are in food-store.ts.

export type AgainWorkout = {
  id: string
  label: string | null
  local_date: string
  exercises: number
  minutes: number | null
}

type GymRow = Omit<AgainWorkout, 'exercises' | 'minutes'> & { duration_s: number | null; activity_exercises: unknown[] }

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
      latest('id, label, local_date, duration_s, activity_exercises!inner(id)', ['gym'], 30).returns<GymRow[]>(),
      latest('kind', [...MOVING_KINDS], 1).returns<{ kind: ActivityKind }[]>(),
    ])
    if (gym.error || moved.error) return null
    const candidates = gym.data.map(({ id, label, local_date, duration_s, activity_exercises }) => ({
      id,
      label,
      local_date,
      exercises: activity_exercises.length,
      minutes: duration_s ? Math.max(1, Math.round(duration_s / 60)) : null,
    }))
    return { workouts: recentWorkouts(candidates, 3), lastKind: moved.data[0]?.kind ?? null }
  } catch {
    return null
  }
}

export type WorkoutOutcome = { error: string | null; sessionId: string; sets: number }

type SetRow = Pick<WorkoutSet, 'reps'> & {
  key: string
  set_number: number
  weight_kg: number | null
  duration_s: number | null
  is_warmup: boolean
}
type NewWorkout = {
  label: string | null
  minutes: number
  at: Date
  exercises: { key: string; name: string; sets: SetRow[] }[]
}

const TYPED = 'typed'
const leftBehind = makeLeftBehind('undo session', (ids) => backend.from('activity_sessions').delete().in('id', ids))

/** Saves minutes of movement that end now, in the place of what a failed try may have left. */
export async function saveMinutes(
  uid: string,
  minutes: number,
  kind: ActivityKind,
  sessionId: string,
  at = new Date(),
): Promise<string | null> {
  const isAlone = await leftBehind.clear(sessionId, kind)
  const error = isAlone ? await quickWorkout(uid, minutes, kind, at, sessionId) : TOOL_FAILED
  if (error) leftBehind.add(sessionId, kind)
  return error
}

/** Writes a session with all that belongs to it, or nothing: what was written goes again when a step fails. */
async function writeWorkout(uid: string, idFor: IdFor, workout: NewWorkout): Promise<string | null> {
  const { label, minutes, at, exercises } = workout
  const sessionId = idFor('session')
  const once = { onConflict: 'id', ignoreDuplicates: true }
  const session = {
    id: sessionId,
    user_id: uid,
    local_date: isoDay(at),
    timezone: timeZone(),
    kind: 'gym',
    label,
    started_at: new Date(at.getTime() - minutes * 60_000).toISOString(),
    ended_at: at.toISOString(),
    duration_s: minutes * 60,
    source: 'manual',
  }
  const exerciseRows = exercises.map(({ key, name }, sort_order) => {
    return { id: idFor(key), session_id: sessionId, user_id: uid, name, sort_order }
  })
  const setRows = exercises.flatMap((exercise) =>
    exercise.sets.map(({ key, ...set }) => ({
      id: idFor(key),
      exercise_id: idFor(exercise.key),
      user_id: uid,
      ...set,
    })),
  )
  const saved =
    (await leftBehind.clear(sessionId, TYPED)) &&
    (await attempt('save session', () => backend.from('activity_sessions').upsert(session, once))) &&
    (await attempt('save exercises', () => backend.from('activity_exercises').upsert(exerciseRows, once))) &&
    (await attempt('save sets', () => backend.from('activity_sets').upsert(setRows, once)))
  if (saved) return null
  if (await removeSession(sessionId)()) leftBehind.add(sessionId, TYPED)
  return QUICK_FAILED
}

const MINUTES = 'Between 1 and 600 minutes.'
const isLength = (minutes: number) => minutes >= 1 && minutes <= 600

/** Saves an earlier workout's exercises and sets as one that ends now. */
export async function repeatDone(
  uid: string,
  earlier: { id: string; label: string | null },
  minutes: number,
  idFor: IdFor,
  at = new Date(),
): Promise<WorkoutOutcome> {
  const sessionId = idFor('session')
  const refused = (error: string) => ({ error, sessionId, sets: 0 })
  const whole = Math.round(minutes)
  if (!isLength(whole)) return refused(MINUTES)

  const exercises = await attempt('read workout', () =>
    backend
      .from('activity_exercises')
      .select('id, name, activity_sets(id, set_number, reps, weight_kg, duration_s, is_warmup)')
      .eq('session_id', earlier.id)
      .eq('user_id', uid)
      .order('sort_order')
      .order('set_number', { referencedTable: 'activity_sets' }),
  )
  if (!exercises) return refused(QUICK_FAILED)
  const again = (exercises.data ?? []).flatMap(({ id, name, activity_sets }) => {
    const sets = activity_sets
      .filter(({ reps, duration_s }) => isFilled({ reps, durationS: duration_s }))
      .map(({ id: setId, ...set }) => ({ key: `set:${setId}`, ...set }))
    return sets.length > 0 ? [{ key: `ex:${id}`, name, sets }] : []
  })
  if (again.length === 0) return refused('That workout has no sets to repeat.')
  const error = await writeWorkout(uid, idFor, { label: earlier.label, minutes: whole, at, exercises: again })
  return error ? refused(error) : { error, sessionId, sets: again.flatMap(({ sets }) => sets).length }
}

/** Saves exercises that were typed as one workout that ends now. */
export async function saveTypedWorkout(
  uid: string,
  typed: TypedExercise[],
  minutes: number,
  idFor: IdFor,
  at = new Date(),
): Promise<WorkoutOutcome> {
  const sessionId = idFor('session')
  const refused = (error: string) => ({ error, sessionId, sets: 0 })
  const whole = Math.round(minutes)
  if (!isLength(whole)) return refused(MINUTES)
  const exercises = typed
    .filter(({ sets }) => sets.some(isFilled))
    .map(({ name, sets }, i) => ({
      key: `ex:${i}`,
      name,
      sets: sets.map((set, j) => ({
        key: `set:${i}:${j}`,
        set_number: j + 1,
        reps: set.reps,
        weight_kg: set.weightKg,
        duration_s: set.durationS,
        is_warmup: set.isWarmup,
      })),
    }))
  if (exercises.length === 0) return refused('Nothing to save yet. Try a line like bench 3x8 60.')
  const error = await writeWorkout(uid, idFor, { label: null, minutes: whole, at, exercises })
  return error ? refused(error) : { error, sessionId, sets: exercises.flatMap(({ sets }) => sets).length }
}

/** How a session felt, one of `FEELS`; null clears it. */
export async function setFeel(sessionId: string, intensity: number | null): Promise<string | null> {
  const answer = await attempt('set feel', () =>
    backend.from('activity_sessions').update({ intensity }).eq('id', sessionId).select('id'),
  )
  return answer?.data?.length ? null : QUICK_FAILED
}

/** Its exercises and sets go with it. */
export const removeSession = (id: string) =>
  takingBack('undo session', () => backend.from('activity_sessions').delete().eq('id', id).select('id'))

export const removeWaterGlass = (id: string) =>
  takingBack('undo water', () => backend.from('water_logs').delete().eq('id', id).select('id'))
