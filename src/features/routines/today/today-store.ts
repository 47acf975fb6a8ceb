import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { justLoaded } from '@/core/data/loads'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { RoutineAway } from '../away-rules'
import { ROUTINE, RUN, routineOf, runOf } from '../routine-rows'
import type { Routine, RoutineRunRecord } from '../routine-rules'
import { loadAways } from '../routines-store'

/** What the card on Today chooses from. */
export type TodayRoutines = { day: string; routines: Routine[]; runs: RoutineRunRecord[]; aways: RoutineAway[] }

/** Under which the card loads them. */
export const todayRoutinesKey = (uid: string, day: string) => `today-routine:${uid}:${day}`

/** For reminders: as the card has just loaded them. */
export const knownTodayRoutines = (uid: string, day: string): Promise<Answer<TodayRoutines>> =>
  justLoaded(todayRoutinesKey(uid, day), () => loadTodayRoutines(uid, day))

/** Routines with their steps and the day's runs in one request, breaks beside it. */
export async function loadTodayRoutines(uid: string, day: string): Promise<Answer<TodayRoutines>> {
  const rows = backend
    .from('routines')
    .select(`${ROUTINE}, routine_runs(${RUN})`)
    .eq('user_id', uid)
    .is('archived_at', null)
    .is('routine_steps.archived_at', null)
    .eq('routine_runs.local_date', day)
    .order('sort_order')
    .order('created_at')
  const [found, aways] = await Promise.all([ask(rows, isMissingSchema), loadAways(uid, day)])
  if (found.state !== 'ready') return found
  if (aways.state === 'failed') return aways
  return {
    state: 'ready',
    value: {
      day,
      routines: found.value.map(routineOf),
      runs: found.value.flatMap(({ routine_runs }) => routine_runs.map(runOf)),
      aways: aways.state === 'ready' ? aways.value : [],
    },
  }
}
