import { cutText, within } from '@/core/cut-text'
import { plainDigits } from '@/core/numbers'
import { inCatalogue, matchExerciseName } from './exercise-names'
import { repWords, type WorkoutSet } from './set-rules'

// Workouts written as text, "bench 3x8 60, plank 3x45s", and what past workouts are called.

export type TypedExercise = { name: string; sets: WorkoutSet[] }
export type ParsedWorkout = { exercises: TypedExercise[]; unclear: string[] }

const UNIT = '(?:s|secs?|seconds?|mins?|minutes?|reps?)'
/** Letters of every alphabet: "20 sätze" doesn't end in seconds. */
const NO_WORD = '(?![\\p{L}\\d])'
/** Not the end of a number with decimals. */
const WHOLE = '(?<!\\d|\\d[.,])'
const SETS_OF = ' *(?:[x×*]|sets?(?: of| *[x×*])?) *'
const WEIGHT_UNIT = '(?:kgs?|kilos?|lbs?|pounds?)'
/** What a number counts that is neither the sets' nor their weight. */
const OTHER_UNIT = `(?:${UNIT}|sets?|rounds?|laps?|k|k?m|mi|miles?|(?:kilo)?met(?:er|re)s?|yards?|h|hours?|k?cal|calories)`
/** In "3x8x60" the weight comes next. "3 sets 60 kg" doesn't say how many. */
const SETS = new RegExp(
  `${WHOLE}(\\d{1,2})${SETS_OF}(\\d{1,4})(?! *${WEIGHT_UNIT}${NO_WORD})(?: *(${UNIT})?${NO_WORD}|(?=x\\d))`,
  'u',
)
const SINGLE = new RegExp(`${WHOLE}(\\d{1,4}) *(${UNIT})${NO_WORD}`, 'u')
const MINUTES_AND_SECONDS = new RegExp(`(\\d{1,3}) *min(?:ute)?s? *(\\d{1,2}) *s(?:ec(?:ond)?s?)?${NO_WORD}`, 'gu')
const WEIGHT = new RegExp(
  `${WHOLE}(?<!rest *)(\\d{1,4}(?:[.,]\\d{1,2})?)(?![.,]?\\d| *${OTHER_UNIT}${NO_WORD}) *(${WEIGHT_UNIT})?${NO_WORD}`,
  'u',
)
const NOT_A_NAME = /(?<![\p{L}\d])(?:at|of|sets?|reps?|kgs?|lbs?|x)(?![\p{L}\d])|[@*]/gu

/** A comma between digits is a decimal one, unless the next exercise begins there: "bench 3x8 62,5", "3x8 60,3x5 squat". */
const BREAK = new RegExp(
  `[\\r\\n;]+|,(?!(?<=\\d,)\\d{1,2}(?!\\d|${SETS_OF}\\d| *${UNIT}${NO_WORD}))|\\sthen(?=\\s)`,
  'iu',
)

const KG_PER_POUND = 0.45359237

/** One typed exercise, or null when something in it can't be read. */
function parsePiece(piece: string): TypedExercise | null {
  const inSeconds = (_: string, minutes: string, seconds: string) => `${Number(minutes) * 60 + Number(seconds)} s`
  let text = ` ${piece.toLowerCase().replaceAll('×', 'x').replace(MINUTES_AND_SECONDS, inSeconds)} `
  const take = (pattern: RegExp) => {
    const found = pattern.exec(text)
    if (found) text = `${text.slice(0, found.index)} ${text.slice(found.index + found[0].length)}`
    return found
  }

  const many = take(SETS)
  const found = many ?? take(SINGLE)
  // What still holds sets is a second exercise, not a part of the name.
  if (!found || SETS.test(text)) return null
  const setCount = many ? Number(many[1]) : 1
  const [amount, unit = 'reps'] = many ? [many[2], many[3]] : [found[1], found[2]]
  const timed = !unit.startsWith('rep')
  const count = Number(amount) * (unit.startsWith('min') ? 60 : 1)

  const weight = take(WEIGHT)
  let weightKg = weight ? Number(weight[1]?.replace(',', '.')) : null
  if (weightKg && /^[lp]/.test(weight?.[2] ?? '')) weightKg = Math.round(weightKg * KG_PER_POUND * 10) / 10

  const name = matchExerciseName(text.replace(NOT_A_NAME, ' '))
  // A number that is left there was meant for something else.
  const readable =
    name && !/\d/.test(name) && setCount >= 1 && setCount <= 20 && count >= 1 && count <= (timed ? 36_000 : 1000)
  if (!readable || (weightKg ?? 0) > 1000) return null
  const set = () => ({ reps: timed ? null : count, weightKg, durationS: timed ? count : null, isWarmup: false })
  return { name, sets: Array.from({ length: setCount }, set) }
}

export function parseWorkoutText(text: string): ParsedWorkout {
  const parsed: ParsedWorkout = { exercises: [], unclear: [] }
  for (const part of plainDigits(text).split(BREAK)) {
    const piece = part.trim()
    if (!piece) continue
    const exercise = parsePiece(piece)
    if (exercise) parsed.exercises.push(exercise)
    else parsed.unclear.push(piece)
  }
  return parsed
}

/** "Bench Press: 3 × 8 at 60 kg". */
export function typedLine({ name, sets }: TypedExercise): string {
  const [first] = sets
  if (!first) return name
  const value = first.reps === null ? `${first.durationS} s` : `${first.reps}`
  const single = first.reps === null ? value : repWords(first.reps)
  const weight = first.weightKg ? ` at ${first.weightKg} kg` : ''
  return `${within(name)}: ${sets.length > 1 ? `${sets.length} × ${value}` : single}${weight}`
}

/** What a workout is called that nobody has named: "Bench Press and 1 more". */
export function autoLabel([first = '', ...others]: string[]): string {
  const more = others.length > 0 ? ` and ${others.length} more` : ''
  return cutText(first, 80 - more.length) + more
}

/** Whether the app itself named a workout, because nobody else did. */
export function isAutoLabel(label: string | null): boolean {
  const text = (label ?? '').trim()
  return text === '' || /^\d+ exercises?$| and \d+ more$/i.test(text) || inCatalogue(text) !== null
}

type Candidate = { id: string; label: string | null; exercises: number }

/** The newest workout of each name, those without one each for itself. */
export function recentWorkouts<T extends Candidate>(newestFirst: T[], n = 4): T[] {
  const byName = new Map<string, T>()
  for (const workout of newestFirst) {
    const name = workout.label?.trim().toLowerCase() || `id:${workout.id}`
    if (workout.exercises > 0 && !byName.has(name)) byName.set(name, workout)
  }
  return [...byName.values()].slice(0, n)
}

type Done = Omit<Candidate, 'exercises'> & { activity_exercises: { name: string; sort_order: number }[] }

/** What can be done again. Without a name the very last one is just that, and any other goes by its exercises. */
export function toDoAgain<T extends Done>(newestFirst: T[], n?: number) {
  const called = newestFirst.map(({ activity_exercises: done, ...workout }) => {
    const names = [...done].sort((a, b) => a.sort_order - b.sort_order).map(({ name }) => name)
    return { ...workout, label: workout.label?.trim() || autoLabel(names), exercises: done.length }
  })
  const [last] = newestFirst
  return recentWorkouts(called, n).map((one) => (one.id === last?.id ? { ...one, label: last.label } : one))
}
