import type { Plan } from '@/features/plan-rows/plans-store'
import { planProgress } from '@/features/plan-rows/progress-rules'
import { hasEnded, standingOf } from './attempt-rules'
import { lineOf } from './card-rules'

const PLAN = {
  id: 'p',
  title: 'Run',
  type: 'fitness',
  startDate: '2026-03-01',
  durationDays: 5,
  rests: [],
  completedAt: null,
  memberCount: 1,
  taskDone: 0,
  taskTotal: 0,
} as unknown as Plan
const REST = [{ from: '2026-03-02', to: '2026-03-03' }]
const habit = {
  planId: 'p',
  frequency: 'daily',
  customDays: [],
  createdAt: '2026-02-20T12:00:00Z',
  logs: [{ date: '2026-03-01', status: 'done' }],
}

test.each<[string, Partial<Plan>, string, string[], string]>([
  ['2026-02-28', {}, 'not_started Starts Mar 1', ['5 days', '0/0 tasks'], 'Not started yet'],
  ['2026-03-02', {}, 'active Day 2 of 5', ['Day 2 / 5', '0/0 tasks'], 'Day 2 of 5'],
  ['2026-03-06', {}, 'overdue 5 days', ['5 days', '0/0 tasks'], 'Ended'],
  // Its rests move its end, and on a day of rest it has no day.
  ['2026-03-06', { rests: REST }, 'active Day 4 of 5', ['Day 4 / 5', '0/0 tasks'], 'Day 4 of 5'],
  ['2026-03-03', { rests: REST }, 'active 5 days', ['5 days', '0/0 tasks', 'Resting until Mar 3'], 'Day 1 of 5'],
  [
    '2026-03-09',
    { completedAt: '2026-03-04T09:00:00Z', taskDone: 3, taskTotal: 4, memberCount: 2 },
    'completed Finished Mar 4',
    ['5 days', '3/4 tasks', '2 members'],
    'Finished · 3 of 4 tasks',
  ],
])('what is said on %s of a plan with %j', (today, more, line, chips, standing) => {
  const plan = { ...PLAN, ...more }
  const progress = planProgress(plan, [], today)
  const card = lineOf(plan, progress, today)
  expect(`${card.status} ${card.line}`).toBe(line.replace(' ', ' Fitness. '))
  expect(card.chips.map(({ text }) => text)).toEqual(chips)
  expect(standingOf(plan, progress, today)).toBe(standing)
  expect(hasEnded(plan, today)).toBe(['overdue', 'completed'].includes(card.status))
})

test('a plan that lives on a habit tells of its week', () => {
  const progress = planProgress(PLAN, [habit], '2026-03-02')
  const card = lineOf({ ...PLAN, visionTitle: 'Health' }, progress, '2026-03-02')
  expect(card.pct).toBe(20)
  expect(card.chips.map(({ text }) => text)).toEqual(['Day 2 / 5', '0/0 tasks', '1 habit, 1/5 this week', 'Health'])
  expect(standingOf(PLAN, progress, '2026-03-02')).toBe('Day 2 of 5 · 1 habit, 1/5 this week')
})
