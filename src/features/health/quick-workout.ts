import { cutSigns, cutText } from '@/core/cut-text'
import { type Answer, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { queueWrite } from '@/core/data/outbox'
import { addOnce } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import type { ActivityKind } from './exercise-types'
import type { HcWorkout } from './health-connect'
import { logged, TOOL_FAILED, write } from './tool-writes'

// Activities written down in one tap.

/** What a workout's length and way may be, for `failureWords`. */
export const WORKOUT_LIMITS = {
  'workout:minutes': 'Between 1 and 600 minutes.',
  'workout:distance': 'Between 0 and 500 km.',
}

/** A workout's minutes, whole; null for what is none. */
export function wholeMinutes(minutes: number): number | null {
  const whole = Math.round(minutes)
  return whole >= 1 && whole <= 600 ? whole : null
}

const cents = (metres: number) => Math.round(metres * 100) / 100

/** Saves minutes of movement that end now, and answers the id under which they stand. */
export async function quickWorkout(
  uid: string,
  minutes: number,
  kind: ActivityKind,
  id: string,
  at = new Date(),
  distanceM: number | null = null,
  label: string | null = null,
): Promise<Answer<{ id: string }>> {
  const whole = wholeMinutes(minutes)
  if (whole === null) return failed('refused', 'workout:minutes')
  if (distanceM !== null && !(distanceM >= 0 && distanceM <= 500_000)) return failed('refused', 'workout:distance')
  const session = {
    id,
    user_id: uid,
    local_date: isoDay(at),
    timezone: timeZone(),
    kind,
    label: cutSigns(label?.trim() ?? '', 80) || null,
    started_at: new Date(at.getTime() - whole * 60_000).toISOString(),
    ended_at: at.toISOString(),
    duration_s: whole * 60,
    distance_m: distanceM === null ? null : cents(distanceM),
    source: 'manual',
  }
  // Found on the phone on another day, the same words are another workout.
  const tells = ['local_date', 'kind', 'label', 'duration_s', 'distance_m'] as const
  return logged('quick workout', await addOnce('activity_sessions', session, { tells, back: ['id'] }))
}

/** Saves a finished breathing or sitting session: null when it is done, else the sentence to show. The same id sent again is the same session. */
export async function logCalm(
  uid: string,
  label: string,
  seconds: number,
  startedAt: Date,
  endedAt = new Date(),
  id = uuidv4(),
): Promise<string | null> {
  const session = {
    id,
    user_id: uid,
    local_date: isoDay(endedAt),
    timezone: timeZone(),
    kind: 'meditation',
    label,
    started_at: startedAt.toISOString(),
    ended_at: endedAt.toISOString(),
    duration_s: Math.max(1, Math.round(seconds)),
    source: 'manual',
  }
  const saved = await addOnce('activity_sessions', session, { tells: ['kind', 'label', 'duration_s', 'distance_m'] })
  return logged('log calm', saved).state === 'ready' ? null : TOOL_FAILED
}

/** For one that was let go after a save without an answer: the server may have it all the same. It goes as discarded workouts do. */
export const takeBackCalm = (uid: string, id: string) =>
  queueWrite(uid, 'discarded_workout', id, null, { tells: 'never' })

export type KeptWorkout = Pick<HcWorkout, 'date' | 'start' | 'end' | 'distanceM'> & { name: string; kind: ActivityKind }

/** Copies a workout of the phone's health records into one's own sessions, once. It answers as `logCalm` does. */
export async function keepHcWorkout(uid: string, workout: KeptWorkout): Promise<string | null> {
  const kept = await surely(`workout of ${uid} at ${workout.start}`, () => putHcWorkout(uid, workout))
  // Another phone has kept it in the same moment.
  return kept.state === 'ready' || (kept.state === 'failed' && kept.why === 'taken') ? null : TOOL_FAILED
}

async function putHcWorkout(uid: string, workout: KeptWorkout): Promise<Answer<unknown>> {
  const start = new Date(workout.start)
  const known = await write('find kept workout', () =>
    backend
      .from('activity_sessions')
      .select('id')
      .eq('user_id', uid)
      .eq('source', 'health_connect')
      .eq('started_at', start.toISOString())
      .limit(1),
  )
  if (known.state !== 'ready') return known
  if (known.value.length > 0) {
    // Nobody was told of a write whose answer got lost.
    changed('activity_sessions')
    return known
  }
  const session = {
    user_id: uid,
    local_date: workout.date,
    timezone: timeZone(),
    kind: workout.kind,
    label: cutText(workout.name, 80),
    started_at: start.toISOString(),
    ended_at: new Date(workout.end).toISOString(),
    duration_s: Math.max(1, Math.round((workout.end - workout.start) / 1000)),
    distance_m: workout.distanceM === null ? null : cents(workout.distanceM),
    source: 'health_connect',
  }
  return write('keep workout', () => backend.from('activity_sessions').insert(session))
}
