import type { Habit } from '@/features/habit-rows/habits-store'
import { planDates } from '@/features/plan-rows/rests-rules'
import { planStatus } from '@/features/plan-rows/status-rules'
import { daysOfWeek, progressLine, progressOf, standing, weekLine } from './page-rules'
import type { PlanTask } from './page-store'

// 2026-03-02 is a Monday.
const PLAN = { id: 'p', startDate: '2026-03-02', durationDays: 30, completedAt: null as string | null }
const REST = [{ from: '2026-03-04', to: '2026-03-06' }]

const task = (day: number, done = false): PlanTask => ({ id: `${day}`, day, text: 'Run', done, doneAt: null, order: 0 })
const habit = (days: string[]): Habit => ({
  id: 'h',
  name: 'Walk',
  icon: null,
  color: null,
  frequency: 'daily',
  customDays: [],
  isPublic: false,
  sortOrder: 0,
  createdAt: '2026-03-01T12:00:00Z',
  planId: 'p',
  cue: null,
  logs: days.map((date) => ({ date, status: 'done' })),
})

test('the head says where a plan stands', () => {
  const say = (plan: Partial<typeof PLAN & { rests: typeof REST }>, today: string) => {
    const whole = { ...PLAN, ...plan }
    return Object.values(standing(whole, planStatus(whole, today), today))
  }
  expect([
    say({}, '2026-03-01'),
    say({}, '2026-03-02'),
    say({ rests: REST }, '2026-03-05'),
    say({ rests: REST }, '2026-04-03'),
    say({ rests: [{ from: '2026-03-01', to: '2026-03-03' }] }, '2026-03-02'),
    say({}, '2026-04-01'),
    say({ durationDays: 1 }, '2026-03-03'),
    say({ completedAt: '2026-03-20T09:00:00Z' }, '2026-03-25'),
  ]).toEqual([
    [expect.stringMatching(/^Starts .*2/), null],
    ['Day 1 of 30', null],
    ['30 days', 'Resting after day 2'],
    ['Day 30 of 30', null],
    ['30 days', 'Resting before day 1'],
    ['30 days', 'Day 30 of 30'],
    ['1 day', 'Day 1 of 1'],
    [expect.stringMatching(/^Finished .*20/), 'Day 30 of 30'],
  ])
})

test('the list begins with the days of this week, from Monday', () => {
  const days = (plan: object, today: string) => daysOfWeek(planDates({ ...PLAN, ...plan }), today)
  expect(days({}, '2026-03-11')).toEqual([8, 9, 10, 11, 12, 13, 14])
  // A rest within the week leaves fewer.
  expect(days({ rests: REST }, '2026-03-08')).toEqual([1, 2, 3, 4])
  expect(days({ durationDays: 3 }, '2026-03-03')).toBeNull()
  expect(days({}, '2026-05-11')).toBeNull()
})

test('tasks and habit ticks count together', () => {
  const today = '2026-03-05'
  const tasks = [task(1, true), task(2), task(9)]
  const linked = [habit(['2026-03-02', '2026-03-03'])]
  const words = (some: PlanTask[], habits: Habit[]) => {
    const progress = progressOf(PLAN, some, habits, today)
    return [progress.pct, progressLine(progress), weekLine(some, planDates(PLAN), progress, today)]
  }
  expect([words(tasks, linked), words([], linked), words(tasks, []), words([], [])]).toEqual([
    [9, '1 of 3 tasks done, 2 of 30 habit ticks', 'This week: 3 of 8 done'],
    [7, '2 of 30 habit ticks', 'This week: 2 of 6 done'],
    [33, '1 of 3 tasks done', 'This week: 1 of 2 done'],
    [null, '0 of 0 tasks done', null],
  ])
})
