import { reviewedWeek } from './review-weeks'

test.each([
  ['2026-01-07', '2025-12-29'],
  ['2026-01-08', '2025-12-29'],
  ['2026-01-09', '2026-01-05'],
  ['2026-01-11', '2026-01-05'],
  ['2026-01-12', '2026-01-05'],
])('on %s one looks back on the week of %s', (day, monday) => {
  expect(reviewedWeek(day)).toBe(monday)
})
