import type { Database } from '@/core/data/schema.gen'
import { bestSet, volumeKg, type WorkoutSet } from './set-rules'

// A workout beside earlier ones of the same exercise.

/** One earlier logging of an exercise, without its warm-ups. The newest stand first. */
export type ExerciseHistoryRow = Database['public']['Functions']['exercise_history']['Returns'][number]

export type Past = { bestWeight: number | null; bestReps: number | null; volumeKg: number | null }

/** The loggings that were read, and with them the best of all times, which an older server doesn't tell. */
export const pastOf = (history: readonly ExerciseHistoryRow[]): Past[] =>
  history.flatMap(({ best_weight, best_reps, volume_kg, ever_weight, ever_reps, ever_volume }, at) => [
    { bestWeight: Number(best_weight), bestReps: best_reps, volumeKg: Number(volume_kg) },
    ...(at > 0
      ? []
      : [{ bestWeight: Number(ever_weight ?? 0), bestReps: ever_reps, volumeKg: Number(ever_volume ?? 0) }]),
  ])

/** What an exercise beats of all earlier ones, the greatest alone. A first time beats nothing. */
export function detectPr(sets: readonly WorkoutSet[], past: readonly Past[]): 'weight' | 'volume' | 'reps' | null {
  if (past.length === 0) return null
  const most = (of: keyof Past) => Math.max(0, ...past.map((one) => one[of] ?? 0))
  if ((bestSet(sets)?.weightKg ?? 0) > most('bestWeight')) return 'weight'
  if (volumeKg(sets) > most('volumeKg')) return 'volume'
  const reps = sets.map((set) => (set.isWarmup ? 0 : (set.reps ?? 0)))
  return Math.max(0, ...reps) > most('bestReps') ? 'reps' : null
}

/** Whether a set that was just ticked is the heaviest ever, those `before` it in the workout among them. */
export function isNewHeaviest(
  set: WorkoutSet,
  history: readonly ExerciseHistoryRow[],
  before: readonly WorkoutSet[] = [],
): boolean {
  const heaviest = Math.max(0, ...pastOf(history).map(({ bestWeight }) => bestWeight ?? 0))
  const today = before.map(({ done, isWarmup, weightKg }) => (done && !isWarmup ? (weightKg ?? 0) : 0))
  const counts = !!set.done && !set.isWarmup && (set.reps ?? 0) > 0
  return counts && heaviest > 0 && (set.weightKg ?? 0) > Math.max(heaviest, ...today)
}

/** What somebody could lift once, to 0.1 kg. From more than twelve reps it can't be told. */
export const estimatedOneRepMax = (weightKg: number, reps: number): number | null =>
  weightKg > 0 && Number.isFinite(weightKg) && reps >= 1 && reps <= 12
    ? Math.round(weightKg * (1 + reps / 30) * 10) / 10
    : null

export function progressNote(nowKg: number, lastKg: number | null): string | null {
  if (!lastKg || lastKg <= 0 || nowKg <= 0) return null
  const percent = Math.round((Math.abs(nowKg - lastKg) / lastKg) * 100)
  if (percent < 3) return 'About the same as last time'
  return `${percent}% ${nowKg > lastKg ? 'more' : 'less'} than last time`
}
