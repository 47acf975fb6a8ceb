import { wasHeavy, weekSentence } from './week-stats'

test.each([
  [3, 2, true],
  [4, 2, false],
  [1, 1, false],
  [2, 2, true],
  [0, 0, false],
])('of %i written days %i were heavy: %s', (daysWritten, heavyDays, heavy) => {
  expect(wasHeavy({ daysWritten, heavyDays })).toBe(heavy)
})

test('a week in a sentence', () => {
  const week = { daysWritten: 3, habitTicks: 1, planSteps: 0, heavyDays: 0 }
  expect(weekSentence(week)).toBe('You wrote on 3 days, kept 1 habit tick and did 0 plan steps.')
  expect(weekSentence({ ...week, daysWritten: 0, habitTicks: 0 })).toBe(
    'You did not write this week, kept 0 habit ticks and did 0 plan steps.',
  )
})
