import { inCatalogue } from './exercise-names'
import { isHeld, isWorkSet, MOST_KG, MOST_REPS, MOST_SECONDS, shownValues, type WorkoutSet } from './set-rules'

// What to lift next: steps of weight, the next target, warm-ups and the plates for a bar.

const DUMBBELL_NAMES = new Set([
  'arnold press',
  'lateral raise',
  'front raise',
  'rear delt fly',
  'hammer curl',
  'concentration curl',
  'goblet squat',
])

const BARBELL_NAMES = new Set([
  'bench press',
  'incline bench press',
  'decline bench press',
  'close grip bench press',
  'barbell row',
  'deadlift',
  'rack pull',
  'romanian deadlift',
  'sumo deadlift',
  'overhead press',
  'back squat',
  'front squat',
  'hip thrust',
  'barbell curl',
  'power clean',
  'clean and press',
  'thruster',
])

export function liftGear(name: string): 'dumbbell' | 'barbell' | 'other' {
  const lift = name.trim().toLowerCase()
  if (/dumbbell|\bdb\b/.test(lift) || DUMBBELL_NAMES.has(lift)) return 'dumbbell'
  return lift.includes('barbell') || BARBELL_NAMES.has(lift) ? 'barbell' : 'other'
}

/** Whether seconds may be what counts. Of the catalogue's lifts everybody counts the reps. */
export const canBeHeld = (name: string): boolean => liftGear(name) === 'other' && (isHeld(name) || !inCatalogue(name))

/** Dumbbells come a kilogram apart, plates for a bar in pairs. */
export const weightStep = (name: string): number => (liftGear(name) === 'dumbbell' ? 1 : 2.5)

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))
const hundredths = (kg: number) => Math.round(kg * 100) / 100

export const stepWeight = (kg: number | null, delta: number): number =>
  within(hundredths((kg ?? 0) + delta), 0, MOST_KG)

export const stepCount = (count: number | null, delta: number, most = MOST_REPS): number =>
  within((count ?? 0) + delta, 1, most)

/** What a press on the weight's stepper changes. Reps that stand in grey become the set's own with it. */
export function stepSetWeight(name: string, set: WorkoutSet, ghost: WorkoutSet | undefined, by: 1 | -1) {
  const { timed, weightKg, count } = shownValues(set, ghost)
  const stepped: Partial<WorkoutSet> = { weightKg: stepWeight(weightKg, by * weightStep(name)) }
  return timed || set.reps !== null || count === null ? stepped : { ...stepped, reps: count }
}

/** The same for reps or seconds, and a weight in grey. */
export function stepSetCount(set: WorkoutSet, ghost: WorkoutSet | undefined, by: 1 | -1): Partial<WorkoutSet> {
  const { timed, weightKg, count } = shownValues(set, ghost)
  if (timed) return { durationS: stepCount(count, by * 5, MOST_SECONDS) }
  const reps = stepCount(count, by)
  return set.weightKg === null && weightKg !== null ? { reps, weightKg } : { reps }
}

export type NextTarget = {
  weightKg: number | null
  reps: number | null
  durationS: number | null
  /** Last time went well enough for a little more. */
  up: boolean
}

/** What last time's sets ask for next. `goal` is the reps that a program wants. */
export function nextTarget(
  name: string,
  last: readonly WorkoutSet[] | null,
  goal: number | null = null,
): NextTarget | null {
  const sets = (last ?? []).filter(isWorkSet)
  const [first] = sets
  if (!first) return null
  if (sets.every(({ reps }) => !reps)) {
    const seconds = first.durationS ?? 0
    const up = sets.every(({ durationS }) => (durationS ?? 0) >= seconds)
    return { weightKg: null, reps: null, durationS: up ? seconds + 5 : seconds, up }
  }
  const reps = goal ?? first.reps ?? 0
  const up = reps > 0 && sets.every((set) => (set.reps ?? 0) >= reps)
  const heaviest = Math.max(...sets.map(({ weightKg }) => weightKg ?? 0))
  if (heaviest === 0) {
    // One more than a program's reps is no step for whoever did so many last time.
    const isMore = sets.some((set) => (set.reps ?? 0) <= reps)
    return { weightKg: null, reps: up ? reps + 1 : reps, durationS: null, up: up && isMore }
  }
  return { weightKg: up ? stepWeight(heaviest, weightStep(name)) : heaviest, reps, durationS: null, up }
}

export function nextTargetLine(target: NextTarget | null): string | null {
  if (!target?.up) return null
  const { weightKg, reps, durationS } = target
  if (weightKg !== null) return `Every rep last time, so a little more: ${weightKg} kg.`
  return durationS === null
    ? `Every rep last time, so one more: ${reps} reps.`
    : `Held it every set last time, so ${durationS} s now.`
}

/** One or two lighter sets before heavy ones. */
export function warmupGhosts(name: string, workingKg: number | null): WorkoutSet[] {
  if (workingKg === null || workingKg < 30) return []
  const step = weightStep(name)
  const floor = liftGear(name) === 'barbell' ? BAR_KG : step
  const share = (part: number) => Math.max(floor, Math.floor((workingKg * part) / step) * step)
  const warmup = (reps: number, weightKg: number) => ({ reps, weightKg, durationS: null, isWarmup: true })
  const [light, middle] = [share(0.5), share(0.75)]
  return middle > light && middle < workingKg ? [warmup(8, light), warmup(5, middle)] : [warmup(8, light)]
}

/** For one side of a bar. */
export const PLATES_KG = [25, 20, 15, 10, 5, 2.5, 1.25]
export const BAR_KG = 20

export type Plates = { perSide: number[]; loadedKg: number; exact: boolean }

/** The plates that come closest to a weight without going over it. */
export function platesFor(targetKg: number, barKg = BAR_KG): Plates {
  // In quarters of a kilogram, whole ones but for what the machine's fractions add.
  let quarters = Math.floor(Math.round(((targetKg - barKg) / 2) * 400) / 100)
  const perSide: number[] = []
  for (const plate of PLATES_KG) {
    while (quarters >= plate * 4) {
      perSide.push(plate)
      quarters -= plate * 4
    }
  }
  const loadedKg = hundredths(barKg + 2 * perSide.reduce((sum, plate) => sum + plate, 0))
  return { perSide, loadedKg, exact: Math.abs(loadedKg - targetKg) <= 0.001 }
}

export const platesLine = (perSide: readonly number[]): string => perSide.join(' + ')
