import { EXERCISE_CATALOGUE } from '../exercise-catalogue'
import { nextDay, nextDayIndex, PROGRAMS, targetLine } from './programs'

const [fullBody, ppl, home] = PROGRAMS

test.each([
  [ppl, ['Leg day', 'Push day'], 0, 'Push day'],
  [ppl, [null, 'Yoga', ' push day '], 1, 'Pull day'],
  [ppl, [null, 'Yoga'], 0, null],
  [fullBody, ['Full body A'], 1, 'Full body B'],
  [home, ['Home workout'], 0, null],
])('the next day of a program', (program, labels, index, next) => {
  if (!program) throw new Error('No such program')
  expect([nextDayIndex(program, labels), nextDay(program, labels)]).toEqual([index, next])
})

test('programs are made of exercises that the app knows, each with its sets', () => {
  const names = new Set(EXERCISE_CATALOGUE.map(({ name }) => name))
  const exercises = PROGRAMS.flatMap(({ days }) => days.flatMap((day) => day.exercises))
  expect(exercises.filter(({ name, sets }) => !names.has(name) || !sets)).toEqual([])
  expect(PROGRAMS.filter(({ picture }) => !names.has(picture))).toEqual([])
  expect(exercises.filter(({ name }) => /Plank|Squat/.test(name)).map(targetLine)).toEqual([
    '3 × 8',
    '3 × 45 s',
    '3 × 12',
    '4 × 8',
    '3 × 15',
    '3 × 30 s',
    '3 × 10',
    '3 × 30 s',
  ])
})
