import type { OutboxItem } from '@/core/data/outbox'
import type { DayItem } from '@/core/day/day-lines'
import type { TodaySession } from './activity/activity-rules'
import { sessionLine } from './day-line-rules'
import { type FinishedWorkout, labelOf, timesOf } from './log/save-workout'
import type { PastWorkout } from './past/past-rules'
import { isFilled } from './set-rules'
import type { WalkRow } from './walks/live-walk'

// What was finished without a connection stands among the others, though nothing can be done with it before it is sent.

type Waiting<Row> = Row & { isWaiting?: true }

const workoutsOf = (outbox: readonly OutboxItem[]) =>
  outbox.filter((item): item is OutboxItem<FinishedWorkout> => item.kind === 'finished_workout')
const walksOf = (outbox: readonly OutboxItem[]) =>
  outbox.filter((item): item is OutboxItem<WalkRow> => item.kind === 'finished_walk')

/** Over the list that is known, the newest first. */
function over<Row extends { id: string; local_date: string }>(rows: readonly Row[], waiting: Row[]): Waiting<Row>[] {
  const more = waiting.filter(({ id }) => !rows.some((row) => row.id === id)).reverse()
  if (more.length === 0) return [...rows]
  const all = [...more.map((row) => ({ isWaiting: true as const, ...row })), ...rows]
  return all.sort((a, b) => (a.local_date === b.local_date ? 0 : a.local_date < b.local_date ? 1 : -1))
}

const setsIn = ({ exercises }: Pick<PastWorkout, 'exercises'>) =>
  exercises.reduce((sum, { sets }) => sum + sets.length, 0)

export function withWaitingWorkouts(workouts: readonly PastWorkout[], outbox: readonly OutboxItem[]) {
  const waiting = workoutsOf(outbox).map(({ data, queuedAt, isQuiet = false }) => ({
    id: data.sessionId,
    isWaiting: isQuiet ? undefined : (true as const),
    isComing: isQuiet,
    local_date: data.ended.day,
    started_at: (data.times ?? timesOf(data.ended, queuedAt)).started_at,
    label: labelOf(data),
    duration_s: data.ended.seconds,
    note: null,
    intensity: null,
    exercises: data.entries
      .map(({ key, name, sets }) => ({ id: key, name, sets: sets.filter(isFilled) }))
      .filter(({ sets }) => sets.length > 0),
  }))
  // The row of a workout arrives before its exercises, and these before their sets.
  const isPart = (workout: PastWorkout) =>
    waiting.some((whole) => whole.id === workout.id && setsIn(workout) < setsIn(whole))
  return over(
    workouts.filter((workout) => !isPart(workout)),
    waiting,
  )
}

export const withWaitingWalks = <Walk extends Pick<WalkRow, 'id' | 'local_date'>>(
  walks: readonly Walk[],
  outbox: readonly OutboxItem[],
  rowOf: (walk: WalkRow) => Walk,
) =>
  over(
    walks,
    walksOf(outbox).map(({ data }) => rowOf(data)),
  )

const sessionsOf = (outbox: readonly OutboxItem[], day: string) => [
  ...workoutsOf(outbox)
    .filter(({ data }) => data.ended.day === day)
    .map(({ data, queuedAt }) => ({
      id: data.sessionId,
      kind: 'gym',
      label: labelOf(data),
      started_at: (data.times ?? timesOf(data.ended, queuedAt)).started_at,
      created_at: queuedAt,
      duration_s: data.ended.seconds,
      distance_m: null,
      steps: null,
      activity_exercises: data.entries.filter(({ sets }) => sets.some(isFilled)),
    })),
  ...walksOf(outbox)
    .filter(({ data }) => data.local_date === day)
    .map(({ data, queuedAt }) => ({ ...data, label: null, created_at: queuedAt })),
]

/** A day's own, as the activity page lists them. */
export function withWaitingSessions(
  sessions: readonly TodaySession[],
  outbox: readonly OutboxItem[],
  day: string,
): Waiting<TodaySession>[] {
  const more = sessionsOf(outbox, day).filter(({ id }) => !sessions.some((session) => session.id === id))
  return [
    ...more.reverse().map((session) => ({ ...session, note: null, intensity: null, isWaiting: true as const })),
    ...sessions,
  ]
}

export const waitingLines = (outbox: readonly OutboxItem[], day: string): DayItem[] =>
  sessionsOf(outbox, day).map((session) => {
    const line = sessionLine({ ...session, intensity: null, source: 'manual' })
    return session.kind === 'walk' ? { ...line, href: '/walks' } : line
  })
