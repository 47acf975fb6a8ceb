import { exerciseKey } from './exercise-names'

// The sets of an exercise: while they are logged, and in a word afterwards.

export type WorkoutSet = {
  reps: number | null
  /** None for a set without weight. */
  weightKg: number | null
  /** A timed set has seconds and no reps. */
  durationS: number | null
  isWarmup: boolean
  /** Whether it asks for seconds while it holds nothing yet. Where nobody said so, it goes by its ghost. */
  timed?: boolean
  /** Ticked, while a workout is being logged. */
  done?: boolean
}

/**
 * Last time's sets or a program's, matched to those being logged by their places. A ghost's value stands in grey where the
 * set has none of its own, and a tick makes it the set's.
 */
export type Ghosts = readonly WorkoutSet[]

export const MOST_REPS = 1000
export const MOST_SECONDS = 36_000
export const MOST_KG = 1000

export const repWords = (reps: number): string => (reps === 1 ? '1 rep' : `${reps} reps`)

/** Reps or seconds: what a set needs to be stored. */
export const isFilled = ({ reps, durationS }: Pick<WorkoutSet, 'reps' | 'durationS'>): boolean =>
  (reps ?? 0) > 0 || (durationS ?? 0) > 0

export const isWorkSet = (set: WorkoutSet): boolean => !set.isWarmup && isFilled(set)

const worked = (sets: readonly WorkoutSet[]) => sets.filter(({ isWarmup }) => !isWarmup)

export function isTimedSet(set: WorkoutSet, ghost?: WorkoutSet | null): boolean {
  if (set.reps !== null) return false
  return set.durationS !== null || (set.timed ?? (ghost?.reps === null && ghost.durationS !== null))
}

/** A set that was ticked without a weight has none, whatever is found of last time afterwards. */
export const ghostBehind = <Ghost>(set: WorkoutSet, ghost: Ghost): Ghost | undefined =>
  set.done && isFilled(set) ? undefined : ghost

/** What a set shows: its own values, and its ghost's where it has none. The count is in seconds for a timed set. */
export function shownValues(set: WorkoutSet, found?: WorkoutSet | null) {
  const ghost = ghostBehind(set, found)
  const timed = isTimedSet(set, ghost)
  const count = timed ? (set.durationS ?? ghost?.durationS) : (set.reps ?? ghost?.reps)
  return { timed, count: count ?? null, weightKg: set.weightKg ?? ghost?.weightKg ?? null }
}

/** Never reps and seconds at once: last time's seconds don't belong to a set that has reps. */
function filled(set: WorkoutSet, ghost?: WorkoutSet | null): WorkoutSet {
  const { timed, count, weightKg } = shownValues(set, ghost)
  return { ...set, ...(timed ? { durationS: count } : { reps: count }), weightKg, done: true }
}

/** Ticks a set with its ghost's values where it has none, or unticks it with all that it holds. */
export const tickSet = (set: WorkoutSet, ghost?: WorkoutSet | null): WorkoutSet =>
  set.done ? { ...set, done: false } : filled(set, ghost)

export const emptySet = (isWarmup = false): WorkoutSet => ({ reps: null, weightKg: null, durationS: null, isWarmup })

/** What is held rather than repeated, as far as its name tells. */
const HELD = /\b(planks?|holds?|dead hangs?|wall sits?|l sits?|stretch)\b/
export const isHeld = (name: string): boolean => HELD.test(exerciseKey(name) ?? '')

/** The empty set of an exercise that was never logged. */
export const firstSet = (name: string): WorkoutSet => (isHeld(name) ? { ...emptySet(), timed: true } : emptySet())

/** Asks for seconds in place of reps, or the other way round. A number that was typed already is kept. */
export function countedIn(set: WorkoutSet, timed: boolean): WorkoutSet {
  const count = set.reps ?? set.durationS
  return { ...set, timed, reps: timed ? null : count && Math.min(MOST_REPS, count), durationS: timed ? count : null }
}

/** One more set like the last one. */
export function setAfter(last: WorkoutSet, ghost?: WorkoutSet | null): WorkoutSet {
  const { reps, weightKg, durationS } = last
  return { reps, weightKg, durationS, isWarmup: false, ...(isTimedSet(last, ghost) && { timed: true }) }
}

/** An empty set to fill in for each ghost. */
export const rowsFor = (ghosts: Ghosts): WorkoutSet[] =>
  ghosts.length > 0 ? ghosts.map(({ isWarmup }) => emptySet(isWarmup)) : [emptySet()]

export const fillFromGhosts = (sets: readonly WorkoutSet[], ghosts?: Ghosts | null): WorkoutSet[] =>
  sets.map((set, at) => (ghosts?.[at] ? filled(set, ghosts[at]) : set))

export const savableWithGhosts = (sets: readonly WorkoutSet[], ghosts?: Ghosts | null): number =>
  fillFromGhosts(sets, ghosts).filter(isFilled).length

/** The sets that would be left out of the workout: only their ghosts hold something. */
export const greyLeft = (sets: readonly WorkoutSet[], ghosts?: Ghosts | null): number =>
  savableWithGhosts(sets, ghosts) - sets.filter(isFilled).length

export const volumeKg = (sets: readonly WorkoutSet[]): number =>
  worked(sets).reduce((sum, { reps, weightKg }) => sum + (reps ?? 0) * (weightKg ?? 0), 0)

/** The heaviest set, of equal ones the one with more reps. */
export function bestSet(sets: readonly WorkoutSet[]): WorkoutSet | null {
  const [first, ...others] = worked(sets).filter(({ reps, weightKg }) => reps !== null && weightKg !== null)
  if (!first) return null
  const lead = (a: WorkoutSet, b: WorkoutSet) => (a.weightKg ?? 0) - (b.weightKg ?? 0) || (a.reps ?? 0) - (b.reps ?? 0)
  return others.reduce((best, set) => (lead(set, best) > 0 ? set : best), first)
}

/** "3 × 8 at 60kg", or the sets one by one. Those that hold nothing yet say nothing. */
export function describeSets(sets: readonly WorkoutSet[]): string {
  const told = worked(sets).filter((set) => isFilled(set) || set.weightKg !== null)
  const [first] = told
  if (!first) return 'no sets'
  const sameReps = first.reps !== null && told.every(({ reps }) => reps === first.reps)
  if (sameReps && told.every(({ weightKg }) => (weightKg ?? 0) === (first.weightKg ?? 0)))
    return `${told.length} × ${first.reps}${first.weightKg ? ` at ${first.weightKg}kg` : ''}`
  return told
    .map(({ reps, weightKg, durationS }) => {
      const count = reps === null ? durationS && `${durationS}s` : `${reps}`
      return [count, weightKg && `${weightKg}kg`].filter(Boolean).join('×')
    })
    .join(', ')
}
