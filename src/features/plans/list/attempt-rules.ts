import type { Plan } from '@/features/plan-rows/plans-store'
import type { PlanProgress } from '@/features/plan-rows/progress-rules'
import { lastDayReached } from '@/features/plan-rows/rests-rules'
import { planStatus } from '@/features/plan-rows/status-rules'

/** Finished, or past its last day. */
export const hasEnded = (plan: Plan, today: string): boolean =>
  ['completed', 'overdue'].includes(planStatus(plan, today))

/** Only who leads a plan says how it went, or aims it elsewhere. */
export const leads = ({ role }: Plan): boolean => ['owner', 'co_lead'].includes(role)

/** Open plans that the person leads and that aim elsewhere or nowhere. */
export const linkableTo = (plans: Plan[], goalId: string): Plan[] =>
  plans.filter((plan) => plan.visionId !== goalId && !plan.completedAt && leads(plan))

/** "Day 12 of 30 · 2 habits, 5/8 this week · 3 of 9 tasks" */
export function standingOf(plan: Plan, progress: PlanProgress, today: string): string {
  const { habitCount, weekDone, weekOwed, taskDone, taskTotal } = progress
  const state = {
    completed: 'Finished',
    not_started: 'Not started yet',
    overdue: 'Ended',
    active: `Day ${lastDayReached(plan, today) ?? 1} of ${plan.durationDays}`,
  }[planStatus(plan, today)]
  const habits = `${habitCount} ${habitCount === 1 ? 'habit' : 'habits'}`
  return [
    state,
    habitCount > 0 && (weekOwed > 0 ? `${habits}, ${weekDone}/${weekOwed} this week` : habits),
    taskTotal > 0 && `${taskDone} of ${taskTotal} tasks`,
  ]
    .filter(Boolean)
    .join(' · ')
}
