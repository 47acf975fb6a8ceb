import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { timeZone } from '@/core/days'
import type { ActivityKind } from '@/features/health/exercise-types'
import type { Candidates } from '@/features/health/health-rules'
import { loadStored } from '@/features/health/metrics-store'
import type { TodaySession } from './activity-rules'

/** All that was done on a day, the latest first. */
export const loadSessionsOn = (uid: string, day: string): Promise<Answer<TodaySession[]>> =>
  ask(
    backend
      .from('activity_sessions')
      .select('id, kind, label, duration_s, distance_m, steps, note, intensity')
      .eq('user_id', uid)
      .eq('local_date', day)
      .order('created_at', { ascending: false }),
  )

/** A day's steps as they are stored. It throws when they can't be read, so that none are taken off the screen. */
export async function loadStepsOn(uid: string, day: string): Promise<Candidates> {
  const { ok, days } = await loadStored(uid, day, day)
  return ok ? (days.get(day)?.steps ?? {}) : Promise.reject()
}

export type NewSession = { day: string; kind: ActivityKind; label: string; seconds: number | null; note: string }

/** Adds something that was done on a day, and answers the id under which it stands. */
export async function saveSession(uid: string, id: string, session: NewSession) {
  const row = {
    id,
    user_id: uid,
    local_date: session.day,
    timezone: timeZone(),
    kind: session.kind,
    label: session.label.trim() || null,
    duration_s: session.seconds,
    note: session.note.trim() || null,
    source: 'manual',
  }
  const tells = ['local_date', 'kind', 'label', 'duration_s', 'note'] as const
  const saved = await addOnce('activity_sessions', row, { tells, back: ['id'] })
  if (saved.state === 'failed') console.info('[activity] save session failed', saved.message)
  return saved
}
