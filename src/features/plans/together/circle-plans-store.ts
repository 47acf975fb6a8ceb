import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type Failure, noteOnce } from '@/core/data/missing'
import { isMissingSchema } from '@/core/data/missing-growth'
import { deleteOne, rowName } from '@/core/data/writes'
import { type Saved, saved } from '@/features/circles/saved'
import { changePlan } from '@/features/plan-rows/plan-writes'
import { parseRests } from '@/features/plan-rows/rests-rules'
import { isRunning } from '@/features/plan-rows/status-rules'

type CircleName = { id: string; name: string }

/** The circle a plan is offered to, and those that it could be. */
export type PlanCircles = { circleId: string | null; circles: CircleName[] }

/** A plan that somebody offers to one of the person's circles. */
export type JoinablePlan = {
  id: string
  title: string
  description: string
  startDate: string
  durationDays: number
  circleName: string
  ownerName: string
}

export async function loadPlanCircles(uid: string, planId: string): Promise<Answer<PlanCircles>> {
  const [plan, mine] = await Promise.all([
    ask(backend.from('plans').select('circle_id').eq('id', planId).maybeSingle(), isMissingSchema),
    ask(backend.from('circle_members').select('circles!inner(id, name)').eq('user_id', uid), isMissingSchema),
  ])
  if (plan.state === 'missing') {
    noteOnce(
      'plans.circle_id',
      '[growth] plans.circle_id is not in the database yet, sharing with a circle stays hidden',
    )
  }
  if (plan.state !== 'ready') return plan
  if (mine.state !== 'ready') return mine
  const circles = mine.value.map((row) => row.circles)
  circles.sort((a, b) => a.name.localeCompare(b.name))
  return { state: 'ready', value: { circleId: plan.value?.circle_id ?? null, circles } }
}

/** Offers a plan to a circle, or to none any more. */
export const setPlanCircle = async (planId: string, circleId: string | null): Promise<Saved> =>
  saved(
    await changePlan(planId, circleId ? { circle_id: circleId, is_shared: true } : { circle_id: null }),
    "Couldn't save that. Check your connection and try again.",
  )

const isMissingOffer = (error: Failure) => isMissingSchema(error) || ['PGRST202', '42883'].includes(error?.code ?? '')

/** The plans that the person could join today. */
export async function loadJoinablePlans(today: string): Promise<Answer<JoinablePlan[]>> {
  const found = await ask(backend.rpc('joinable_circle_plans'), isMissingOffer)
  if (found.state === 'missing') {
    noteOnce(
      'joinable_circle_plans',
      '[growth] joinable_circle_plans is not in the database yet, sharing with a circle stays hidden',
    )
  }
  if (found.state !== 'ready') return found
  const plans = found.value.map((row) => ({
    id: row.id,
    title: row.title,
    description: row.description ?? '',
    startDate: row.start_date,
    durationDays: row.duration_days,
    rests: parseRests(row.rests),
    completedAt: null,
    circleName: row.circle_name || 'Your circle',
    ownerName: row.owner_name || 'Someone',
  }))
  return { state: 'ready', value: plans.filter((plan) => isRunning(plan, today)) }
}

/** Joins a plan. Whoever is in it already has joined. */
export async function joinCirclePlan(planId: string, uid: string): Promise<Saved> {
  const row = { plan_id: planId, user_id: uid, role: 'member' }
  const answer = await surely(rowName('plan_members', { plan_id: planId, user_id: uid }), () =>
    ask(backend.from('plan_members').insert(row)),
  )
  if (answer.state === 'failed' && answer.why === 'taken') {
    // Nobody was told of a first try whose answer got lost.
    changed('plan_members')
    return { ok: true }
  }
  return saved(answer, "Couldn't join. Check your connection and try again.")
}

export const leavePlan = async (planId: string, uid: string): Promise<Saved> =>
  saved(
    await deleteOne('plan_members', { plan_id: planId, user_id: uid }),
    "Couldn't leave the plan. Check your connection and try again.",
  )
