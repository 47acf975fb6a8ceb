import { shiftDay, sundayOf } from '@/core/days'
import type { WeekMark } from '@/ui/screen/week'
import { awayOn, type RoutineAway } from './away-rules'
import {
  onDay,
  type Routine,
  type RoutinePart,
  type RoutineRunRecord,
  type RunDay,
  routineOnDay,
} from './routine-rules'

/** How routines went over weeks, and which of them it is time for. */

export function runDayOf({ routineId, localDate, finishedAt, steps }: RoutineRunRecord): RunDay {
  const finished = finishedAt !== null
  const didSomething = finished || Object.values(steps).some(({ status }) => status === 'done')
  return { routineId, localDate, finished, didSomething }
}

/** Today's week from Sunday, for one routine and its runs. A day is off when it isn't the routine's, or on a break. */
export function weekMarks(
  { days }: Pick<Routine, 'days'>,
  runs: readonly RunDay[],
  today: string,
  isAway: (day: string) => boolean = () => false,
): WeekMark[] {
  const byDay = new Map(runs.map((run) => [run.localDate, run]))
  const markOf = (day: string) => {
    const run = byDay.get(day)
    if (run?.didSomething) return run.finished ? 'done' : 'some'
    if (day > today) return 'future'
    return !onDay(days, day) || isAway(day) ? 'off' : 'none'
  }
  return [0, 1, 2, 3, 4, 5, 6].map((later) => {
    const date = shiftDay(sundayOf(today), later)
    return { date, mark: markOf(date), isToday: date === today }
  })
}

type Due = Pick<Routine, 'id' | 'archivedAt' | 'days' | 'createdOn'>

const isDue = (routine: Due, stretches: readonly RoutineAway[], day: string) =>
  day >= routine.createdOn && routineOnDay(routine, day) && !awayOn(stretches, routine.id, day)

/** The last day on which anything was done, when enough due days have passed since with nothing; else null. */
export function welcomeBackFor(
  routines: readonly Due[],
  runs: readonly RunDay[],
  stretches: readonly RoutineAway[],
  today: string,
  missedNeeded = 5,
  lookBack = 60,
): string | null {
  const active = new Set(runs.filter(({ didSomething }) => didSomething).map(({ localDate }) => localDate))
  if (active.has(today)) return null
  let missed = 0
  for (let ago = 1; ago <= lookBack; ago += 1) {
    const day = shiftDay(today, -ago)
    if (active.has(day)) return missed >= missedNeeded ? day : null
    if (routines.some((routine) => isDue(routine, stretches, day))) missed += 1
  }
  return null
}

const FADE_DAYS = 21
const FADE_DUE = 10

/** Whether a routine goes so well without being reminded of that its reminder may be offered to end. */
export function fadeOfferDue(
  routine: Due & Pick<Routine, 'remindAt' | 'anchor'>,
  runs: readonly RunDay[],
  stretches: readonly RoutineAway[],
  today: string,
): boolean {
  if (!routine.remindAt || !routine.anchor?.trim()) return false
  const kept = new Set(
    runs.filter((run) => run.routineId === routine.id && run.didSomething).map((run) => run.localDate),
  )
  const due = Array.from({ length: FADE_DAYS }, (_, ago) => shiftDay(today, -ago - 1)).filter((day) =>
    isDue(routine, stretches, day),
  )
  return due.length >= FADE_DUE && due.filter((day) => kept.has(day)).length * 5 >= due.length * 4
}

/** The routine to offer now. What belongs to the morning isn't offered in the evening. */
export function routineForNow(
  routines: readonly Routine[],
  runs: readonly Pick<RunDay, 'routineId' | 'localDate' | 'finished'>[],
  today: string,
  part: RoutinePart,
  stretches: readonly RoutineAway[] = [],
): Routine | null {
  const finished = new Set(runs.filter((run) => run.finished && run.localDate === today).map((run) => run.routineId))
  const open = routines.filter(
    (routine) => routineOnDay(routine, today) && !finished.has(routine.id) && !awayOn(stretches, routine.id, today),
  )
  const parts: RoutinePart[] = part === 'morning' ? ['morning', 'anytime', 'evening'] : ['evening', 'anytime']
  for (const wanted of parts) {
    const [first] = open.filter((routine) => routine.part === wanted).sort((a, b) => a.sortOrder - b.sortOrder)
    if (first) return first
  }
  return null
}
