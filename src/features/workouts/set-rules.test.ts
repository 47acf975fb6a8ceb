import {
  liftGear,
  nextTarget,
  nextTargetLine,
  platesFor,
  platesLine,
  stepCount,
  stepSetCount,
  stepSetWeight,
  stepWeight,
  warmupGhosts,
} from './lift-rules'
import { withLastSets } from './log/fill-rules'
import { newEntry } from './log/workout-draft'
import { type ProgramExercise, programGhosts } from './program-rules'
import { detectPr, estimatedOneRepMax, isNewHeaviest, progressNote } from './record-rules'
import {
  bestSet,
  countedIn,
  describeSets,
  emptySet,
  fillFromGhosts,
  firstSet,
  greyLeft,
  isTimedSet,
  rowsFor,
  savableWithGhosts,
  setAfter,
  shownValues,
  tickSet,
} from './set-rules'
import { parseWorkoutText } from './typed-workout'

/** "3x8 60" as sets. */
const sets = (typed: string) =>
  parseWorkoutText(`lift ${typed.replaceAll(', ', ', lift ')}`).exercises.flatMap((one) => one.sets)
const set = (typed: string) => sets(typed)[0] ?? fail()
const fail = (): never => {
  throw new Error('No set')
}
const [blank] = rowsFor([])
const warmup = { ...set('5 reps 100'), isWarmup: true }

test('a tick fills what is empty from the ghost, and taking it back leaves all values', () => {
  const typed = { ...(blank ?? fail()), weightKg: 62.5 }
  const ticked = tickSet(typed, set('8 reps 60'))
  expect(ticked).toEqual({ reps: 8, weightKg: 62.5, durationS: null, isWarmup: false, done: true })
  expect(tickSet(ticked, set('9 reps 60'))).toEqual({ ...ticked, done: false })
  expect([isTimedSet(typed, set('45 s')), isTimedSet(typed, set('8 reps')), isTimedSet(typed)]).toEqual([
    true,
    false,
    false,
  ])
})

test('a set that was ticked without a weight shows none, though last time had one', () => {
  const ticked = tickSet(blank ?? fail(), set('10 reps'))
  expect(shownValues(ticked, set('10 reps 21'))).toEqual({ timed: false, count: 10, weightKg: null })
  expect(shownValues({ ...ticked, done: false }, set('10 reps 21')).weightKg).toBe(21)
})

test("a hold asks for seconds from its first set on, and never takes last time's reps as well", () => {
  expect(['Plank', 'side plank', 'Wall-Sit', 'Hanging Leg Raise'].map((name) => !!firstSet(name).timed)).toEqual([
    true,
    true,
    true,
    false,
  ])
  const another = setAfter(firstSet('Plank'))
  expect([isTimedSet(another), isTimedSet({ ...another, durationS: null }, set('8 reps'))]).toEqual([true, true])
  const typed = { ...(blank ?? fail()), reps: 45 }
  const held = countedIn(typed, true)
  expect(tickSet(held, set('8 reps 10'))).toMatchObject({ reps: null, durationS: 45, weightKg: 10 })
  expect(tickSet(countedIn(held, false), set('60 s'))).toMatchObject({ reps: 45, durationS: null })
})

test('sets for which nothing is known stay as they are when all are filled', () => {
  const rows = [...rowsFor([warmup, set('8 reps 60')]), blank ?? fail()]
  expect(rows.map(({ isWarmup }) => isWarmup)).toEqual([true, false, false])
  const filled = fillFromGhosts(rows, [warmup, set('8 reps 60')])
  expect(filled.map(({ reps, done }) => [reps, done])).toEqual([
    [5, true],
    [8, true],
    [null, undefined],
  ])
  expect([savableWithGhosts(rows, [warmup]), savableWithGhosts(rows)]).toEqual([1, 0])
})

test.each([
  ['3x8 60', '3 × 8 at 60kg'],
  ['2x10', '2 × 10'],
  ['8 reps 60, 6 reps 60', '8×60kg, 6×60kg'],
  ['2x45s', '45s, 45s'],
  ['10 reps, 10 reps 5', '10, 10×5kg'],
])('%s reads %s', (typed, text) => expect(describeSets([warmup, ...sets(typed), blank ?? fail()])).toBe(text))

test('the best set is the heaviest, then the one with more reps, and never a warm-up', () => {
  const [first, second, third] = sets('8 reps 60, 10 reps 60, 10 reps 60')
  expect(bestSet([warmup, first ?? fail(), second ?? fail(), third ?? fail()])).toBe(second)
  expect(bestSet([warmup, set('45 s')])).toBeNull()
})

test.each<[string, ReturnType<typeof detectPr>]>([
  ['3x8 62.5', 'weight'],
  ['4x8 60', 'volume'],
  ['1x9 50', 'reps'],
  ['3x8 60', null],
])('%s after 3x8 60 is a record: %s', (typed, record) => {
  expect(detectPr(sets(typed), [{ bestWeight: 60, bestReps: 8, volumeKg: 1440 }])).toBe(record)
  expect(detectPr(sets(typed), [])).toBeNull()
})

test('what only stands in grey is told before it is left out', () => {
  const ghosts = sets('3x8 60')
  expect(greyLeft([...sets('1x8 60'), emptySet(), emptySet()], ghosts)).toBe(2)
  expect([greyLeft(ghosts, ghosts), greyLeft([emptySet()])]).toEqual([0, 0])
})

test('a new best is heavier than every earlier set, done and no warm-up', () => {
  const ever = { best_seconds: 0, ever_reps: 8, ever_weight: 60, ever_volume: 1380 }
  const last = { local_date: '2026-03-01', sets: 3, total_reps: 23, volume_kg: 1380, best_reps: 8, best_weight: 60 }
  const row = { ...last, ...ever }
  const done = { ...set('8 reps 62.5'), done: true }
  const tried = [done, { ...done, weightKg: 60 }, { ...done, done: false }, { ...done, isWarmup: true }]
  expect(tried.map((one) => isNewHeaviest(one, [row]))).toEqual([true, false, false, false])
  expect([isNewHeaviest(done, []), isNewHeaviest(done, [{ ...row, best_weight: 0, ever_weight: 0 }])]).toEqual([
    false,
    false,
  ])
  // Long ago it was more, or a moment ago.
  expect(isNewHeaviest(done, [{ ...row, ever_weight: 100 }])).toBe(false)
  expect(isNewHeaviest(done, [row], [{ ...done, weightKg: 65 }])).toBe(false)
})

test('what somebody could lift once, and how a workout compares', () => {
  const lifts = [
    [100, 5],
    [60, 1],
    [100, 13],
    [0, 5],
  ] as const
  expect(lifts.map(([kg, reps]) => estimatedOneRepMax(kg, reps))).toEqual([116.7, 62, null, null])
  const same = 'About the same as last time'
  const more = [1024, 1025, 900, 0].map((kg) => progressNote(kg, 1000))
  expect(more).toEqual([same, '3% more than last time', '10% less than last time', null])
})

test.each([
  ['Back Squat', '3x8 60', null, 'Every rep last time, so a little more: 62.5 kg.'],
  ['Dumbbell Curl', '3x8 60', null, 'Every rep last time, so a little more: 61 kg.'],
  ['Back Squat', '8 reps 60, 8 reps 60, 7 reps 60', null, null],
  ['Back Squat', '3x8 60', 10, null],
  ['Push Up', '3x10', null, 'Every rep last time, so one more: 11 reps.'],
  ['Push Up', '3x11', 10, null],
  ['Plank', '3x45s', null, 'Held it every set last time, so 50 s now.'],
  ['Plank', '45 s, 40 s, 45 s', null, null],
])('after %s %s, with the goal %s: %s', (name, typed, goal, line) => {
  expect(nextTargetLine(nextTarget(name, sets(typed), goal))).toBe(line)
  expect(nextTarget(name, [warmup], goal)).toBeNull()
})

test.each<[ProgramExercise, last: string, next: string]>([
  [{ name: 'Back Squat', sets: 3, reps: 8 }, '3x8 60', '3 × 8 at 62.5kg'],
  [{ name: 'Back Squat', sets: 4, reps: 10 }, '3x8 60', '4 × 10 at 60kg'],
  [{ name: 'Push Up', sets: 3, reps: 10 }, '3x10', '3 × 11'],
  [{ name: 'Push Up', sets: 3, reps: 10 }, '3x7', '3 × 10'],
  [{ name: 'Plank', sets: 2, seconds: 30 }, '45 s', '50s, 50s'],
])('a program with %j asks after %s for %s', (exercise, last, next) => {
  expect(describeSets(programGhosts(exercise, sets(last)))).toBe(next)
})

test.each([
  [30, 'Held it every set last time, so 35 s now.'],
  [45, null],
])('a program with planks of %d s says after 30 s: %s', (seconds, aim) => {
  const plan = { exercise: { name: 'Plank', sets: 3, seconds }, isFirst: false }
  expect(withLastSets({ ...newEntry('Plank', ''), plan }, sets('3x30s')).aim).toBe(aim)
})

test.each([
  ['Back Squat', 100, [50, 75]],
  ['Back Squat', 30, [20, 22.5]],
  ['Bench Press', 35, [20, 25]],
  ['Dumbbell Curl', 30, [15, 22]],
  ['Back Squat', 29, []],
])('%s at %d kg is warmed up with %j', (name, kg, weights) => {
  expect(warmupGhosts(name, kg).map(({ weightKg }) => weightKg)).toEqual(weights)
})

test.each([
  [100, 20, '25 + 15', 100, true],
  [101, 20, '25 + 15', 100, false],
  [102.5, 20, '25 + 15 + 1.25', 102.5, true],
  [20, 20, '', 20, true],
  [15, 20, '', 20, false],
  [60, 15, '20 + 2.5', 60, true],
  [210, 20, '25 + 25 + 25 + 20', 210, true],
])('%d kg on a bar of %d kg', (target, bar, line, loadedKg, exact) => {
  const plates = platesFor(target, bar)
  expect([platesLine(plates.perSide), plates.loadedKg, plates.exact]).toEqual([line, loadedKg, exact])
})

test("a stepper moves on from the ghost's value, and takes over the other one", () => {
  const empty = blank ?? fail()
  const ghost = set('8 reps 60')
  expect(stepSetWeight('Back Squat', empty, ghost, 1)).toEqual({ weightKg: 62.5, reps: 8 })
  expect(stepSetWeight('Hammer Curl', { ...empty, reps: 6 }, ghost, -1)).toEqual({ weightKg: 59 })
  expect(stepSetCount(empty, ghost, -1)).toEqual({ reps: 7, weightKg: 60 })
  expect(stepSetCount(empty, set('45 s'), 1)).toEqual({ durationS: 50 })
  expect([stepSetWeight('Row', empty, undefined, -1), stepSetCount(empty, undefined, 1)]).toEqual([
    { weightKg: 0 },
    { reps: 1 },
  ])
})

test('steps stay within their bounds, and dumbbells are known by name', () => {
  expect([stepWeight(null, -2.5), stepWeight(999, 2.5), stepWeight(0.1, 0.2)]).toEqual([0, 1000, 0.3])
  expect([stepCount(null, -1), stepCount(36_000, 5, 36_000)]).toEqual([1, 36_000])
  expect(['DB curl', 'Goblet Squat', 'Leg Press', ' deadlift '].map(liftGear)).toEqual([
    'dumbbell',
    'dumbbell',
    'other',
    'barbell',
  ])
})
