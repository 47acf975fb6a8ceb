import { onChanged, type TableName } from '@/core/data/changed'
import { parseTime, shiftDay, storedTime } from '@/core/days'
import { awayOn, type RoutineAway, ramadanOn } from '@/features/routines/away-rules'
import { type Routine, routineOnDay, stepsForDay } from '@/features/routines/routine-rules'
import { isRunDone } from '@/features/routines/today/card-rules'
import { knownTodayRoutines } from '@/features/routines/today/today-store'
import { REMIND_DAYS, type RoutineTime } from './reminder-rules'
import { atLocal } from './todo-rules'

const KEPT_MS = 120_000
/** Tables that decide when routines remind. */
export const ROUTINE_TABLES = [
  'routines',
  'routine_steps',
  'routine_away',
  'routine_runs',
  'routine_run_steps',
] satisfies TableName[]

/** When routines remind, from yesterday on. `finished` names those that are done with today and remind no more. */
export function routineTimesFrom(
  routines: readonly Routine[],
  aways: readonly RoutineAway[],
  today: string,
  finished: readonly string[] = [],
): RoutineTime[] {
  const days = Array.from({ length: REMIND_DAYS + 3 }, (_, later) => shiftDay(today, later - 1))
  return routines.flatMap((routine) => {
    const at = parseTime(routine.remindAt)
    if (!at) return []
    const time = storedTime(at.hour, at.minute)
    return days
      .filter((day) => routineOnDay(routine, day) && stepsForDay(routine.steps, day).length > 0)
      .filter((day) => !awayOn(aways, routine.id, day) && !ramadanOn(aways, day))
      .filter((day) => day !== today || !finished.includes(routine.id))
      .map((day) => ({ at: atLocal(day, time)?.getTime() ?? 0, time }))
  })
}

let known: { key: string; at: number; value: RoutineTime[] } | null = null
onChanged((tables) => {
  if (ROUTINE_TABLES.some((table) => tables.has(table))) known = null
})

/** The same for a person, read again after two minutes or a change. Null: it can't be told. */
export async function loadRoutineTimes(uid: string, today: string): Promise<RoutineTime[] | null> {
  const key = `${uid}:${today}`
  if (known?.key === key && Date.now() - known.at < KEPT_MS) return known.value
  const found = await knownTodayRoutines(uid, today)
  if (found.state !== 'ready') return found.state === 'missing' ? [] : null
  const { routines, aways, runs } = found.value
  const finished = routines.flatMap((routine) =>
    runs.some((run) => run.routineId === routine.id && isRunDone(routine, run, today)) ? routine.id : [],
  )
  const value = routineTimesFrom(routines, aways, today, finished)
  known = { key, at: Date.now(), value }
  return value
}
