import { backend } from '@/core/data/backend'
import type { DayItem } from '@/core/day/day-lines'
import { rowsOfDay } from '@/core/day/day-rows'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'
import { grantedTypes, type HcWorkout, hcStatus, readWorkouts } from '@/features/health/health-connect'
import { type DaySession, sessionLine, untold, workoutLine } from './day-line-rules'

const SESSION = 'id, kind, label, started_at, created_at, duration_s, distance_m, steps, intensity, source'

/** Walks, workouts and whatever else was done on purpose, then what only the phone's health records know. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const [sessions, workouts] = await Promise.all([
    rowsOfDay<DaySession>(
      (columns) =>
        backend
          .from('activity_sessions')
          .select(columns)
          .eq('user_id', userId)
          .eq('local_date', day)
          .order('created_at'),
      `${SESSION}, activity_exercises(id)`,
      SESSION,
    ),
    phonesWorkouts(day),
  ])
  return [...sessions.map((session) => sessionLine(session, day)), ...untold(workouts, sessions, day).map(workoutLine)]
}

async function phonesWorkouts(day: string): Promise<HcWorkout[]> {
  if ((await hcStatus()) !== 'available') return []
  const granted = await grantedTypes()
  if (!granted.has('ExerciseSession')) return []
  const dayEnd = new Date(dayWindow(day).to)
  return readWorkouts(day, granted.has('Distance'), new Date(Math.min(dayEnd.getTime(), Date.now())))
}

export default {
  key: 'activity',
  kind: 'activity',
  load: loadDay,
  tables: ['activity_sessions', 'activity_exercises'],
} satisfies DaySource
