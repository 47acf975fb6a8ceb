import { circleStreak, fullDays, streakEndingNow } from './run-rules'

const day = (n: number) => `2024-05-0${n}`

test.each([
  [[1, 2, 2, 4], 4, 1],
  [[1, 2, 2, 4], 5, 1],
  [[1, 2, 2, 4], 6, 0],
  [[2, 3, 4], 4, 3],
  [[3, 4], 3, 0],
  [[], 4, 0],
])('ticked on May %j, the run on May %i is %i', (days, today, run) => {
  expect(streakEndingNow(days.map(day), day(today))).toBe(run)
})

test('a day counts when every member ticked on it', () => {
  const ticks = ['a1', 'a2', 'b2', 'c1'].map((tick) => ({ userId: tick.charAt(0), date: day(Number(tick.charAt(1))) }))
  expect(fullDays(['a', 'b'], ticks)).toEqual([day(2)])
  expect(circleStreak([], ticks, day(2))).toBe(0)
})
