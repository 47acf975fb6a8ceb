import type { WorkoutEntry } from '../log/workout-draft'
import { isTimedSet, repWords, shownValues, type WorkoutSet } from '../set-rules'

export type Cursor = { e: number; s: number }

/** The first set that is still to be done, and its exercise; null when nothing is left but what was skipped. */
export function guidedCursor(
  entries: readonly Pick<WorkoutEntry, 'key' | 'sets'>[],
  skipped: readonly string[],
): Cursor | null {
  const isOpen = ({ done }: WorkoutSet) => !done
  const e = entries.findIndex(({ key, sets }) => !skipped.includes(key) && sets.some(isOpen))
  return e < 0 ? null : { e, s: entries[e]?.sets.findIndex(isOpen) ?? 0 }
}

/** "60 kg × 8", "8 reps", "45 s"; empty for a set of which nothing is known. */
export function plannedText(set: WorkoutSet, ghost?: WorkoutSet | null): string {
  const { count, weightKg } = shownValues(set, ghost)
  if (count !== null && isTimedSet(set, ghost)) return `${count} s`
  if (count === null) return weightKg === null ? '' : `${weightKg} kg`
  return weightKg ? `${weightKg} kg × ${count}` : repWords(count)
}
