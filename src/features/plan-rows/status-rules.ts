import { lastDayWithRests, type PlanFrame } from './rests-rules'

export type PlanStatus = 'active' | 'completed' | 'not_started' | 'overdue'

/** Where a plan stands today. Its rests move its end, here and wherever a plan is shown or offered. */
export function planStatus(plan: PlanFrame & { completedAt: string | null }, today: string): PlanStatus {
  if (plan.completedAt) return 'completed'
  if (today < plan.startDate) return 'not_started'
  return today > lastDayWithRests(plan) ? 'overdue' : 'active'
}

/** Neither finished nor past its end: a plan that begins later runs too. */
export const isRunning = (plan: PlanFrame & { completedAt: string | null }, today: string): boolean =>
  ['active', 'not_started'].includes(planStatus(plan, today))
