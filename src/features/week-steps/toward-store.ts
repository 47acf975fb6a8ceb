import { mayHavePlans, readPlans } from '@/features/plan-rows/plans-store'
import { isRunning } from '@/features/plan-rows/status-rules'
import { loadMyVisions } from '@/features/plan-rows/visions'
import type { StepParent } from './step-rules'

/** Something that the person's steps can be toward. While it runs it takes new ones; after that it names old ones. */
export type TowardGoal = {
  parent: StepParent
  title: string
  running: boolean
  /** Finished or let go, where a plan past its last day is neither. */
  over: boolean
  /** A plan's when-then line, and what to do when it gets hard. */
  ifThen: string | null
  obstaclePlan: string | null
}

/** Plans first, then team goals. Null: they can't be told just now. */
export async function loadToward(uid: string, today: string): Promise<TowardGoal[] | null> {
  if (!uid) return null
  const [found, visions] = await Promise.all([readPlans(uid), loadMyVisions(uid)])
  const plans = found ?? (mayHavePlans() ? null : [])
  if (!plans || visions.state !== 'ready') return null
  return [
    ...plans
      .filter(({ role }) => role !== 'buddy')
      .map((plan) => ({
        parent: { kind: 'plan' as const, id: plan.id },
        title: plan.title,
        running: isRunning(plan, today),
        over: plan.completedAt !== null,
        ifThen: plan.ifThen,
        obstaclePlan: plan.obstaclePlan,
      })),
    ...visions.value.map(({ id, title, completedAt }) => ({
      parent: { kind: 'vision' as const, id },
      title,
      running: completedAt === null,
      over: completedAt !== null,
      ifThen: null,
      obstaclePlan: null,
    })),
  ]
}
