import { createdDay, shiftDay, sundayOf } from '@/core/days'
import { habitCounts, habitRow } from '@/features/habit-rows/habit-today'
import type { Habit } from '@/features/habit-rows/habits-store'
import {
  completionRate,
  type HabitLog,
  type HabitSchedule,
  laterDay,
  longestStreak,
  rateLabel,
  scheduleFrom,
  slippedYesterday,
  statusOn,
  streak,
  withStatus,
} from '@/features/habit-rows/streak-rules'
import { type HabitExtras, type HabitKind, pausedLine, welcomeBack } from '@/features/habits/kinds-store'
import type { MadeTick } from '@/features/habits/rule-tick-rules'
import type { DayStatus } from '@/features/habits/ticks-store'
import type { Plan } from '@/features/plan-rows/plans-store'
import { type PlanProgress, planProgress, progressByPlan } from '@/features/plan-rows/progress-rules'

/** What belongs to one day, for each habit. On another day it counts for nothing. */
type OfDay<T> = { date: string; byHabit: Map<string, T> }

export type HabitsPage = {
  habits: Habit[]
  plans: Plan[]
  planLinkReady: boolean
  cueReady: boolean
  /** Null until they have loaded once. */
  extras: Map<string, HabitExtras> | null
  counts: OfDay<number>
  ruleTicks: OfDay<MadeTick>
  /** Each habit's longest run ever, where it is known. An older app's copy on the phone has none. */
  bests?: Map<string, number>
}

const RATE_DAYS = 30

const onDay = <T>({ date, byHabit }: OfDay<T>, day: string, habitId: string): T | undefined =>
  date === day ? byHabit.get(habitId) : undefined

export const countOn = (page: HabitsPage, day: string, habitId: string): number => onDay(page.counts, day, habitId) ?? 0

export const ruleTickOn = (page: HabitsPage, day: string, habitId: string): MadeTick | undefined =>
  onDay(page.ruleTicks, day, habitId)

export function dayStatus(logs: HabitLog[], day: string): DayStatus {
  const status = statusOn(logs, day)
  return status === 'done' || status === 'skipped' ? status : null
}

/** The page with one day of a habit changed by hand, which also ends a rule's claim on it. */
export function withDay(page: HabitsPage, habitId: string, day: string, status: DayStatus): HabitsPage {
  const habits = page.habits.map((habit) =>
    habit.id === habitId ? { ...habit, logs: withStatus(habit.logs, day, status) } : habit,
  )
  const byHabit = new Map(page.ruleTicks.byHabit)
  byHabit.delete(habitId)
  return { ...page, habits, ruleTicks: { ...page.ruleTicks, byHabit } }
}

/** The page with a habit as it was just saved, until the next load says the same. */
export function withHabit(page: HabitsPage, habit: Habit, extras: HabitExtras | null): HabitsPage {
  const known = page.habits.some(({ id }) => id === habit.id)
  return {
    ...page,
    // Its place and its days may have changed since the form was opened.
    habits: known
      ? page.habits.map((now) => (now.id === habit.id ? { ...habit, sortOrder: now.sortOrder, logs: now.logs } : now))
      : [...page.habits, habit],
    extras: extras && page.extras ? new Map(page.extras).set(habit.id, extras) : page.extras,
  }
}

export function withCount(page: HabitsPage, habitId: string, day: string, count: number): HabitsPage {
  const byHabit = new Map(page.counts.date === day ? page.counts.byHabit : [])
  return { ...page, counts: { date: day, byHabit: byHabit.set(habitId, count) } }
}

/** The habits in a new order, each knowing its place. */
export function moved(habits: Habit[], from: number, to: number): Habit[] {
  const order = [...habits]
  order.splice(to, 0, ...order.splice(from, 1))
  return order.map((habit, place) => (habit.sortOrder === place ? habit : { ...habit, sortOrder: place }))
}

/** The habits as they stood in a list. Those that it doesn't know come last. */
export function inOrder(habits: Habit[], list: Habit[]): Habit[] {
  const places = new Map(list.map(({ id, sortOrder }, place) => [id, { place, sortOrder }]))
  const placeOf = ({ id }: Habit) => places.get(id)?.place ?? list.length
  return habits
    .map((habit) => ({ ...habit, sortOrder: places.get(habit.id)?.sortOrder ?? habit.sortOrder }))
    .sort((a, b) => placeOf(a) - placeOf(b))
}

/** Puts a habit back where it stood in an earlier list. */
export function withBack(habits: Habit[], before: Habit[], habitId: string): Habit[] {
  const habit = before.find(({ id }) => id === habitId)
  return habit && !habits.some(({ id }) => id === habitId) ? inOrder([...habits, habit], before) : habits
}

/** The place after all others, also where archived habits left gaps. */
export const placeAtEnd = (habits: Habit[]): number =>
  habits.reduce((place, { sortOrder }) => Math.max(place, sortOrder + 1), habits.length)

export type DaySummary = { done: number; skipped: number; owed: number }

export function summaryOf(habits: Habit[], today: string): DaySummary {
  const rows = habits.map((habit) => habitRow(habit, today))
  return { ...habitCounts(rows), skipped: rows.filter(({ skipped }) => skipped).length }
}

/** One habit as the list shows it. */
export type HabitLine = {
  id: string
  habit: Habit
  status: DayStatus
  /** The seven days up to today, oldest first. */
  week: DayStatus[]
  weekly: boolean
  current: number
  best: number
  rate: { percent: number; label: string } | null
  plan: { id: string; title: string; pct: number | null } | null
  kind: HabitKind
  count: number
  target: number
  ruleTick: MadeTick | null
  pause: string | null
  welcomeBack: boolean
  slipped: boolean
  first: boolean
  last: boolean
}

export function linesOf(page: HabitsPage, today: string): HabitLine[] {
  const plans = new Map(page.planLinkReady ? page.plans.map((plan) => [plan.id, plan]) : [])
  const linked = [...new Set(page.habits.flatMap(({ planId }) => plans.get(planId ?? '') ?? []))]
  const progress = progressByPlan(linked, page.habits, today)
  const monthAgo = shiftDay(today, 1 - RATE_DAYS)
  return page.habits.map((habit, place) => {
    const { id, logs, createdAt } = habit
    const schedule = scheduleFrom(habit.frequency, habit.customDays)
    const status = dayStatus(logs, today)
    const extras = page.extras?.get(id) ?? null
    const plan = plans.get(habit.planId ?? '')
    // A week that these days cut in two would count as missed.
    const since = schedule.kind === 'weekly' ? sundayOf(monthAgo) : monthAgo
    return {
      id,
      habit,
      status,
      week: [6, 5, 4, 3, 2, 1, 0].map((back) => dayStatus(logs, shiftDay(today, -back))),
      weekly: schedule.kind === 'weekly',
      current: streak(logs, today, schedule),
      best: Math.max(page.bests?.get(id) ?? 0, longestStreak(logs, schedule)),
      rate: rateOf(completionRate(logs, laterDay(createdDay(createdAt), since), today, schedule), schedule),
      plan: plan ? { id: plan.id, title: plan.title, pct: progress.get(plan.id)?.pct ?? null } : null,
      ...countingOf(page, today, id),
      ruleTick: (status === 'done' && ruleTickOn(page, today, id)) || null,
      pause: pausedLine(extras, today),
      welcomeBack: welcomeBack(extras, today) && status !== 'done',
      slipped: slippedYesterday(logs, today, schedule, createdAt),
      first: place === 0,
      last: place === page.habits.length - 1,
    }
  })
}

function rateOf(percent: number | null, schedule: HabitSchedule) {
  const label = rateLabel(percent, schedule)
  return percent !== null && label ? { percent, label } : null
}

/** A habit that counts to nothing is one to tick: its ring would take no press otherwise. */
export function countingOf(page: HabitsPage, today: string, habitId: string) {
  const { kind = 'do', targetCount } = page.extras?.get(habitId) ?? {}
  const target = targetCount ?? 0
  // The last one is what ticks the day, also where the target was lowered since.
  const counted = countOn(page, today, habitId)
  const count = target > 0 ? Math.min(counted, target - 1) : counted
  return { kind: kind === 'count' && !target ? ('do' as const) : kind, target, count }
}

/** The percent of a habit's plan before and after its day changes. Null where the plan owes nothing, or there is none. */
export function planChange(page: HabitsPage, habitId: string, today: string, status: DayStatus) {
  const planId = page.habits.find(({ id }) => id === habitId)?.planId
  const plan = page.planLinkReady ? page.plans.find(({ id }) => id === planId) : undefined
  if (!plan) return null
  const pct = (habits: Habit[]): PlanProgress['pct'] => planProgress(plan, habits, today).pct
  const [before, after] = [pct(page.habits), pct(withDay(page, habitId, today, status).habits)]
  return before === null || after === null ? null : { plan, before, after }
}
