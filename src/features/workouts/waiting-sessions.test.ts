import { newDraft } from './log/workout-draft'
import { waitingLines, withWaitingSessions, withWaitingWorkouts } from './waiting-sessions'

const item = (kind: string, data: object) => ({
  id: '1',
  kind,
  key: 'k',
  queuedAt: '2026-03-05T18:00:00.000Z',
  tries: 0,
  held: false,
  data,
})
const sets = [{ reps: 8, weightKg: 60, durationS: null, isWarmup: false, done: true }]
const entries = [
  { key: 'a', name: 'Squat', sets, ghost: null },
  { key: 'b', name: 'Row', sets: [{ ...sets[0], reps: null, weightKg: null }], ghost: null },
]
const workout = { ...newDraft(), sessionId: 'w1', entries, ended: { day: '2026-03-05', seconds: 2700 } }
const walk = {
  id: 'v1',
  local_date: '2026-03-05',
  kind: 'walk',
  started_at: '2026-03-05T09:00:00.000Z',
  duration_s: 1800,
  distance_m: 2400,
  steps: 3000,
  source: 'walk',
}
const outbox = [item('finished_workout', workout), item('finished_walk', walk), item('checkin', {})]

test('what was finished without a connection stands among the others, once', () => {
  const older = { ...withWaitingWorkouts([], outbox)[0], id: 'w0', local_date: '2026-03-04' } as never
  const listed = withWaitingWorkouts([older], outbox)
  expect(listed.map(({ id, label, exercises }) => [id, label, exercises.map(({ name }) => name)])).toMatchObject([
    ['w1', 'Squat', ['Squat']],
    ['w0', 'Squat', ['Squat']],
  ])
  // It has arrived.
  expect(withWaitingWorkouts([{ ...(older as object), id: 'w1' } as never], outbox)).toHaveLength(1)
  // None of them has.
  for (const exercises of [[], [{ id: 'a', name: 'Squat', sets: [] }]]) {
    const bare = withWaitingWorkouts([{ ...(older as object), id: 'w1', exercises } as never], outbox)
    expect(bare).toMatchObject([{ id: 'w1', isWaiting: true, exercises: [{ name: 'Squat', sets }] }])
  }
  expect(withWaitingWorkouts([], [{ ...item('finished_workout', workout), isQuiet: true }])).toMatchObject([
    { id: 'w1', isComing: true },
  ])
  expect(withWaitingSessions([], outbox, '2026-03-05').map(({ id }) => id)).toEqual(['v1', 'w1'])
  expect(withWaitingSessions([], outbox, '2026-03-06')).toEqual([])
  expect(waitingLines(outbox, '2026-03-05').map(({ text, href }) => [text, href])).toEqual([
    ['Gym: Squat, 1 exercise, 45 min', '/workouts'],
    ['Walked 2.4 km in 30 min', '/walks'],
  ])
  // After a flight another clock would say that it ended on another day.
  const times = { started_at: '2026-03-05T06:15:00.000Z', ended_at: '2026-03-05T07:00:00.000Z', timezone: 'UTC' }
  const flown = [item('finished_workout', { ...workout, ended: { day: '2026-03-07', seconds: 2700 }, times })]
  expect(withWaitingWorkouts([], flown)).toMatchObject([{ local_date: '2026-03-07', started_at: times.started_at }])
})
