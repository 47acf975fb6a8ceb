import type { Growth } from '@/features/plan-rows/habits-and-plans'
import { type PlanProgress, planProgress } from '@/features/plan-rows/progress-rules'
import { planDayOn } from '@/features/plan-rows/rests-rules'
import { type PlanPulse, planShortfall } from './line-rules'

/** How one's own open plans stand today. */
export const planPulses = (growth: Pick<Growth, 'plans' | 'habits'>, userId: string, today: string): PlanPulse[] =>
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
      }
      return isFair(pulse, progress) ? pulse : { ...pulse, dayNumber: null }
    })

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
