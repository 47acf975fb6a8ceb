import { settings } from '@/core/settings'
import { CATALOGUE_ROWS } from './catalogue-rows'
import { type DbExercise, EQUIPMENT_WORD, MUSCLE_WORD, type Muscle } from './words'

/** The exercises that the app knows pictures, muscles and steps of. */
export type Library = {
  /** Until the list has been loaded, only the catalogue's own are there. It is "away" when it could not be loaded. */
  list: 'coming' | 'away' | 'there'
  /** By id, capitals before small letters. */
  exercises: DbExercise[]
  byId: ReadonlyMap<string, DbExercise>
  byName: ReadonlyMap<string, DbExercise>
}

/** A text of the exercise data without dashes between its clauses. */
export const cleanText = (text: string) => text.trim().replace(/\s+[-–—]+\s+/g, ', ')

const OWN: DbExercise[] = [
  ...new Map(Object.values(CATALOGUE_ROWS).flatMap((row) => (row ? [[row[0], row]] : []))).values(),
].map(([id, equipment, primary, secondary, level = 'beginner']) => ({
  id,
  name: cleanText(id.replaceAll('_', ' ')),
  primary: [primary],
  secondary,
  equipment,
  level,
  category: 'strength',
}))

/** The loaded exercises, and the catalogue's own where they lack one. */
export function libraryOf(loaded: DbExercise[]): Library {
  const all = new Map([...OWN, ...loaded].map((exercise) => [exercise.id, exercise]))
  const exercises = [...all.values()].sort((a, b) => (a.id < b.id ? -1 : 1))
  return {
    list: loaded.length > 0 ? 'there' : 'coming',
    exercises,
    byId: new Map(exercises.map((exercise) => [exercise.id, exercise])),
    byName: new Map(exercises.map((exercise) => [exercise.name.toLowerCase(), exercise])),
  }
}

let current = libraryOf([])
const followers = new Set<() => void>()

export const currentLibrary = () => current

function show(library: Library) {
  current = library
  for (const follow of followers) follow()
}

export const showLibrary = (loaded: DbExercise[]) => show(libraryOf(loaded))

/** Says that the list could not be loaded. One that is there already stays. */
export function missLibrary() {
  if (current.list === 'coming') show({ ...current, list: 'away' })
}

export function followLibrary(follow: () => void) {
  followers.add(follow)
  return () => void followers.delete(follow)
}

const CATALOGUE_IDS = new Map(
  Object.entries(CATALOGUE_ROWS).map(([name, row]) => [name.toLowerCase(), row?.[0] ?? null]),
)

/** The exercise that pictures a logged name. While drawing, give it what `useLibrary` answers: the library may grow. */
export function dbFor(name: string, library: Library = current): DbExercise | null {
  const written = name.trim().toLowerCase()
  const id = CATALOGUE_IDS.get(written)
  if (id === null) return null
  return (id === undefined ? library.byName.get(written) : library.byId.get(id)) ?? null
}

export const noEquipment = ({ equipment }: DbExercise) => EQUIPMENT_WORD[equipment] === EQUIPMENT_WORD.none

export const listed = (words: string[]) =>
  words.length < 2 ? words.join('') : `${words.slice(0, -1).join(', ')} and ${words[words.length - 1]}`

/** "Chest, with shoulders and triceps". */
export function musclesLine({ primary, secondary }: DbExercise): string {
  const word = (muscle: Muscle) => MUSCLE_WORD[muscle]
  const first = primary.map(word).join(' and ')
  const others = listed(secondary.map((muscle) => word(muscle).toLowerCase()))
  return first && others ? `${first}, with ${others}` : first || others
}

const inData = (id: string, file: string) => `${settings.exercisesUrl}exercises/${encodeURIComponent(id)}${file}`

/** The start and the end of the movement. */
export const photoUrls = (id: string): [start: string, end: string] => [inData(id, '/0.jpg'), inData(id, '/1.jpg')]

export const stepsUrl = (id: string) => inData(id, '.json')
