import { createdDay, shiftDay, sundayOf } from '@/core/days'
import { earlierDay, type HabitLog, laterDay, scheduleFrom, tally } from '@/features/habit-rows/streak-rules'
import { lastDayWithRests, type PlanFrame, withRestDays } from './rests-rules'

/** What the person's habits had come to when the plan was finished. They belong to other plans by now, or to none. */
export type PlanResult = { done: number; owed: number }

/** The stored result, of which a person reads their own alone. */
export const resultOf = (rows: { habit_done: number; habit_owed: number }[] | undefined): PlanResult | null =>
  rows?.[0] ? { done: rows[0].habit_done, owed: rows[0].habit_owed } : null

type WorkingPlan = PlanFrame & { id: string; taskDone: number; taskTotal: number; result?: PlanResult | null }
type LinkedHabit = {
  planId: string | null
  frequency: string
  customDays: number[]
  createdAt: string
  logs: HabitLog[]
}

/** A check is one due day of a linked habit, or one week of a weekly one. */
export type PlanProgress = {
  /** The share of all the plan's work that is done, days to come included. Null: it owes nothing. */
  pct: number | null
  taskDone: number
  taskTotal: number
  habitDone: number
  habitOwed: number
  habitOwedToDate: number
  habitCount: number
  weekDone: number
  weekOwed: number
}

export const planLastDay = lastDayWithRests

export function planProgress(plan: WorkingPlan, habits: LinkedHabit[], today: string): PlanProgress {
  const linked = habits.filter(({ planId }) => planId === plan.id)
  const end = planLastDay(plan)
  const sunday = sundayOf(today)
  const saturday = shiftDay(sunday, 6)
  const sum = { habitDone: 0, habitOwed: 0, habitOwedToDate: 0, weekDone: 0, weekOwed: 0 }
  for (const habit of linked) {
    const schedule = scheduleFrom(habit.frequency, habit.customDays)
    const start = laterDay(createdDay(habit.createdAt), plan.startDate)
    const logs = withRestDays(habit.logs, plan.rests, start, end)
    const whole = tally(logs, start, end, schedule)
    const week = tally(logs, laterDay(start, sunday), earlierDay(end, saturday), schedule)
    sum.habitDone += whole.done
    sum.habitOwed += whole.owed
    sum.habitOwedToDate += tally(logs, start, earlierDay(today, end), schedule).owed
    sum.weekDone += week.done
    sum.weekOwed += week.owed
  }
  const { taskDone, taskTotal, result } = plan
  if (result) {
    sum.habitDone = result.done
    sum.habitOwed = result.owed
  }
  const owed = taskTotal + sum.habitOwed
  const pct = owed === 0 ? null : Math.min(100, Math.round(((taskDone + sum.habitDone) / owed) * 100))
  return { pct, taskDone, taskTotal, habitCount: linked.length, ...sum }
}

export const progressByPlan = (plans: WorkingPlan[], habits: LinkedHabit[], today: string): Map<string, PlanProgress> =>
  new Map(plans.map((plan) => [plan.id, planProgress(plan, habits, today)]))

/** How far a team goal is: the mean of its own tasks and of the plans aimed at it. Those that were dropped don't count. */
export function visionOverall(
  tasks: { done: number; total: number },
  plans: { pct: number | null; outcome: string | null }[],
): number | null {
  const parts = plans.flatMap(({ pct, outcome }) => (pct === null || outcome === 'abandoned' ? [] : pct))
  if (tasks.total > 0) parts.push((tasks.done / tasks.total) * 100)
  return parts.length === 0 ? null : Math.round(parts.reduce((sum, part) => sum + part, 0) / parts.length)
}
