import { EXERCISE_CATALOGUE, EXERCISE_GROUPS, type ExerciseGroup } from '../exercise-catalogue'
import { exerciseKey, isBodyweight, searchExercises } from '../exercise-names'
import { CATALOGUE_ROWS } from './catalogue-rows'
import { currentLibrary, dbFor, type Library, noEquipment } from './library'
import type { DbExercise } from './words'

export const NO_GEAR = 'No equipment'
export const PICKER_GROUPS = [...EXERCISE_GROUPS, NO_GEAR] as const
export type PickerGroup = ExerciseGroup | typeof NO_GEAR

export type PickerRow = {
  /** What is logged: the catalogue's name, else the library's. */
  name: string
  bodyweight: boolean
  db: DbExercise | null
}

const wordsOf = (query: string) => exerciseKey(query)?.split(' ') ?? []

/**
 * Exercises whose names hold every typed word: those that begin with the query first, stretches after the others, short
 * names before long ones.
 */
export function searchLibrary(
  query: string,
  limit = 20,
  skip: ReadonlySet<string> = new Set(),
  library: Library = currentLibrary(),
): DbExercise[] {
  const words = wordsOf(query)
  if (words.join('').length < 2) return []
  const phrase = words.join(' ')
  const hits = library.exercises.flatMap((exercise) => {
    const name = exerciseKey(exercise.name) ?? ''
    if (skip.has(exercise.id) || !words.every((word) => name.includes(word))) return []
    // Names have at most 200 characters.
    const order = (name.startsWith(phrase) ? 0 : 2000) + (exercise.category === 'stretching' ? 1000 : 0)
    return { exercise, order: order + exercise.name.length }
  })
  return hits
    .sort((a, b) => a.order - b.order)
    .slice(0, limit)
    .map(({ exercise }) => exercise)
}

/** What the catalogue calls an exercise of the library. Of two such names the one nearer to the library's own. */
export function catalogueNameOf({ id, name }: DbExercise): string | null {
  const words = wordsOf(name)
  const shared = (other: string) => wordsOf(other).filter((word) => words.includes(word)).length
  const names = Object.keys(CATALOGUE_ROWS).filter((known) => CATALOGUE_ROWS[known]?.[0] === id)
  return names.sort((a, b) => shared(b) - shared(a))[0] ?? null
}

const catalogueRow = (name: string, library: Library, db = dbFor(name, library)): PickerRow => ({
  name,
  bodyweight: isBodyweight(name),
  db,
})

/** Whether something is looked for, else a group is shown. */
export const isSearch = (typed: string) => typed.trim().length >= 2

/** What the picker offers: the catalogue's exercises, and more of the library once something is typed. */
export function pickerRows(
  typed: string,
  group: PickerGroup,
  library: Library = currentLibrary(),
  limit = 20,
): { mine: PickerRow[]; more: PickerRow[] } {
  if (!isSearch(typed)) {
    const shown = EXERCISE_CATALOGUE.filter((known) => (group === NO_GEAR ? known.bodyweight : known.group === group))
    return { mine: shown.map(({ name }) => catalogueRow(name, library)), more: [] }
  }
  const mine = searchExercises(typed).map(({ name }) => catalogueRow(name, library))
  const more: PickerRow[] = []
  const shown = new Set(mine.flatMap(({ db }) => db?.id ?? []))
  for (const hit of searchLibrary(typed, limit + 10, shown, library)) {
    const known = catalogueNameOf(hit)
    const isThere = mine.some(({ name }) => name.toLowerCase() === (known ?? hit.name).toLowerCase())
    if (isThere) continue
    if (known) mine.push(catalogueRow(known, library, hit))
    else if (more.length < limit) more.push({ name: hit.name, bodyweight: noEquipment(hit), db: hit })
  }
  return { mine, more }
}
