import { type Answer, ask, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { createdDay, dayWindow, shiftDay } from '@/core/days'
import type { PlanRest } from '@/features/plan-rows/rests-rules'

const QUIET_DAYS = 14
export const QUIET_LINE = 'This has been quiet for two weeks. That happens. Keep it, rest it, or let it go?'

type QuietPlan = { id: string; startDate: string; rests: PlanRest[] }
type QuietGoal = { id: string; createdAt: string | null }

type Found = unknown[]
type PlanRow = {
  id: string
  plan_tasks: Found
  plan_checkins: Found
  week_steps: Found
  habits: { habit_logs: Found }[]
}
type GoalRow = { id: string; team_activity_log: Found; week_steps: Found }

const nothing: Answer<never[]> = { state: 'ready', value: [] }

/** Of these plans and team goals, the ids of those toward which nothing was done in two weeks. Throws when that can't be told. */
export async function loadQuiet(today: string, plans: QuietPlan[], goals: QuietGoal[]): Promise<string[]> {
  const from = shiftDay(today, 1 - QUIET_DAYS)
  const since = dayWindow(from).from
  const isOld = (day: string) => day < from
  const asked = plans.filter(
    ({ startDate, rests }) => isOld(startDate) && !rests.some((rest) => rest.from <= today && rest.to >= from),
  )
  const askedGoals = goals.filter(({ createdAt }) => createdAt && isOld(createdDay(createdAt)))
  const answers = await Promise.all([
    asked.length > 0 ? readPlans(asked, from, since) : nothing,
    askedGoals.length > 0 ? readGoals(askedGoals, from, since) : nothing,
  ])
  return answers.flatMap((answer) => {
    if (answer.state !== 'ready') throw new Error('Whether anything was done could not be read')
    return answer.value
  })
}

const idsOf = (those: { id: string }[]) => those.map(({ id }) => id)

/** One row of each kind tells enough. */
async function readPlans(plans: QuietPlan[], from: string, since: string): Promise<Answer<string[]>> {
  const read: Response<PlanRow[]> = backend
    .from('plans')
    .select('id, plan_tasks(id), plan_checkins(id), week_steps(id), habits(habit_logs!inner(id))')
    .in('id', idsOf(plans))
    .gte('plan_tasks.completed_at', since)
    .gte('plan_checkins.local_date', from)
    .gte('week_steps.done_on', from)
    .eq('habits.habit_logs.status', 'done')
    .gte('habits.habit_logs.date', from)
    .limit(1, { referencedTable: 'plan_tasks' })
    .limit(1, { referencedTable: 'plan_checkins' })
    .limit(1, { referencedTable: 'week_steps' })
    .limit(1, { referencedTable: 'habits.habit_logs' })
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const quiet = answer.value.filter(
    (plan) =>
      plan.plan_tasks.length + plan.plan_checkins.length + plan.week_steps.length === 0 &&
      plan.habits.every(({ habit_logs }) => habit_logs.length === 0),
  )
  return { state: 'ready', value: idsOf(quiet) }
}

async function readGoals(goals: QuietGoal[], from: string, since: string): Promise<Answer<string[]>> {
  const read: Response<GoalRow[]> = backend
    .from('team_visions')
    .select('id, team_activity_log(id), week_steps(id)')
    .in('id', idsOf(goals))
    .gte('team_activity_log.created_at', since)
    .gte('week_steps.done_on', from)
    .limit(1, { referencedTable: 'team_activity_log' })
    .limit(1, { referencedTable: 'week_steps' })
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const quiet = answer.value.filter((goal) => goal.team_activity_log.length + goal.week_steps.length === 0)
  return { state: 'ready', value: idsOf(quiet) }
}
