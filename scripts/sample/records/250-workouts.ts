import { randomUUID } from 'node:crypto'
import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, pick } from '../writing.ts'

/** An exercise with the weight it began with, if it has one. */
type Lift = [name: string, kg: number | null]

const PLANS: { label: string; lifts: Lift[] }[] = [
  {
    label: 'Push day',
    lifts: [
      ['Bench Press', 25],
      ['Overhead Press', 17.5],
      ['Push Up', null],
    ],
  },
  {
    label: 'Legs',
    lifts: [
      ['Back Squat', 35],
      ['Hip Thrust', 40],
      ['Calf Raise', 20],
    ],
  },
  {
    label: 'Pull day',
    lifts: [
      ['Lat Pulldown', 30],
      ['Dumbbell Row', 12],
      ['Deadlift', 45],
    ],
  },
]

/** A walk most days, three workouts a week that slowly grow heavier, and some breathing. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const sessions: object[] = []
  const exercises: object[] = []
  const sets: object[] = []
  const add = (local_date: string, time: string, minutes: number, more: object) => {
    const start = Date.parse(`${local_date}T${time}Z`)
    const end = start + minutes * 60_000
    if (end > Date.now()) return null
    const id = randomUUID()
    const [started_at, ended_at] = [new Date(start).toISOString(), new Date(end).toISOString()]
    const empty = { label: null, distance_m: null, steps: null, intensity: null, source: 'manual' }
    sessions.push({ ...empty, id, user_id, local_date, started_at, ended_at, duration_s: minutes * 60, ...more })
    return id
  }

  days.forEach((day, at) => {
    if (chance(day, 'walk') < 0.6) {
      const minutes = 15 + Math.round(chance(day, 'minutes') * 30)
      add(day, pick(['07:10', '12:40', '17:45'], day), minutes, {
        kind: 'walk',
        distance_m: minutes * 82,
        steps: minutes * 108,
        source: 'walk',
      })
    }
    if (chance(day, 'breathe') < 0.1) add(day, '21:30', 5, { kind: 'meditation', label: 'Slow breathing' })
    const workout = [1, 3, 5].indexOf(new Date(`${day}T12:00:00Z`).getUTCDay())
    const plan = PLANS[workout]
    // Now and then one is left out, but not in the last week.
    if (!plan || (at < days.length - 7 && chance(day, 'gym') < 0.3)) return
    const session_id = add(day, '06:20', 40 + Math.round(chance(day, 'long') * 20), {
      kind: 'gym',
      label: plan.label,
      intensity: pick([1, 3, 3, 4], day),
    })
    if (!session_id) return
    plan.lifts.forEach(([name, kg], sort_order) => {
      const exercise_id = randomUUID()
      exercises.push({ id: exercise_id, session_id, user_id, name, sort_order })
      const weight_kg = kg && kg + Math.floor(at / 28) * 1.25
      for (const set_number of [1, 2, 3]) sets.push({ exercise_id, user_id, set_number, reps: 8, weight_kg })
    })
  })
  await insertAll(me, 'activity_sessions', sessions)
  await insertAll(me, 'activity_exercises', exercises)
  await insertAll(me, 'activity_sets', sets)
  await dateRows(me, 'activity_sessions', 'ended_at')
  await dateRows(
    me,
    'activity_exercises',
    "(select ended_at from activity_sessions where id = session_id) + sort_order * interval '1 second'",
  )
}
