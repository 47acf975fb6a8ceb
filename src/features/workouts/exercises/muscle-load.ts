import { currentLibrary, dbFor, type Library, listed } from './library'
import { MUSCLE_WORD, type Muscle } from './words'

/** How many working sets an exercise had. */
export type SetCount = { name: string; sets: number }

/** Sets by muscle, in the order in which the muscles first worked. */
export type MuscleLoad = ReadonlyMap<Muscle, number>

export const LEVELS = [0, 1, 2, 3] as const
export type WorkLevel = (typeof LEVELS)[number]

/** A set counts whole for the muscle that does most of the work, and half for those that help. */
export function muscleLoad(counts: SetCount[], library: Library = currentLibrary()): MuscleLoad {
  const load = new Map<Muscle, number>()
  const add = (muscle: Muscle, sets: number) => load.set(muscle, (load.get(muscle) ?? 0) + sets)
  for (const { name, sets } of counts) {
    const exercise = sets > 0 ? dbFor(name, library) : null
    for (const muscle of exercise?.primary ?? []) add(muscle, sets)
    for (const muscle of exercise?.secondary ?? []) add(muscle, sets / 2)
  }
  return load
}

/** How much a muscle worked beside the one that worked most. */
export function levelOf(load: MuscleLoad, muscle: Muscle): WorkLevel {
  const own = load.get(muscle) ?? 0
  if (own <= 0) return 0
  const share = own / Math.max(...load.values())
  return share >= 0.67 ? 3 : share >= 0.34 ? 2 : 1
}

/** "Quads, calves, glutes and hamstrings": those that worked most. */
export function workedLine(load: MuscleLoad, limit = 4): string {
  const line = listed(
    [...load]
      .filter(([muscle]) => levelOf(load, muscle) >= 2)
      .sort(([, a], [, b]) => b - a)
      .slice(0, limit)
      .map(([muscle]) => MUSCLE_WORD[muscle].toLowerCase()),
  )
  return line.charAt(0).toUpperCase() + line.slice(1)
}
