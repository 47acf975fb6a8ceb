import { shiftDay } from '@/core/days'
import type { Habit } from '@/features/habit-rows/habits-store'
import type { Plan } from '@/features/plan-rows/plans-store'
import { planPulses } from './plan-pulses'

const TODAY = '2026-03-15'
const plan = {
  id: 'p',
  ownerId: 'me',
  title: 'Spanish',
  startDate: '2026-03-01',
  durationDays: 30,
  completedAt: null,
  rests: [],
  taskDone: 6,
  taskTotal: 12,
} as unknown as Plan

/** A habit of the plan, begun on a day and ticked on the days from there. */
const habit = (from: string, ticks: number) =>
  ({
    planId: 'p',
    frequency: 'daily',
    customDays: [],
    createdAt: from,
    logs: Array.from({ length: ticks }, (_, n) => ({ date: shiftDay(from, n), status: 'done' })),
  }) as unknown as Habit

test.each<[name: string, tasks: boolean[], habits: Habit[], done: boolean]>([
  ['no task and no habit', [], [], false],
  ['all tasks', [true, true], [], true],
  ['one task of two', [true, false], [], false],
  ['the habit, without a task', [], [habit('2026-03-01', 15)], true],
  ['the task, but not the habit', [true], [habit('2026-03-01', 14)], false],
  ['the task, with a week left for a habit', [true], [{ ...habit('2026-03-01', 0), frequency: 'weekly' }], true],
  [
    'only a habit of another day',
    [],
    [{ ...habit('2026-03-01', 0), frequency: 'custom_days', customDays: [1] }],
    false,
  ],
])('what was done of the day: %s', (_name, tasks, habits, done) => {
  const days = [{ id: 'p', tasks: tasks.map((done, at) => ({ id: `${at}`, planId: 'p', text: 'Ten words', done })) }]
  expect(planPulses({ plans: [plan], habits }, 'me', TODAY, days)).toMatchObject([{ doneToday: done }])
})

test.each<[name: string, change: Partial<Plan>, habits: Habit[], dayNumber: number | null | undefined]>([
  ['an open plan', {}, [], 15],
  ["somebody else's", { ownerId: 'you' }, [], undefined],
  ['a finished one', { completedAt: '2026-03-10' }, [], undefined],
  ['a day of rest', { rests: [{ from: TODAY, to: TODAY }] }, [], null],
  ['after its last day', { durationDays: 10 }, [], null],
  ['every check so far was made', {}, [habit('2026-03-01', 15)], 15],
  // A habit of the last two weeks has 2 of 17 checks behind it: spread over the plan it would look far behind.
  ['a habit that has just begun', { taskDone: 0, taskTotal: 0 }, [habit('2026-03-14', 2)], null],
])('%s', (_name, change, habits, dayNumber) => {
  const [pulse] = planPulses({ plans: [{ ...plan, ...change }], habits }, 'me', TODAY)
  expect(pulse?.dayNumber).toBe(dayNumber)
})
