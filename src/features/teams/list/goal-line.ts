import { visionOverall } from '@/features/plan-rows/progress-rules'
import type { TeamGoalListItem } from '../list-store'

type AimedPlan = { pct: number | null; outcome: string | null }

export type GoalLine = TeamGoalListItem & {
  /** "2 plans"; empty where none of the person's aims at the goal. */
  plans: string
  /** How far it is; null while there is nothing to count. */
  progress: { line: string; pct: number } | null
}

/** A goal with the person's plans that aim at it. */
export function lineOf(goal: TeamGoalListItem, aimed: readonly AimedPlan[] = []): GoalLine {
  const { taskDone: done, taskTotal: total } = goal
  const plans = aimed.length === 0 ? '' : `${aimed.length} ${aimed.length === 1 ? 'plan' : 'plans'}`
  const tasks = total === 0 ? '' : `${done} of ${total} tasks`
  const overall = aimed.length === 0 ? null : visionOverall({ done, total }, [...aimed])
  if (overall !== null) {
    return { ...goal, plans, progress: { line: ['Overall', tasks, plans].filter(Boolean).join(' · '), pct: overall } }
  }
  return { ...goal, plans, progress: tasks ? { line: tasks, pct: Math.round((done / total) * 100) } : null }
}
