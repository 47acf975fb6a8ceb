import { type CatalogueExercise, EXERCISE_ALIASES, EXERCISE_CATALOGUE } from './exercise-catalogue'

/**
 * Finds the same exercise again however it was written: only signs that every keyboard has part its words, so that names
 * keep the letters of every alphabet. The server keeps the same key (250-workouts.sql).
 */
export const exerciseKey = (name: string | null): string | null =>
  (name ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9\u0080-\uffff]+/g, ' ')
    .replace(/^ | $/g, '') || null

/** Catalogue exercises whose names hold every typed word; those that begin with the query come first. */
export function searchExercises(query: string, limit = 30): CatalogueExercise[] {
  const words = exerciseKey(query)?.split(' ') ?? []
  if (words.join('').length < 2) return []
  const hits = EXERCISE_CATALOGUE.filter(({ name }) => words.every((word) => name.toLowerCase().includes(word)))
  const begins = ({ name }: CatalogueExercise) => name.toLowerCase().startsWith(words.join(' '))
  return [...hits.filter(begins), ...hits.filter((hit) => !begins(hit))].slice(0, limit)
}

/** The catalogue name that a typed name means, else the typed name in title case; empty when there is none. */
export function matchExerciseName(typed: string): string {
  const form = exerciseKey(typed)
  if (!form) return ''
  const alias = EXERCISE_ALIASES.get(form)
  if (alias) return alias
  for (const tried of form.endsWith('s') ? [form, form.slice(0, -1)] : [form]) {
    const hits = searchExercises(tried, 5)
    const [first] = hits
    if (first && (hits.length === 1 || first.name.toLowerCase().startsWith(tried))) return first.name
  }
  return form.replace(/(^| )./g, (start) => start.toUpperCase())
}

const BY_NAME = new Map(EXERCISE_CATALOGUE.map((exercise) => [exercise.name.toLowerCase(), exercise]))

export const inCatalogue = (name: string): CatalogueExercise | null => BY_NAME.get(name.trim().toLowerCase()) ?? null

/** Whether the app knows an exercise as one that needs no equipment. */
export const isBodyweight = (name: string): boolean => !!inCatalogue(name)?.bodyweight
