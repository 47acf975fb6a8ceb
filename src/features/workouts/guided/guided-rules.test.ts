import { isBodyweight } from '../exercise-names'
import { emptySet, type WorkoutSet } from '../set-rules'
import { guidedCursor, plannedText } from './guided-rules'

const set = (part: Partial<WorkoutSet> = {}): WorkoutSet => ({ ...emptySet(), ...part })
const [done, open] = [set({ done: true }), set()]
const workout = [
  { key: 'a', sets: [done, done] },
  { key: 'b', sets: [done, open, open] },
  { key: 'c', sets: [open] },
]

test.each([
  [[], { e: 1, s: 1 }],
  [['b'], { e: 2, s: 0 }],
  [['b', 'c'], null],
])('with %j skipped the next set is %j', (skipped, next) => {
  expect(guidedCursor(workout, skipped)).toEqual(next)
})

test.each([
  [{ reps: 8, weightKg: 60 }, undefined, '60 kg × 8'],
  [{ weightKg: 62.5 }, { reps: 8, weightKg: 60 }, '62.5 kg × 8'],
  [{}, { reps: 1 }, '1 rep'],
  [{ reps: 10, weightKg: 0 }, undefined, '10 reps'],
  [{}, { durationS: 45 }, '45 s'],
  [{ weightKg: 60 }, undefined, '60 kg'],
  [{}, undefined, ''],
])('%j after %j is planned as "%s"', (own, ghost, text) => {
  expect(plannedText(set(own), ghost && set(ghost))).toBe(text)
})

test("exercises done with the body's weight alone are known however they are written", () => {
  expect(['push up', 'Plank', 'Back Squat'].map(isBodyweight)).toEqual([true, true, false])
})
