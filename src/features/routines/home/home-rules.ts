import { clockTime } from '@/core/days'
import { awayOn, type RoutineAway } from '../away-rules'
import {
  PARTS,
  partNow,
  progress,
  type Routine,
  type RoutinePart,
  type RoutineRunRecord,
  routineOnDay,
} from '../routine-rules'
import { askedSteps } from '../today/card-rules'

export type Sections = {
  /** Today's routines, by the part of the day that they are for: the one that it is comes first. */
  due: { part: RoutinePart; routines: Routine[] }[]
  resting: Routine[]
  /** Those that another day has. */
  others: Routine[]
}

export function sectionsOf(
  routines: readonly Routine[],
  aways: readonly RoutineAway[],
  today: string,
  hour: number,
): Sections {
  const now = partNow(hour)
  const parts = [now, ...PARTS.filter((part) => part !== now)]
  const rests = ({ id }: Routine) => awayOn(aways, id, today) !== null
  const due = routines.filter((routine) => routineOnDay(routine, today) && !rests(routine))
  return {
    due: parts
      .map((part) => ({ part, routines: due.filter((routine) => routine.part === part) }))
      .filter((group) => group.routines.length > 0),
    resting: routines.filter(rests),
    others: routines.filter((routine) => !routineOnDay(routine, today) && !rests(routine)),
  }
}

/** How far today's run is, and what its button says. */
export function runStatus(routine: Routine, run: RoutineRunRecord | null, today: string) {
  if (run?.finishedAt) return { words: `Done at ${clockTime(run.finishedAt)}`, button: 'Open' }
  const { answered, done, total } = progress(run, askedSteps(routine, run, today))
  return answered > 0 ? { words: `${done} of ${total} done`, button: 'Continue' } : { words: '', button: 'Start' }
}

/** Offers to let the moment that a routine comes after remind of it. */
export function fadeLine(anchor: string): string {
  const moment = anchor.trim().replace(/[.!]+$/, '')
  const within = /^I(?!\w)/.test(moment) ? moment : moment.charAt(0).toLowerCase() + moment.slice(1)
  return `You've been doing this ${within}. Keep the reminder, or let your moment be the reminder?`
}
