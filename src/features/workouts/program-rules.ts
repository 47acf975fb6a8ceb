import { nextTarget } from './lift-rules'
import type { WorkoutSet } from './set-rules'

/** An exercise of a ready program: reps or seconds a set. */
export type ProgramExercise = { name: string; sets: number } & (
  | { reps: number; seconds?: undefined }
  | { seconds: number; reps?: undefined }
)

export type ProgramDay = {
  /** Names the workout, and tells later which day was done last. */
  label: string
  short: string
  exercises: ProgramExercise[]
}

export type Program = {
  id: string
  title: string
  line: string
  /** The exercise whose photo stands for the program. */
  picture: string
  noGear?: true
  days: ProgramDay[]
}

/** A program's sets for one exercise, moved on from last time's. */
export function programGhosts(exercise: ProgramExercise, last: readonly WorkoutSet[] | null): WorkoutSet[] {
  const next = nextTarget(exercise.name, last, exercise.reps)
  const timed = exercise.reps === undefined
  const reps = timed ? null : next?.weightKg ? exercise.reps : Math.max(exercise.reps, next?.reps ?? 0)
  const durationS = timed ? Math.max(exercise.seconds, next?.durationS ?? 0) : null
  const weightKg = timed ? null : (next?.weightKg ?? null)
  return Array.from({ length: exercise.sets }, () => ({ reps, weightKg, durationS, isWarmup: false }))
}
