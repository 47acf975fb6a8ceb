import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { shiftDay } from '@/core/days'
import { isId } from '@/core/ids'
import { backEndsOn, type RoutineAway } from './away-rules'
import { AWAY, awayOf, ROUTINE, routineOf } from './routine-rows'
import type { Routine } from './routine-rules'

// Routines with their steps, breaks and times for Ramadan. Days' runs are in `runs-store.ts`, the editor's in
// `save-routine.ts`.

const AWAY_DAYS_KEPT = 60

const now = () => new Date().toISOString()

/** In their order, without those that were put away. */
export async function loadRoutines(uid: string): Promise<Answer<Routine[]>> {
  const rows = backend
    .from('routines')
    .select(ROUTINE)
    .eq('user_id', uid)
    .is('archived_at', null)
    .is('routine_steps.archived_at', null)
    .order('sort_order')
    .order('created_at')
  return mapAnswer(await ask(rows, isMissingSchema), (found) => found.map(routineOf))
}

/** One routine, also one that was put away; null when there is none. */
export async function loadRoutine(routineId: string): Promise<Answer<Routine | null>> {
  if (!isId(routineId)) return { state: 'ready', value: null }
  const row = backend
    .from('routines')
    .select(ROUTINE)
    .eq('id', routineId)
    .is('routine_steps.archived_at', null)
    .maybeSingle()
  return mapAnswer(await ask(row, isMissingSchema), (found) => found && routineOf(found))
}

/** Takes a routine off every list, for good. Its days stay. */
export const archiveRoutine = (routineId: string) => updateOne('routines', routineId, { archived_at: now() })

export const setRemindAt = (routineId: string, remindAt: string | null) =>
  updateOne('routines', routineId, { remind_at: remindAt, updated_at: now() })

/** Breaks and stretches of Ramadan, newest first, without those that ended long ago. */
export async function loadAways(uid: string, today: string): Promise<Answer<RoutineAway[]>> {
  const rows = backend
    .from('routine_away')
    .select(AWAY)
    .eq('user_id', uid)
    .or(`ends_on.is.null,ends_on.gte.${shiftDay(today, -AWAY_DAYS_KEPT)}`)
    .order('starts_on', { ascending: false })
  return mapAnswer(await ask(rows, isMissingSchema), (found) => found.map(awayOf))
}

/** Keep the stretch's id until this has answered "ready": sent again it is the same stretch. */
export async function startAway(uid: string, away: RoutineAway): Promise<Answer<RoutineAway>> {
  const ramadan = away.kind === 'ramadan'
  const row = {
    id: away.id,
    user_id: uid,
    routine_id: ramadan ? null : away.routineId,
    kind: away.kind,
    reason: ramadan ? null : away.reason,
    starts_on: away.startsOn,
    ends_on: away.endsOn,
  }
  return mapAnswer(await addOnce('routine_away', row, { isOurs: true }), () => ({
    ...away,
    routineId: row.routine_id,
    reason: row.reason,
  }))
}

/** Ends a stretch with yesterday. One that began today, or is still to begin, goes. */
export async function endAway(away: RoutineAway, today: string): Promise<Answer<unknown>> {
  const lastDay = backEndsOn(away, today)
  return lastDay ? updateOne('routine_away', away.id, { ends_on: lastDay }) : deleteOne('routine_away', away.id)
}

/** When routines are reminded of in Ramadan, by routine. */
export async function loadRamadanTimes(uid: string): Promise<Answer<Record<string, string>>> {
  const rows = backend.from('routine_ramadan_times').select('routine_id, remind_at').eq('user_id', uid)
  return mapAnswer(await ask(rows, isMissingSchema), (found) =>
    Object.fromEntries(found.map((time) => [time.routine_id, time.remind_at])),
  )
}

/** With no time, the routine keeps its own in Ramadan too. */
export function saveRamadanTime(uid: string, routineId: string, remindAt: string | null): Promise<Answer<unknown>> {
  const which = { routine_id: routineId }
  if (!remindAt) return deleteOne('routine_ramadan_times', which)
  const time = { ...which, user_id: uid, remind_at: remindAt, updated_at: now() }
  return surely(rowName('routine_ramadan_times', which), () =>
    ask(backend.from('routine_ramadan_times').upsert(time, { onConflict: 'routine_id' })),
  )
}

export type HabitChoice = { id: string; name: string; icon: string }

export async function loadHabitChoices(uid: string): Promise<Answer<HabitChoice[]>> {
  const rows = backend
    .from('habits')
    .select('id, name, icon')
    .eq('user_id', uid)
    .is('archived_at', null)
    .order('created_at')
  return mapAnswer(await ask(rows, isMissingSchema), (found) =>
    found.map(({ id, name, icon }) => ({ id, name: name || 'Habit', icon: icon || 'Target' })),
  )
}
