import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import type { HcWorkout } from '@/features/health/health-connect'
import { newPerson } from '../../../backend/testing'
import { activitySentence, type DaySession, untold, workoutLine } from './day-line-rules'
import source from './day-source'

const linesOf = (userId: string, day: string) => readDay(userId, day, [source])(source)

const day = '2026-03-10'

const sentences: [kind: string, label: string | null, seconds: number | null, metres: number | null, text: string][] = [
  ['walk', null, 2100, 2400, 'Walked 2.4 km in 35 min'],
  ['walk', null, 30, null, 'Walked for 1 min'],
  ['walk', null, 3600, 0, 'Walked for 1 h'],
  ['run', 'Park', null, 5000, 'Ran 5.0 km'],
  ['run', ' Park ', 0, null, 'Ran: Park'],
  ['cycle', null, 5400, 640.4, 'Cycled 640 m in 1 h 30 min'],
  ['cycle', ' ', null, null, 'Cycled'],
  ['gym', 'Legs', 3000, null, 'Gym: Legs, 4 exercises, 50 min'],
  ['gym', '4 exercises', 3000, null, 'Gym: 4 exercises, 50 min'],
  ['gym', 'Bench Press and 3 more', 3000, null, 'Gym: Bench Press and 3 more, 50 min'],
  ['stretch', 'Hips', 600, null, 'Stretched for 10 min'],
  ['meditation', 'Slow breathing', 300, null, 'Slow breathing, 5 min'],
  ['meditation', null, 300, null, 'Meditated for 5 min'],
  ['diet', null, 300, null, 'Diet'],
  ['skincare', null, null, null, 'Did my routine'],
  ['skincare', 'Evening', null, null, 'Routine: Evening'],
  ['sport', null, 1800, null, 'Sport, 30 min'],
  ['other', 'Climbing', null, null, 'Climbing'],
  // Else the minutes would stand before the name.
  ['sport', 'کرکٹ', 1800, null, '\u200e\u2068کرکٹ\u2069, 30 min'],
  ['juggling', null, null, null, 'Activity'],
]

test.each(sentences)('%s %s %s s %s m', (kind, label, duration_s, distance_m, text) => {
  expect(activitySentence({ kind, label, duration_s, distance_m }, 4)).toBe(text)
})

const time = (clock: string) => new Date(`${day}T${clock}:00`)
const session = (start: string, more: Partial<DaySession> = {}) =>
  ({
    source: 'manual',
    started_at: time(start).toISOString(),
    created_at: time('20:00').toISOString(),
    duration_s: 1800,
    ...more,
  }) as DaySession
const walk: HcWorkout = {
  id: 'hc',
  type: 79,
  title: null,
  date: day,
  start: time('10:00').getTime(),
  end: time('10:30').getTime(),
  distanceM: null,
}

const told: [name: string, session: DaySession, shown: boolean][] = [
  ['its own copy', session('10:00', { source: 'health_connect', duration_s: null }), false],
  ['most of it at the same time', session('10:14'), false],
  ['half of it at the same time', session('10:15'), true],
  ['inside a longer one', session('09:00', { duration_s: 7200 }), false],
  ['written down as it ended', session('10:00', { started_at: null, created_at: time('10:31').toISOString() }), false],
  ['no duration', session('10:00', { duration_s: null }), true],
]

test.each(told)("a workout from the phone's records beside %s", (_name, stored, shown) => {
  expect(untold([walk], [stored], day)).toHaveLength(shown ? 1 : 0)
})

test("a workout from the phone's records belongs to the day of its start", () => {
  expect(untold([walk], [], '2026-03-09')).toEqual([])
  expect(workoutLine(walk)).toMatchObject({ emoji: '🚶', text: 'Walked for 30 min · From Health Connect' })
})

test("a day's activities as the server has them", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const started_at = time('07:00').toISOString()
  const { data: gym } = await backend
    .from('activity_sessions')
    .insert({ local_date: day, kind: 'gym', label: 'Legs', started_at, duration_s: 3000, intensity: 4 })
    .select('id')
    .single()
  const session_id = gym?.id ?? ''
  await backend.from('activity_exercises').insert([
    { session_id, name: 'Squat' },
    { session_id, name: 'Lunge' },
  ])
  await backend.from('activity_sessions').insert([
    { local_date: day, kind: 'walk', duration_s: 600, steps: 1100 },
    { local_date: '2026-03-11', kind: 'run' },
  ])
  expect(await linesOf(me.id, day)).toMatchObject([
    { text: 'Gym: Legs, 2 exercises, 50 min · Hard', at: expect.any(String), detail: null },
    // Written down today, long after that day.
    { text: 'Walked for 10 min', at: null, detail: '1,100 steps' },
  ])
})
