import { type OutboxSender, queueWrite } from '@/core/data/outbox'
import { addOnce } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { type FinishedWorkout, saveWorkout } from './log/save-workout'
import type { WalkRow } from './walks/live-walk'

// What was finished without a connection. The phone sends it by itself, and the next workout or walk can begin.

/** Said in place of "saved". */
export const SENT_LATER = 'is kept on this phone, and goes to your day as soon as there is a connection.'

/** False: the phone couldn't keep it. */
export const sendWalkLater = (uid: string, walk: WalkRow) => queueWrite(uid, 'finished_walk', walk.id, walk)
export const sendWorkoutLater = (uid: string, workout: FinishedWorkout) =>
  queueWrite(uid, 'finished_workout', workout.sessionId, workout)

export const sendWalk: OutboxSender = async (uid, { data }: { data: WalkRow }) => {
  const saved = await addOnce('activity_sessions', data, { again: 'update' })
  if (saved.state !== 'ready') return notSent(saved.state === 'failed' && saved.why === 'offline')
  tick(uid, 'walk', data.local_date)
  return { status: 'sent' }
}

export const sendWorkout: OutboxSender = async (uid, { data }: { data: FinishedWorkout }) => {
  const { done, offline, sent, savedKeys } = await saveWorkout(uid, data)
  if (done) {
    tick(uid, 'workout', data.ended.day)
    return { status: 'sent' }
  }
  return offline ? notSent(true) : { status: 'partly', data: { ...data, sent, savedKeys } }
}

const notSent = (offline: boolean) => ({ status: offline ? ('offline' as const) : ('retry' as const) })

/** Habits that follow it are ticked now, for the day on which it was done. */
function tick(uid: string, source: 'walk' | 'workout', day: string) {
  void tellMeasured(uid)
  void tickAndTell(uid, source, day)
}
