import type { Habit } from '@/features/habit-rows/habits-store'
import type { HabitExtras } from '@/features/habits/kinds-store'
import type { DayStatus } from '@/features/habits/ticks-store'
import type { Plan } from '@/features/plan-rows/plans-store'
import {
  type HabitsPage,
  inOrder,
  linesOf,
  moved,
  placeAtEnd,
  planChange,
  summaryOf,
  withBack,
  withDay,
  withHabit,
} from './list-rules'

const TODAY = '2026-03-11'

const habit = (id: string, status: DayStatus = null, more: Partial<Habit> = {}): Habit => ({
  id,
  name: id,
  icon: null,
  color: null,
  frequency: 'daily',
  customDays: [],
  isPublic: false,
  sortOrder: 0,
  createdAt: '2026-03-01T08:00:00Z',
  planId: null,
  cue: null,
  logs: status ? [{ date: TODAY, status }] : [],
  ...more,
})

const pageOf = (habits: Habit[], more: Partial<HabitsPage> = {}): HabitsPage => ({
  habits,
  plans: [],
  planLinkReady: true,
  cueReady: true,
  extras: null,
  counts: { date: TODAY, byHabit: new Map() },
  ruleTicks: { date: TODAY, byHabit: new Map() },
  bests: new Map(),
  ...more,
})

test.each<[statuses: DayStatus[], done: number, skipped: number, owed: number]>([
  [['skipped', 'skipped'], 0, 2, 0],
  [['done', 'skipped', null], 1, 1, 2],
  [[], 0, 0, 0],
])('%j', (statuses, done, skipped, owed) => {
  const habits = statuses.map((status, at) => habit(String(at), status))
  expect(summaryOf(habits, TODAY)).toEqual({ done, skipped, owed })
})

test('a tick replaces the day, frees it from its rule, and is over at midnight', () => {
  const ruleTicks = { date: TODAY, byHabit: new Map([['a', { logId: 'log', ruleId: 'rule' }]]) }
  const page = pageOf([habit('a', 'done')], { ruleTicks, counts: { date: TODAY, byHabit: new Map([['a', 3]]) } })
  expect(linesOf(page, TODAY)[0]).toMatchObject({ status: 'done', ruleTick: { ruleId: 'rule' }, count: 3 })
  expect(linesOf(page, '2026-03-12')[0]).toMatchObject({ status: null, ruleTick: null, count: 0, current: 1 })
  const skipped = withDay(page, 'a', TODAY, 'skipped')
  expect(linesOf(skipped, TODAY)[0]).toMatchObject({ status: 'skipped', ruleTick: null })
  expect(skipped.habits[0]?.logs).toHaveLength(1)
})

test('a habit that counts to nothing is one to tick', () => {
  const count = { kind: 'count', targetCount: null } as HabitExtras
  const extras = new Map([
    ['a', count],
    ['b', { ...count, targetCount: 8 }],
  ])
  expect(linesOf(pageOf([habit('a'), habit('b')], { extras }), TODAY).map(({ kind }) => kind)).toEqual(['do', 'count'])
})

test('a habit made this morning owes nothing yet, wherever that is, and a weekly one that is always kept reads 100%', () => {
  const thisMorning = habit('a', null, { createdAt: new Date(2026, 2, 11, 7).toISOString() })
  expect(linesOf(pageOf([thisMorning]), TODAY)[0]).toMatchObject({ rate: null, slipped: false })
  const sundays = ['02-01', '02-08', '02-15', '02-22', '03-01', '03-08'].map((day) => ({
    date: `2026-${day}`,
    status: 'done',
  }))
  const weekly = habit('b', null, { frequency: 'weekly', createdAt: '2026-01-01T08:00:00Z', logs: sundays })
  expect(linesOf(pageOf([weekly]), TODAY)[0]?.rate?.percent).toBe(100)
})

test('an edit leaves the ticks and the place that the habit got meanwhile', () => {
  const opened = habit('a')
  const page = withDay(pageOf([opened]), 'a', TODAY, 'done')
  const saved = withHabit(page, { ...opened, name: 'Read' }, null)
  expect(linesOf(saved, TODAY)[0]).toMatchObject({ status: 'done', habit: { name: 'Read' } })
})

test('habits move past gaps, come back where they stood, and new ones come last', () => {
  const list = [
    habit('a', null, { sortOrder: 3 }),
    habit('b', null, { sortOrder: 4 }),
    habit('c', null, { sortOrder: 7 }),
  ]
  const ids = (habits: Habit[]) => habits.map(({ id, sortOrder }) => `${id}${sortOrder}`).join(' ')
  expect(placeAtEnd(list)).toBe(8)
  expect(ids(moved(list, 2, 1))).toBe('a0 c1 b2')
  expect(ids(inOrder(moved(list, 2, 1), list))).toBe('a3 b4 c7')
  expect(ids(withBack([list[2], list[0]] as Habit[], list, 'b'))).toBe('a3 b4 c7')
})

test("a tick moves its plan's share", () => {
  const plan = { id: 'p', startDate: TODAY, durationDays: 4, taskDone: 0, taskTotal: 0, rests: [] } as unknown as Plan
  const page = pageOf([habit('a', null, { planId: 'p' }), habit('b')], { plans: [plan] })
  expect(planChange(page, 'a', TODAY, 'done')).toMatchObject({ before: 0, after: 25 })
  expect(planChange(page, 'b', TODAY, 'done')).toBeNull()
})
