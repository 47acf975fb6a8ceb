import type { Plan } from '@/features/plan-rows/plans-store'
import { dayAt, firstSunday, numbersOf, placeOf, planState, stepFrom } from './history-rules'

// 4 March 2026 was a Wednesday.
const TODAY = '2026-03-04'

test('today stands in the last column, and nothing after it', () => {
  expect(firstSunday(TODAY)).toBe('2025-11-09')
  expect(placeOf(TODAY, TODAY)).toEqual({ column: 16, row: 3 })
  expect([placeOf('2026-03-05', TODAY), placeOf('2025-11-08', TODAY)]).toEqual([null, null])
  // A finger takes the nearest day, also from beside the picture.
  expect(dayAt(16.4, 3.9, TODAY)).toBe(TODAY)
  expect(dayAt(-0.2, -1, TODAY)).toBe('2025-11-09')
  expect(dayAt(16, 4, TODAY)).toBeNull()
})

test('steps begin today and end where the history does', () => {
  expect(stepFrom(null, -1, TODAY)).toBe(TODAY)
  expect(stepFrom(TODAY, -1, TODAY)).toBe('2026-03-03')
  expect(stepFrom(TODAY, 1, TODAY)).toBe(TODAY)
  expect(stepFrom('2025-11-09', -1, TODAY)).toBe('2025-11-09')
})

test('a plan says which of its days it is, rests left out', () => {
  const plan = { startDate: '2026-03-01', durationDays: 3, completedAt: null, rests: [] } as unknown as Plan
  const resting = { ...plan, rests: [{ from: '2026-03-02', to: '2026-03-03' }] }
  expect(planState(plan, '2026-03-01')).toBe('Day 1 of 3')
  expect(planState(plan, TODAY)).toBe('Ended')
  expect(planState(resting, TODAY)).toBe('Day 2 of 3')
  expect(planState(resting, '2026-03-03')).toBe('A rest day')
  expect(planState({ ...plan, completedAt: TODAY }, TODAY)).toBe('Finished')
  expect(planState(plan, '2026-02-01')).toMatch(/^Starts /)
})

test('a habit that was put away is kept as well as it was until then', () => {
  const logs = ['2025-11-01', '2025-11-02', '2025-11-03'].map((date) => ({ date, status: 'done' }))
  const habit = { frequency: 'daily', custom_days: null, created_at: '2025-11-01T12:00:00Z', archived_at: null }
  expect(numbersOf({ ...habit, archived_at: '2025-11-04T12:00:00Z' }, logs, TODAY).rate).toBe(100)
  expect(numbersOf(habit, logs, TODAY).rate).toBe(2)
})
