import type { DaySource } from '@/core/day/day-source'
import { dayWindow, shiftDay } from '@/core/days'
import { grantedTypes, type HcWorkout, hcStatus, readWorkouts, withDistances } from '@/features/health/health-connect'
import { type DaySession, sessionLine, untold, workoutLine } from './day-line-rules'
import { waitingLines } from './waiting-sessions'

const SESSION = 'id, kind, label, started_at, created_at, duration_s, distance_m, steps, intensity, source'

/** Walks, workouts and whatever else was done on purpose, then what only the phone's health records know. */
export default {
  key: 'activity',
  kind: 'activity',
  rows: {
    activity_sessions: {
      columns: [`${SESSION}, activity_exercises(id)`, SESSION],
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
  },
  lines: async ({ activity_sessions: sessions }: { activity_sessions: DaySession[] }, day) => {
    const workouts = untold(await phonesWorkouts(day), sessions, day)
    return [...sessions.map(sessionLine), ...workouts.map(workoutLine)]
  },
  waiting: waitingLines,
} satisfies DaySource

async function phonesWorkouts(day: string): Promise<HcWorkout[]> {
  if ((await hcStatus()) !== 'available') return []
  const granted = await grantedTypes()
  if (!granted.has('ExerciseSession')) return []
  // A day later, as this one may have been elsewhere.
  const dayEnd = new Date(dayWindow(shiftDay(day, 1)).to)
  const workouts = await readWorkouts(day, new Date(Math.min(dayEnd.getTime(), Date.now())))
  return granted.has('Distance') ? withDistances(workouts) : workouts
}
