import { queueWrite } from '@/core/data/outbox'
import { type FinishedWorkout, timesOf } from './log/save-workout'
import type { WalkRow } from './walks/live-walk'

// What was finished without a connection. The phone sends it by itself, and the next workout or walk can begin.

/** Said in place of "saved". */
export const SENT_LATER = 'is kept on this phone, and goes to your day as soon as there is a connection.'

/** False: the phone couldn't keep it. */
export const sendWalkLater = (uid: string, walk: WalkRow) => queueWrite(uid, 'finished_walk', walk.id, walk)
export function sendWorkoutLater(uid: string, workout: FinishedWorkout) {
  const { sessionId, startedAt, ended } = workout
  // It may be the next start of the app by now.
  const finishedAt = new Date(Math.min(Date.now(), startedAt + ended.seconds * 1000)).toISOString()
  const times = timesOf(ended, finishedAt)
  return queueWrite(uid, 'finished_workout', sessionId, { ...workout, finishing: false, times })
}
