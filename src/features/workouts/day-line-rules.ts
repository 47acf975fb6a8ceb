import { within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import { grouped } from '@/core/numbers'
import { type ActivityKind, exerciseKind, exerciseName } from '@/features/health/exercise-types'
import type { HcWorkout } from '@/features/health/health-connect'
import { formatMinutes } from '@/features/health/health-rules'
import { feelWord } from '@/features/health/tool-rules'
import { isAutoLabel } from './typed-workout'

export type DaySession = {
  id: string
  kind: string
  label: string | null
  started_at: string | null
  created_at: string
  duration_s: number | null
  distance_m: number | null
  steps: number | null
  intensity: number | null
  source: string
  /** Absent on a server without exercises. */
  activity_exercises?: unknown[]
}

const EMOJI: Record<ActivityKind, string> = {
  walk: '🚶',
  run: '🏃',
  cycle: '🚴',
  gym: '🏋️',
  sport: '⚽',
  stretch: '🤸',
  meditation: '🧘',
  diet: '🥗',
  skincare: '✨',
  other: '📌',
}
const emojiOf = (kind: string): string => EMOJI[kind as ActivityKind] ?? '📌'

/** A duration as words; what was shorter than a minute counts as one. */
export const minutes = (seconds: number | null): string | null =>
  seconds && seconds > 0 ? formatMinutes(Math.max(1, Math.round(seconds / 60))) : null

export function km(metres: number | null): string | null {
  if (!metres || metres <= 0) return null
  return metres < 1000 ? `${Math.round(metres)} m` : `${(metres / 1000).toFixed(1)} km`
}

const MOVED: Record<string, string> = { walk: 'Walked', run: 'Ran', cycle: 'Cycled' }

const counted = (exercises: number) => `${exercises} ${exercises === 1 ? 'exercise' : 'exercises'}`

type Told = Pick<DaySession, 'kind' | 'label' | 'duration_s' | 'distance_m'>

/** "Walked 2.4 km in 35 min", "Gym: Legs, 4 exercises, 50 min". */
export function activitySentence(session: Told, exercises = 0): string {
  const { kind } = session
  const typed = session.label?.trim() ?? ''
  const label = within(typed)
  const [time, distance] = [minutes(session.duration_s), km(session.distance_m)]
  const moved = MOVED[kind]
  if (moved) {
    if (distance) return time ? `${moved} ${distance} in ${time}` : `${moved} ${distance}`
    if (time) return `${moved} for ${time}`
    return label ? `${moved}: ${label}` : moved
  }
  const listed = (...parts: (string | false | null)[]) => parts.filter(Boolean).join(', ')
  const lasting = (verb: string) => (time ? `${verb} for ${time}` : verb)
  const named = (what: string) => (label ? `${what}: ${label}` : what)
  switch (kind) {
    case 'gym':
      // What the app called it tells its exercises already.
      return listed(named('Gym'), (!typed || !isAutoLabel(typed)) && exercises > 0 && counted(exercises), time)
    case 'stretch':
      return lasting('Stretched')
    case 'meditation':
      return label ? listed(label, time) : lasting('Meditated')
    case 'diet':
      return named('Diet')
    case 'skincare':
      return label ? named('Routine') : 'Did my routine'
    case 'sport':
      return listed(label || 'Sport', time)
    default:
      return listed(label || 'Activity', time)
  }
}

export function sessionLine(session: DaySession): DayItem {
  const { id, kind, started_at, created_at, steps } = session
  const feel = feelWord(session.intensity)
  const sentence = activitySentence(session, kind === 'gym' ? session.activity_exercises?.length : 0)
  return {
    id: `activity:${id}`,
    kind: 'activity',
    at: started_at ?? created_at,
    emoji: emojiOf(kind),
    text: feel ? `${sentence} · ${feel}` : sentence,
    detail: steps ? `${grouped(steps)} steps` : null,
    href: kind === 'walk' ? `/walks/${id}` : kind === 'gym' ? '/workouts' : '/activity',
  }
}

type Span = { start: number; end: number }

function spanOf({ started_at, created_at, duration_s }: DaySession): Span | null {
  if (!duration_s) return null
  const start = started_at ? Date.parse(started_at) : Date.parse(created_at) - duration_s * 1000
  return Number.isNaN(start) ? null : { start, end: start + duration_s * 1000 }
}

/** Whether two spans share more than half of the shorter one. */
function isSameTime(a: Span, b: Span): boolean {
  const shared = Math.min(a.end, b.end) - Math.max(a.start, b.start)
  return shared / Math.max(1, Math.min(a.end - a.start, b.end - b.start)) > 0.5
}

/** The workouts of the phone's health records that none of the day's sessions tells already. */
export function untold(workouts: HcWorkout[], sessions: DaySession[], day: string): HcWorkout[] {
  const spans = sessions.flatMap((session) => spanOf(session) ?? [])
  const copied = sessions.flatMap(({ source, started_at }) =>
    source === 'health_connect' && started_at ? [Date.parse(started_at)] : [],
  )
  return workouts.filter(
    (workout) =>
      workout.date === day && !copied.includes(workout.start) && !spans.some((span) => isSameTime(span, workout)),
  )
}

export function workoutLine({ id, type, title, start, end, distanceM }: HcWorkout): DayItem {
  const kind = exerciseKind(type)
  const sentence = activitySentence({
    kind,
    label: title || exerciseName(type),
    duration_s: Math.round((end - start) / 1000),
    distance_m: distanceM,
  })
  return {
    id: `activity:hc:${id}`,
    kind: 'activity',
    at: new Date(start).toISOString(),
    emoji: emojiOf(kind),
    text: `${sentence} · From Health Connect`,
    href: '/health',
  }
}
