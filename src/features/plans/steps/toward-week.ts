import { type Answer, failed } from '@/core/data/answer'
import { mondayOf } from '@/core/days'
import { stillYours, type WeekStep } from '@/features/week-steps/step-rules'
import { loadWeekSteps } from '@/features/week-steps/steps-store'
import { readTodayMemory } from '@/features/week-steps/today-memory'
import type { TodayMemory, TodayTask } from '@/features/week-steps/today-rules'
import { loadPlanDays } from '@/features/week-steps/today-tasks'
import { loadToward, type TowardGoal } from '@/features/week-steps/toward-store'

/** This week's steps toward everything that is still the person's. */
export type TowardWeek = {
  steps: WeekStep[]
  toward: TowardGoal[]
  /** How many steps were ever planned for it, those toward what they have left included. */
  planned: number
}

export async function loadTowardWeek(uid: string, today: string): Promise<Answer<TowardWeek>> {
  const [steps, toward] = await Promise.all([loadWeekSteps(uid, [mondayOf(today)]), loadToward(uid, today)])
  if (steps.state !== 'ready') return steps
  if (!toward) return failed('refused')
  return {
    state: 'ready',
    value: { steps: stillYours(steps.value, toward), toward, planned: steps.value.length },
  }
}

/** What today's step is chosen from, and what was done with it today. */
export type TodayWork = TowardWeek & { tasks: TodayTask[]; memory: TodayMemory }

export async function loadTodayWork(uid: string, today: string): Promise<Answer<TodayWork>> {
  const [week, days, memory] = await Promise.all([
    loadTowardWeek(uid, today),
    loadPlanDays(uid, today),
    readTodayMemory(uid, today),
  ])
  if (week.state !== 'ready') return week
  if (days.state !== 'ready') return days
  return { state: 'ready', value: { ...week.value, tasks: days.value.flatMap(({ tasks }) => tasks), memory } }
}
