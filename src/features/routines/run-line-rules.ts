import { within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import { onDay, runSentence } from './routine-rules'

/** A run as its tables tell it. */
export type RunRow = {
  id: string
  routine_id: string
  started_at: string
  finished_at: string | null
  lighter: boolean
  routine_run_steps: { step_id: string; status: string; at: string }[]
}

/** Its routine, with all steps that it ever had. */
export type RunRoutine = {
  name: string
  emoji: string | null
  part: string
  routine_steps: { id: string; days: number[]; archived_at: string | null }[]
} | null

const PART_EMOJI: Record<string, string> = { morning: '☀️', evening: '🌙' }

export type RunLine = { emoji: string; text: string; at: string; finished: boolean }

/** How a run is told, on its day's page and in its month; null when nothing was done. */
export function runLine(run: RunRow, routine: RunRoutine, day: string): RunLine | null {
  const answers = run.routine_run_steps
  const done = answers.filter(({ status }) => status === 'done').length
  if (!run.finished_at && done === 0) return null
  const asked = (routine?.routine_steps ?? []).filter((step) => !step.archived_at && onDay(step.days, day))
  const steps = new Set([...answers.map(({ step_id }) => step_id), ...asked.map(({ id }) => id)])
  const latest = answers
    .map(({ at }) => at)
    .sort()
    .at(-1)
  return {
    emoji: routine?.emoji || (PART_EMOJI[routine?.part ?? ''] ?? '✨'),
    text: runSentence(routine?.name ?? 'A routine', { done, total: steps.size }, run.lighter),
    at: run.finished_at ?? latest ?? run.started_at,
    finished: run.finished_at !== null,
  }
}

export type AwayRow = {
  id: string
  kind: string
  routine_id: string | null
  created_at: string
  routines: { name: string; emoji: string | null } | null
}

/** A break is told on its first day. */
export function awayDayLine({ id, kind, routines: routine, created_at }: AwayRow): DayItem {
  const line = { id: `routine-away:${id}`, kind: 'routine', at: created_at, href: '/routine', uncounted: true } as const
  if (kind === 'ramadan') return { ...line, emoji: '🌙', text: 'Ramadan reminder times on' }
  const text = routine ? `${within(routine.name)} paused while away` : 'Routines paused while away'
  return { ...line, emoji: routine?.emoji || '🌿', text }
}
