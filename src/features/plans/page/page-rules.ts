import { dateNear } from '@/core/date-words'
import { createdDay, mondayOf, shiftDay, sundayOf } from '@/core/days'
import type { Habit } from '@/features/habit-rows/habits-store'
import { type PlanProgress, planProgress } from '@/features/plan-rows/progress-rules'
import { lastDayReached, type PlanFrame, planDayOn, restOn } from '@/features/plan-rows/rests-rules'
import type { PlanStatus } from '@/features/plan-rows/status-rules'
import type { PlanTask } from './page-store'

type Dated = PlanFrame & { id: string; completedAt: string | null }

/** How far a plan is with these tasks and habits. */
export const progressOf = (plan: Dated, tasks: PlanTask[], habits: Habit[], today: string): PlanProgress =>
  planProgress({ ...plan, taskDone: tasks.filter(({ done }) => done).length, taskTotal: tasks.length }, habits, today)

export function progressLine({ taskDone, taskTotal, habitDone, habitOwed }: PlanProgress): string {
  const tasks = (taskTotal > 0 || habitOwed === 0) && `${taskDone} of ${taskTotal} tasks done`
  return [tasks, habitOwed > 0 && `${habitDone} of ${habitOwed} habit ticks`].filter(Boolean).join(', ')
}

/** What this week, from Sunday, asked for and got. `dates` are the calendar days of the plan's days. */
export function weekLine(tasks: PlanTask[], dates: string[], progress: PlanProgress, today: string): string | null {
  const sunday = sundayOf(today)
  const saturday = shiftDay(sunday, 6)
  const now = tasks.filter(({ day }) => {
    const date = dates[day - 1] ?? ''
    return date >= sunday && date <= saturday
  })
  const total = now.length + progress.weekOwed
  const done = now.filter((task) => task.done).length + progress.weekDone
  return total > 0 ? `This week: ${done} of ${total} done` : null
}

/** Beside the status, and below the bar where there is more to say. */
export function standing(plan: Dated, status: PlanStatus, today: string): { line: string; foot: string | null } {
  const { durationDays, startDate, completedAt, rests } = plan
  const [whole, end] = [durationDays === 1 ? '1 day' : `${durationDays} days`, `Day ${durationDays} of ${durationDays}`]
  if (completedAt) return { line: `Finished ${dateNear(createdDay(completedAt), today)}`, foot: end }
  if (status === 'not_started') return { line: `Starts ${dateNear(startDate, today)}`, foot: null }
  if (status === 'overdue') return { line: whole, foot: end }
  const day = planDayOn(plan, today)
  if (day !== null) return { line: `Day ${day} of ${durationDays}`, foot: null }
  const reached = restOn(rests, today) ? lastDayReached(plan, today) : null
  return { line: whole, foot: reached === null ? 'Resting before day 1' : `Resting after day ${reached}` }
}

/** The plan's days in a date's week, from Monday; null where the list has them all: none, or every one, is in it. */
export function daysOfWeek(dates: string[], date: string): number[] | null {
  const monday = mondayOf(date)
  const sunday = shiftDay(monday, 6)
  const days = dates.flatMap((day, at) => (day >= monday && day <= sunday ? [at + 1] : []))
  return days.length > 0 && days.length < dates.length ? days : null
}

export function tasksByDay(tasks: PlanTask[]): Map<number, PlanTask[]> {
  const byDay = new Map<number, PlanTask[]>()
  for (const task of tasks) {
    const list = byDay.get(task.day)
    if (list) list.push(task)
    else byDay.set(task.day, [task])
  }
  return byDay
}
