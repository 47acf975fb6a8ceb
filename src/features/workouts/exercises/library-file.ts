import { whenAtRest } from '@/core/data/at-rest'
import { getJson } from '@/core/data/outside'
import { settings } from '@/core/settings'
import { store } from '@/platform/store'
import { cleanText, missLibrary, showLibrary } from './library'
import { CATEGORIES, type DbExercise, EQUIPMENT_WORD, LEVEL_WORD, MUSCLE_WORD, type Muscle } from './words'

// The list of the public exercise data, some 850 exercises. It is loaded once and kept on the phone, for whoever uses it.

const KEY = 'wendlow:exercise-library'
const WITHIN = 60_000
/** What is kept of each exercise; the steps are loaded one by one. */
const FIELDS = ['id', 'name', 'primaryMuscles', 'secondaryMuscles', 'equipment', 'level', 'category']

type Unread = Partial<Record<string, unknown>> | null

const isOneOf = <Word extends string>(words: Record<Word, string>, value: unknown): value is Word =>
  typeof value === 'string' && Object.hasOwn(words, value)
const areMuscles = (value: unknown): value is Muscle[] =>
  Array.isArray(value) && value.every((muscle) => isOneOf(MUSCLE_WORD, muscle))

function readExercise(unread: Unread): DbExercise | null {
  const { id, name, primaryMuscles: primary, secondaryMuscles, level } = unread ?? {}
  const equipment = unread?.equipment ?? 'none'
  // Strongmen lift tyres and logs, which no gym has: that category is left out.
  const category = CATEGORIES.find((known) => known === unread?.category)
  if (typeof id !== 'string' || !/^[\w-]{1,100}$/.test(id)) return null
  if (typeof name !== 'string' || name.trim() === '' || name.length > 200) return null
  if (!areMuscles(primary) || primary.length === 0 || !areMuscles(secondaryMuscles)) return null
  if (!isOneOf(EQUIPMENT_WORD, equipment) || !isOneOf(LEVEL_WORD, level) || !category) return null
  const secondary = secondaryMuscles.filter((muscle) => !primary.includes(muscle))
  return { id, name: cleanText(name), primary, secondary, equipment, level, category }
}

/** The exercises of the list whose every word is known. */
export const readExercises = (list: unknown): DbExercise[] =>
  Array.isArray(list) ? list.flatMap((unread: Unread) => readExercise(unread) ?? []) : []

let loading: Promise<void> | null = null

/** Brings the kept list, or loads it. Without a network the catalogue's own exercises do, and the next call tries again. */
export function loadLibrary(): Promise<void> {
  loading ??= load()
    .catch(() => false)
    .then((answered) => {
      if (!answered) loading = null
      missLibrary()
    })
  return loading
}

/** Whether the list was answered. One that nobody can read isn't asked for again in this run: it is a long one. */
async function load(): Promise<boolean> {
  const from = settings.exercisesUrl
  const kept = await readKept()
  const known = readExercises(kept?.list)
  if (known.length > 0) showLibrary(known)
  if (known.length > 0 && kept?.from === from) return true

  await new Promise<void>((done) => whenAtRest(done))
  const list = await getJson(`${from}dist/exercises.json`, { within: WITHIN, withName: false })
  const exercises = readExercises(list)
  if (exercises.length === 0) return list !== null
  showLibrary(exercises)
  await store.set(KEY, JSON.stringify({ from, list }, ['from', 'list', ...FIELDS])).catch(() => {})
  return true
}

async function readKept(): Promise<{ from?: unknown; list?: unknown } | null> {
  try {
    return JSON.parse((await store.get(KEY)) ?? 'null')
  } catch {
    return null
  }
}
