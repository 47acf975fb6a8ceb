/*
 * Tests the exercise data from the raw list to what the screens show: reading, looking up,
 * searching, muscle load and storage. The small `library` goes through `readExercises` and
 * `libraryOf`, the same path as the loaded list, so the rules for unknown words hold for it too.
 * The last two tests reach further: one signs a new person in and saves a workout in the backend,
 * the other loads the list and some steps and looks into the store.
 */
import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { EXERCISE_CATALOGUE } from '../exercise-catalogue'
import { saveTypedWorkout } from '../quick-log'
import { CATALOGUE_ROWS } from './catalogue-rows'
import { CATALOGUE_STEPS } from './catalogue-steps'
import { cleanText, currentLibrary, dbFor, libraryOf, musclesLine } from './library'
import { loadLibrary, readExercises } from './library-file'
import { levelOf, muscleLoad, workedLine } from './muscle-load'
import { loadWeekSets } from './muscle-store'
import { pickerRows, searchLibrary } from './search'
import { loadSteps } from './steps'

/**
 * An entry that `readExercise` accepts; `more` overrides single fields, so a bad case fails for
 * one reason only. The id comes from the name: '90/90 Hamstring' becomes '90_90_Hamstring'.
 */
const raw = (name: string, more = {}) => ({
  id: name.replace(/[^\w-]+/g, '_'),
  name,
  primaryMuscles: ['hamstrings'],
  secondaryMuscles: [],
  equipment: 'body only',
  level: 'beginner',
  category: 'strength',
  ...more,
})
const stretch = { category: 'stretching' }
/**
 * `libraryOf` adds the catalogue's own exercises, so lookups and searches here meet more than
 * these six.
 */
const library = libraryOf(
  readExercises([
    raw('90/90 Hamstring', stretch),
    raw('Hamstring-SMR', stretch),
    raw('Prone Manual Hamstring'),
    raw('Bodyweight Walking Lunge'),
    raw('Pushups'),
    raw('Pushups (Close and Wide Hand Positions)'),
  ]),
)
const names = (rows: { name: string }[]) => rows.map(({ name }) => name)

test('every exercise of the catalogue is pictured and explained, but for three', () => {
  // Compares the order as well as the names.
  expect(Object.keys(CATALOGUE_ROWS)).toEqual(names(EXERCISE_CATALOGUE))
  const without = EXERCISE_CATALOGUE.filter(({ name }) => !CATALOGUE_STEPS[dbFor(name)?.id ?? ''])
  expect(names(without)).toEqual(['Pike Push Up', 'Burpee', 'Jumping Jack'])
})

// Names are trimmed and put in small letters, nothing more, so 'bench-press' finds nothing. The
// second case works because `cleanText` turns the spaced dash of 'Barbell Bench Press - Medium
// Grip' into a comma.
test.each([
  [' BENCH PRESS ', 'Barbell_Bench_Press_-_Medium_Grip'],
  ['barbell bench press, medium grip', 'Barbell_Bench_Press_-_Medium_Grip'],
  ['prone manual hamstring', 'Prone_Manual_Hamstring'],
  ['bench-press', undefined],
  ['Burpee', undefined],
  ['', undefined],
])('%j is pictured by %s', (name, id) => {
  expect(dbFor(name, library)?.id).toBe(id)
})

test('a search finds whole beginnings first and stretches last', () => {
  // 'Hamstring-SMR' is a stretch and still leads, because its name begins with the word. Of the
  // other two, the strength exercise goes before the stretch.
  const found = ['Hamstring-SMR', 'Prone Manual Hamstring', '90/90 Hamstring']
  expect(names(searchLibrary('hamstring', 20, new Set(), library))).toEqual(found)
  expect(['h', '--', 'é', ''].flatMap((query) => searchLibrary(query, 20, new Set(), library))).toEqual([])
})

test("the picker offers the catalogue's names first, and each exercise once", () => {
  const shown = (typed: string) => {
    const { mine, more } = pickerRows(typed, 'Chest', library)
    return [names(mine), names(more)]
  }
  // The library's plain 'Pushups' is missing from the second set, since 'Push Up' already stands
  // for it.
  expect(shown('pushups')).toEqual([['Push Up'], ['Pushups (Close and Wide Hand Positions)']])
  expect(shown('lunge')).toEqual([['Lunge', 'Walking Lunge'], []])
  expect(shown('bodyweight walk')).toEqual([['Walking Lunge'], []])
  expect(shown('p')[0]).toHaveLength(12)
  expect(pickerRows('', 'No equipment', library).mine.every(({ bodyweight }) => bodyweight)).toBe(true)
})

test('only what is wholly known is taken from the list', () => {
  // Each entry breaks one rule, and one is enough to drop it. 'constructor' is a property that
  // plain objects inherit, so it is refused only because `isOneOf` asks for own keys.
  const odd = [
    null,
    raw('Evil', { id: '../up' }),
    raw('New Muscle', { primaryMuscles: ['tail'] }),
    raw('No Muscle', { primaryMuscles: [] }),
    raw('New Gear', { equipment: 'constructor' }),
    raw('Tire Flip', { category: 'strongman' }),
    raw(' '),
  ]
  expect(readExercises(odd)).toEqual([])
  // An object with a `length` is still no array, and gives an empty list instead of throwing.
  expect([readExercises(null), readExercises({ length: 1 })]).toEqual([[], []])
  const [read] = readExercises([
    raw('Flyes - With Bands', { equipment: null, secondaryMuscles: ['hamstrings', 'neck'] }),
  ])
  // Equipment of null is read as 'none', and 'hamstrings' drops out of the secondary muscles
  // because it is already primary.
  expect(read).toMatchObject({ name: 'Flyes, With Bands', equipment: 'none', secondary: ['neck'] })
  expect(cleanText(' Hold — then lower - slowly, well-rested ')).toBe('Hold, then lower, slowly, well-rested')
})

test('muscles are shaded by what worked most', () => {
  const bench = dbFor('Bench Press')
  expect(bench && musclesLine(bench)).toBe('Chest, with shoulders and triceps')
  // Three sets of bench press give the chest 3 and each helping muscle half, 1.5. A name without
  // known muscles and an exercise with no sets add nothing.
  const load = muscleLoad([
    { name: 'Bench Press', sets: 3 },
    { name: 'Leg Extension', sets: 1 },
    { name: 'My own', sets: 9 },
    { name: 'Crunch', sets: 0 },
  ])
  expect([...load]).toEqual([
    ['chest', 3],
    ['shoulders', 1.5],
    ['triceps', 1.5],
    ['quadriceps', 1],
  ])
  // Levels are relative to the top load of 3: 1.5 gives level 2, 1 gives level 1, and a muscle
  // that isn't in the map gives 0.
  expect((['chest', 'triceps', 'quadriceps', 'abdominals'] as const).map((muscle) => levelOf(load, muscle))).toEqual([
    3, 2, 1, 0,
  ])
  // Half of the top load is still named, a third isn't: the quads, with 1 of 3, are left out.
  expect(workedLine(load)).toBe('Chest, shoulders and triceps')
  expect(workedLine(muscleLoad([{ name: 'Back Squat', sets: 5 }]))).toBe('Quads, calves, glutes and hamstrings')
  expect(workedLine(new Map())).toBe('')
})

test('a week holds the working sets of its seven days', async () => {
  const { email, password, id: uid } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  const today = isoDay(new Date())
  // Only the first set counts: the second is a warm-up and the third has no repetitions.
  const sets = [8, 8, 0].map((reps, at) => ({ reps, weightKg: 60, durationS: null, isWarmup: at === 1 }))
  await saveTypedWorkout(uid, [{ name: 'Bench Press', sets }], 30, uuidv4())

  expect(await loadWeekSets(uid, today)).toEqual([{ name: 'Bench Press', sets: 1 }])
  // The week ends on the day given and reaches six days back, so today's workout is still in it
  // six days on and gone after seven.
  expect(await loadWeekSets(uid, shiftDay(today, 6))).toHaveLength(1)
  expect(await loadWeekSets(uid, shiftDay(today, 7))).toEqual([])
})

test('the library and its steps are loaded once and kept', async () => {
  // Both calls start before the first is done and share one promise, so the list is fetched once.
  await Promise.all([loadLibrary(), loadLibrary()])
  // Ids sort by character code, which puts digits before letters.
  expect(currentLibrary().exercises[0]?.id).toBe('3_4_Sit-Up')
  const kept = JSON.parse((await store.get('wendlow:exercise-library')) ?? '')
  // The store keeps the entries as they came, cut down to the needed fields, so they must pass
  // `readExercises` again.
  expect(readExercises(kept.list).length).toBeGreaterThan(8)

  expect(await loadSteps('Ankle_Circles')).toHaveLength(3)
  expect(await store.get('exercise-steps:v2:Ankle_Circles')).toContain('breathe out, without haste')
  expect(await loadSteps('Unheard_Of')).toBeNull()
})
