import {
  lighterSteps,
  progress,
  type Routine,
  type RoutineRunRecord,
  stepCount,
  stepsForDay,
  totalMinutes,
} from '../routine-rules'

/** Which steps a run asks for: all of the day's, or those of the lighter version. */
export function askedSteps(routine: Routine, run: RoutineRunRecord | null, day: string) {
  const steps = stepsForDay(routine.steps, day)
  return (run?.lighter && lighterSteps(steps)) || steps
}

/** Whoever has answered every step has done it, with or without a press on "Finish". */
export const isRunDone = (routine: Routine, run: RoutineRunRecord, day: string): boolean =>
  run.finishedAt !== null || progress(run, askedSteps(routine, run, day)).complete

/** Above the routine's name: when it is for. */
export function whenLabel(part: Routine['part'], now: Routine['part']): string {
  if (part === 'anytime') return 'Today'
  if (part !== now) return 'Later today'
  return part === 'evening' ? 'This evening' : 'This morning'
}

/** "2 of 5", and before anything is answered how long it takes. */
export function countLabel(run: RoutineRunRecord | null, asked: ReturnType<typeof askedSteps>): string {
  const { answered, done, total } = progress(run, asked)
  if (answered > 0) return `${done} of ${total}`
  const minutes = totalMinutes(asked)
  return minutes === null ? stepCount(total) : `About ${minutes} min`
}
