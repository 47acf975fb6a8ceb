import { mayHavePlans, type Plan, readPlans } from '../growth-plans'
import { isRunning } from '../status-rules'
import { loadMyVisions } from '../visions'

export type TowardPlan = Plan & { running: boolean }
export type TowardVision = { id: string; title: string; running: boolean }

/** What the person's steps can be toward, by id. Running ones take new steps; the others give old steps their name. */
export type Toward = { plans: Map<string, TowardPlan>; visions: Map<string, TowardVision> }

/** Null: it can't be told just now. */
export async function loadToward(uid: string, today: string): Promise<Toward | null> {
  if (!uid) return null
  const [found, visions] = await Promise.all([readPlans(uid), loadMyVisions(uid)])
  const plans = found ?? (mayHavePlans() ? null : [])
  if (!plans || visions.state !== 'ready') return null
  return {
    plans: new Map(
      plans
        .filter(({ role }) => role !== 'buddy')
        .map((plan) => [plan.id, { ...plan, running: isRunning(plan, today) }]),
    ),
    visions: new Map(
      visions.value.map(({ id, title, completedAt }) => [id, { id, title, running: completedAt === null }]),
    ),
  }
}
