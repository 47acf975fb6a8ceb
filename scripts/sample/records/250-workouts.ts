import { randomUUID } from 'node:crypto'
import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, pick } from '../writing.ts'

/** An exercise with the weight it began with, if it has one, or the seconds that it is held. */
type Lift = [name: string, kg: number | null, seconds?: number]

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
      ['Plank', null, 45],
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

/** Whoever walks most days knows a few ways. */
const WAYS = ['canal', 'park', 'hill', 'market']
const HOME = { lat: 51.5386, lon: -0.1426 }
/** Of a degree of latitude. */
const DEGREE_M = 111_195

/** A way round the houses and back, about so many metres long. */
function loopFrom({ lat, lon }: typeof HOME, metres: number, way: string): [number, number][] {
  const [out, bend, turn] = ['out', 'bend', 'turn'].map((word) => chance(way, word)) as [number, number, number]
  const radius = metres / 7.4
  const away = (angle: number) =>
    radius * (1 + 0.28 * Math.sin(2 * angle + 6 * bend) + 0.12 * Math.sin(5 * angle + turn))
  const place = (angle: number) => ({ north: away(angle) * Math.cos(angle), east: away(angle) * Math.sin(angle) })
  const first = place(2 * Math.PI * out)
  const count = Math.round(metres / 20)
  return Array.from({ length: count + 1 }, (_, at) => {
    const { north, east } = place(2 * Math.PI * (out + at / count))
    const shrink = Math.cos((lat * Math.PI) / 180)
    const point = [lat + (north - first.north) / DEGREE_M, lon + (east - first.east) / DEGREE_M / shrink]
    return point.map((degrees) => Number(degrees.toFixed(6))) as [number, number]
  })
}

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
    const empty = { label: null, distance_m: null, steps: null, intensity: null, source: 'manual', route: null }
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
        route: loopFrom(HOME, minutes * 82, pick(WAYS, day)),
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
    plan.lifts.forEach(([name, kg, duration_s = null], sort_order) => {
      const exercise_id = randomUUID()
      exercises.push({ id: exercise_id, session_id, user_id, name, sort_order })
      const weight_kg = kg && kg + Math.floor(at / 28) * 1.25
      const set = { exercise_id, user_id, reps: duration_s ? null : 8, weight_kg, duration_s, is_warmup: false }
      // The first heavy one is warmed up for.
      const warmups = kg && sort_order === 0 ? [{ ...set, weight_kg: 20, is_warmup: true }] : []
      sets.push(...[...warmups, set, set, set].map((one, place) => ({ ...one, set_number: place + 1 })))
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
