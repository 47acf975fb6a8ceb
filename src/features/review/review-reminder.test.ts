import { nextReviewAt } from './review-reminder'

// 11 January 2026 is a Sunday.
test.each([
  ['before its hour', 19, '2026-01-11T18:59', '2026-01-11T19:00'],
  ['at its hour', 19, '2026-01-11T19:00', '2026-01-18T19:00'],
  ['while quiet hours hold it back', 8, '2026-01-11T09:00', '2026-01-11T08:00'],
  ['once quiet hours are over', 8, '2026-01-11T10:00', '2026-01-18T08:00'],
  ['after quiet hours brought it forward', 22, '2026-01-11T21:45', '2026-01-18T22:00'],
])('%s, at %i on %s, the next one is that of %s', (_when, hour, now, at) => {
  const quiet = { on: true, start: 22, end: 10 }
  expect(nextReviewAt({ weekday: 0, hour, remind: true }, quiet, new Date(now))).toEqual(new Date(at))
})
