import { grouped, parseNumber } from '@/core/numbers'
import { kindLook } from '@/features/health/exercise-types'
import { type Candidates, pick } from '@/features/health/health-rules'
import { feelWord } from '@/features/health/tool-rules'

export type TodaySession = {
  id: string
  kind: string
  label: string | null
  duration_s: number | null
  distance_m: number | null
  steps: number | null
  note: string | null
  intensity: number | null
}

/** Typed minutes in seconds. Null without any; not a number for what can't be a length of time. */
export function typedSeconds(text: string): number | null {
  if (text.trim() === '') return null
  const seconds = Math.round((parseNumber(text, true) ?? 0) * 60)
  return seconds > 0 ? seconds : Number.NaN
}

/** "45 min · 3.20 km · Steady", or the kind where there is nothing else to say. */
export function sessionDetail({ kind, duration_s, distance_m, steps, intensity }: TodaySession): string {
  const parts = [
    duration_s && `${Math.max(1, Math.round(duration_s / 60))} min`,
    distance_m && `${(distance_m / 1000).toFixed(2)} km`,
    steps && `${grouped(steps)} steps`,
    feelWord(intensity),
  ]
  return parts.filter(Boolean).join(' · ') || kindLook(kind).label
}

/** The day's steps: those of the phone or typed ones, else what was counted on walks. Null where nobody can tell yet. */
export function stepsOf(stored: Candidates | null, sessions: Pick<TodaySession, 'kind' | 'steps'>[]) {
  const walked = sessions.reduce((sum, { kind, steps }) => sum + (kind === 'walk' ? (steps ?? 0) : 0), 0)
  return pick('steps', { ...stored, wendlow: stored && walked > 0 ? walked : null })
}
