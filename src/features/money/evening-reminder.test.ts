import { isoDay, shiftDay } from '@/core/days'
import { eveningWishes } from './evening-reminder'

test('seven evenings at the chosen time, without this one once something was noted', () => {
  const now = new Date(2026, 2, 27, 18)
  const today = isoDay(now)
  const evenings = eveningWishes('21:30:00', now, false)
  expect(evenings.map(({ key }) => key)).toEqual(
    [0, 1, 2, 3, 4, 5, 6].map((later) => `money:${shiftDay(today, later)}`),
  )
  // The clocks change on one of these days in some zones.
  expect(new Set(evenings.map(({ at }) => `${at.getHours()}:${at.getMinutes()}`))).toEqual(new Set(['21:30']))
  expect(eveningWishes('21:30:00', now, true)).toEqual(evenings.slice(1))
  expect([null, '25:00', '9pm'].flatMap((time) => eveningWishes(time, now, false))).toEqual([])
})
