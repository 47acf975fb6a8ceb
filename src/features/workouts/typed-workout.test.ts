import { EXERCISE_CATALOGUE } from './exercise-catalogue'
import { matchExerciseName, searchExercises } from './exercise-names'
import { autoLabel, isAutoLabel, parseWorkoutText, recentWorkouts, typedLine } from './typed-workout'

test.each([
  [
    'bench 3x8 60, squat 5x5 100, plank 3x45s',
    ['Bench Press: 3 × 8 at 60 kg', 'Back Squat: 5 × 5 at 100 kg', 'Plank: 3 × 45 s'],
  ],
  ['3 sets of 10 pushups', ['Push Up: 3 × 10']],
  ['bench 3 sets x 8 reps; squats 4 sets 10 reps 60kg', ['Bench Press: 3 × 8', 'Back Squat: 4 × 10 at 60 kg']],
  ['deadlift 5x3 @ 140kg then rows 3×10 40', ['Deadlift: 5 × 3 at 140 kg', 'Barbell Row: 3 × 10 at 40 kg']],
  ['hammer curl 3x12 25lb', ['Hammer Curl: 3 × 12 at 11.3 kg']],
  ['Plank 2 min; pushups x 20 reps', ['Plank: 120 s', 'Push Up: 20 reps']],
  ['box jump 3x5', ['Box Jump: 3 × 5']],
  ['walk 30 min', ['Walk: 1800 s']],
  ['bench 3x8x60; squat 5×5×102,5kg', ['Bench Press: 3 × 8 at 60 kg', 'Back Squat: 5 × 5 at 102.5 kg']],
  ['plank 1 min 30 s, side plank 2x1min 5sec', ['Plank: 90 s', 'Side Plank: 2 × 65 s']],
  ['leg press 1x5 2204 lb', ['Leg Press: 5 reps at 999.7 kg']],
  ['plank 3x600 min', ['Plank: 3 × 36000 s']],
  ['bench 3x8 62,5, squat 5x5 100,25', ['Bench Press: 3 × 8 at 62.5 kg', 'Back Squat: 5 × 5 at 100.25 kg']],
  [
    'bench 3x8 60,3x5 squat 80,12 reps dips',
    ['Bench Press: 3 × 8 at 60 kg', 'Back Squat: 3 × 5 at 80 kg', 'Dip: 12 reps'],
  ],
  ['squats ٣x١٠ ٦٢٫٥', ['Back Squat: 3 × 10 at 62.5 kg']],
  ['Bankdrücken 3x8 60; приседания 20 reps', ['Bankdrücken: 3 × 8 at 60 kg', 'Приседания: 20 reps']],
])('%s', (typed, lines) => {
  const { exercises, unclear } = parseWorkoutText(typed)
  expect(exercises.map(typedLine)).toEqual(lines)
  expect(unclear).toEqual([])
})

test("what can't be read comes back as it was typed", () => {
  const odd = [
    'Bench 60',
    'bench 25x5',
    'squat 3x5 1200',
    'run 5k',
    '3x8',
    'pushups 1001 reps',
    'plank 3x601 min',
    'row 3x12kg',
    'plank 1.5 min',
    'bench 62.5x8',
    '20 sätze liegestütz',
    'bench 3x8 60 and row 3x8 50',
    'run 5 km 30 min',
    'run 12.5 miles 90 min',
    'squats 3x10 reps 2 min rest',
    'squats 3x10 rest 90',
    'squats 10 reps 3 sets',
    'bench 3 sets 60 kg 8 reps',
    'bench 3x8-10 60',
  ]
  expect(parseWorkoutText(odd.join('\n'))).toEqual({ exercises: [], unclear: odd })
  expect(parseWorkoutText(' , ;')).toEqual({ exercises: [], unclear: [] })
})

test.each([
  ['lateral raises', 'Lateral Raise'],
  ['t-bar row', 'T Bar Row'],
  ['curl', 'Curl'],
  ['incline db press', 'Incline Db Press'],
  ["Poulies vis-à-vis (l'autre)", 'Poulies Vis À Vis L Autre'],
  ['  ', ''],
])('"%s" means %s', (typed, name) => expect(matchExerciseName(typed)).toBe(name))

test('every catalogue name means itself, and a search puts the names that begin so first', () => {
  expect(EXERCISE_CATALOGUE).toHaveLength(84)
  for (const { name } of EXERCISE_CATALOGUE) expect(matchExerciseName(name)).toBe(name)
  expect(searchExercises('leg').map(({ name }) => name)).toEqual([
    'Leg Press',
    'Leg Extension',
    'Leg Curl',
    'Leg Raise',
    'Hanging Leg Raise',
  ])
})

test('the last workout of each name is offered again', () => {
  const workout = (id: string, label: string | null, exercises: number) => ({ id, label, exercises })
  const newestFirst = [
    workout('A', 'Push day', 5),
    workout('B', 'push day ', 4),
    workout('C', '', 3),
    workout('D', null, 0),
    workout('E', 'Legs', 2),
    workout('F', '', 1),
  ]
  expect(recentWorkouts(newestFirst).map(({ id }) => id)).toEqual(['A', 'C', 'E', 'F'])
  const labels = [null, '3 exercises', '12 Exercises', 'bench press', 'Push day', '3 exercises today']
  expect(labels.map(isAutoLabel)).toEqual([true, true, true, true, false, false])
  const long = autoLabel(['Row'.repeat(30), 'Squat'])
  expect([autoLabel(['Squat']), long.length, isAutoLabel(long)]).toEqual(['Squat', 80, true])
})
