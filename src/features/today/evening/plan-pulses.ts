import { scheduleFrom, tally } from '@/features/habit-rows/streak-rules'
import type { Growth } from '@/features/plan-rows/habits-and-plans'
import { type PlanProgress, planProgress } from '@/features/plan-rows/progress-rules'
import { planDayOn } from '@/features/plan-rows/rests-rules'
import type { PlanDay } from '@/features/week-steps/today-tasks'
import { type PlanPulse, planShortfall } from './line-rules'

type Tasks = Pick<PlanDay, 'id' | 'tasks'>[]

/** How one's own open plans stand today. `days`: the tasks that they have for it. */
export const planPulses = (
  growth: Pick<Growth, 'plans' | 'habits'>,
  userId: string,
  today: string,
  days: Tasks = [],
): PlanPulse[] =>
  growth.plans
    .filter((plan) => plan.ownerId === userId && !plan.completedAt)
    .map((plan) => {
      const progress = planProgress(plan, growth.habits, today)
      const pulse = {
        title: plan.title,
        dayNumber: planDayOn(plan, today),
        durationDays: plan.durationDays,
        tasksDone: progress.taskDone + progress.habitDone,
        tasksTotal: progress.taskTotal + progress.habitOwed,
        doneToday: isDone(plan.id, growth.habits, today, days),
      }
      return isFair(pulse, progress) ? pulse : { ...pulse, dayNumber: null }
    })

/** Whether a plan has tasks or habits for a day, and all are done. A weekly habit has until the end of its week. */
function isDone(planId: string, habits: Growth['habits'], day: string, days: Tasks): boolean {
  const tasks = days.find(({ id }) => id === planId)?.tasks ?? []
  const ticks = habits
    .filter((habit) => habit.planId === planId)
    .flatMap(({ logs, frequency, customDays }) => {
      const { done, owed } = tally(logs, day, day, scheduleFrom(frequency, customDays))
      return owed === 0 || (frequency === 'weekly' && done === 0) ? [] : done > 0
    })
  const all = [...tasks.map(({ done }) => done), ...ticks]
  return all.length > 0 && all.every(Boolean)
}

const BANDS = [0.25, 0.75, 1]
const bandOf = (ratio: number): number => BANDS.filter((from) => ratio >= from).length

/**
 * The line spreads a plan's habit checks evenly over its days. Where that makes the plan look worse than the checks
 * owed so far do, nothing is said of it.
 */
function isFair(pulse: PlanPulse, { taskTotal, habitOwedToDate }: PlanProgress): boolean {
  const ratio = planShortfall(pulse)
  if (ratio === null || pulse.dayNumber === null) return true
  const expected = Math.min(1, pulse.dayNumber / pulse.durationDays) * taskTotal + habitOwedToDate
  return expected > 0 && bandOf(ratio) >= bandOf(Math.min(1, pulse.tasksDone / expected))
}
