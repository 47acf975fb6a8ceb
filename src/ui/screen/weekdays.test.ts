import { toggleDay } from './weekdays'

test.each([
  ['adds to the empty set', [], 3, [3]],
  ['keeps the order of the week', [1, 2, 3, 4, 5], 0, [0, 1, 2, 3, 4, 5]],
  ['removes', [0, 3, 5], 3, [0, 5]],
  ['takes all seven for every day', [1, 2, 3, 4, 5, 6], 0, []],
])('a weekday %s', (_, days, day, next) => {
  expect(toggleDay(days, day)).toEqual(next)
})
