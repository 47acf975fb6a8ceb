import { nextTarget, nextTargetLine, warmupGhosts } from '../lift-rules'
import { type ProgramDay, type ProgramExercise, programGhosts } from '../program-rules'
import type { ExerciseHistoryRow } from '../record-rules'
import { isFilled, rowsFor, type WorkoutSet } from '../set-rules'
import { newEntry, type WorkoutEntry } from './workout-draft'

// What comes into a workout by itself: an earlier one, a program's day, and last time's sets.

type Earlier = { name: string; sets: WorkoutSet[] }

export const entriesOf = (earlier: Earlier[], now: number): WorkoutEntry[] =>
  earlier.map(({ name, sets }, at) => ({
    ...newEntry(name, `${name}-${now}-${at}`, sets),
    aim: nextTargetLine(nextTarget(name, sets)),
  }))

export const entriesOfDay = ({ exercises }: ProgramDay, now: number): WorkoutEntry[] =>
  exercises.map((exercise, at) => ({
    ...newEntry(exercise.name, `${exercise.name}-${now}-${at}`, programGhosts(exercise, null)),
    plan: { exercise, isFirst: at === 0 },
  }))

const isUntouched = (set: WorkoutSet) => !set.done && !isFilled(set) && set.weightKg === null

/** Of an exercise in an earlier workout: more was lifted since, so that its sets don't tell what comes next. */
export const isOutdone = ({ ghost = [] }: WorkoutEntry, [last]: readonly ExerciseHistoryRow[]): boolean =>
  Number(last?.best_weight ?? 0) > Math.max(0, ...ghost.map(({ weightKg }) => weightKg ?? 0))

/** An exercise beside last time's sets. What was typed already stays. */
export function withLastSets({ name, sets, plan }: WorkoutEntry, last: WorkoutSet[]): Partial<WorkoutEntry> {
  if (plan) return { ...movedOn(plan.exercise, plan.isFirst, sets, last), plan: undefined }
  return {
    ghost: last,
    aim: nextTargetLine(nextTarget(name, last)),
    sets: sets.length === 1 && sets.every(isUntouched) ? rowsFor(last) : sets,
  }
}

/** A program's exercise, moved on from last time's sets. The day's first one is warmed up for. */
function movedOn(exercise: ProgramExercise, isFirst: boolean, sets: WorkoutSet[], last: WorkoutSet[]) {
  const { name, reps } = exercise
  const ghost = programGhosts(exercise, last)
  const next = nextTarget(name, last, reps)
  // The program may ask for longer than that anyway.
  const aim = next?.durationS === ghost[0]?.durationS ? nextTargetLine(next) : null
  const warmups = isFirst && sets.every(isUntouched) ? warmupGhosts(name, ghost[0]?.weightKg ?? null) : []
  const all = [...warmups, ...ghost]
  return warmups.length > 0 ? { ghost: all, aim, sets: rowsFor(all) } : { ghost, aim }
}
