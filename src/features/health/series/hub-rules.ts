import { exerciseKind, exerciseName, kindLook } from '../exercise-types'
import type { HcWorkout } from '../health-connect'
import { MOVING_KINDS, type SessionRow, sessionInterval } from '../metrics-store'
import { exerciseMinutes, type Interval } from '../sleep-rules'
import type { HubWorkout, SeriesPoint } from './types'

/** Typed workouts end when they were written down, and so lie over each other: they were done one before the other. */
function inTurn(typed: Interval[]): Interval[] {
  let next = Number.POSITIVE_INFINITY
  return [...typed]
    .sort((a, b) => b.end - a.end)
    .map(({ start, end }) => {
      const last = Math.min(end, next)
      next = last - (end - start)
      return { start: next, end: last }
    })
}

/** Minutes of moving on purpose. What two apps have noted of one walk counts once, and sitting still not at all. */
export const activeMinutes = (dates: string[], sessions: SessionRow[], workouts: HcWorkout[]): SeriesPoint[] =>
  dates.map((date) => {
    const own = sessions.filter((session) => session.local_date === date && MOVING_KINDS.has(session.kind))
    const spansOf = (isTyped: boolean) =>
      own.filter(({ source }) => (source === 'manual') === isTyped).flatMap((session) => sessionInterval(session) ?? [])
    const measured = workouts.filter((one) => one.date === date && MOVING_KINDS.has(exerciseKind(one.type)))
    const spans = [...inTurn(spansOf(true)), ...spansOf(false), ...measured]
    return spans.length === 0
      ? { date, value: null, source: null }
      : { date, value: exerciseMinutes(spans), source: 'wendlow' }
  })

const MINUTE = 60_000
const wholeMinutes = (ms: number) => Math.max(1, Math.round(ms / MINUTE))

function ownWorkout(session: SessionRow): HubWorkout {
  const { id, kind, local_date: date, duration_s: seconds, distance_m: metres } = session
  return {
    key: `own:${id}`,
    name: session.label?.trim() || kindLook(kind).label,
    kind,
    start: sessionInterval(session)?.start ?? null,
    date,
    minutes: seconds ? wholeMinutes(seconds * 1000) : null,
    distanceM: metres === null ? null : Number(metres),
    source: 'wendlow',
    sessionId: id,
  }
}

const measuredWorkout = ({ id, title, type, date, start, end, distanceM }: HcWorkout): HubWorkout => ({
  key: `hc:${id}`,
  name: title || exerciseName(type),
  kind: exerciseKind(type),
  start,
  date,
  minutes: wholeMinutes(end - start),
  distanceM,
  source: 'health_connect',
  sessionId: null,
})

/** Whether two spans are the same workout: more than half of the shorter one lies in the other. */
function isSame(a: Interval, b: Interval): boolean {
  const shared = Math.min(a.end, b.end) - Math.max(a.start, b.start)
  return shared / Math.min(a.end - a.start, b.end - b.start) > 0.5
}

const LISTED = 6

/** The newest workouts, each once. One that was taken into the log shows as the log's entry. */
export function recentWorkouts(sessions: SessionRow[], measured: HcWorkout[]): HubWorkout[] {
  const moving = sessions.filter(({ kind }) => MOVING_KINDS.has(kind))
  const spans = moving.flatMap((session) => sessionInterval(session) ?? [])
  const taken = new Set(
    sessions.flatMap((one) => (one.source === 'health_connect' && one.started_at ? Date.parse(one.started_at) : [])),
  )
  const others = measured.filter((workout) => !taken.has(workout.start) && !spans.some((span) => isSame(span, workout)))
  const at = ({ start, date }: HubWorkout) => start ?? Date.parse(date)
  return [...moving.map(ownWorkout), ...others.map(measuredWorkout)].sort((a, b) => at(b) - at(a)).slice(0, LISTED)
}
