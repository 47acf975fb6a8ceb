import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { shiftDay } from '@/core/days'
import { readPlans } from '@/features/plan-rows/plans-store'
import { planDayOn } from '@/features/plan-rows/rests-rules'
import { loadMyPart } from '@/features/teams/my-part'
import type { StepParent } from '@/features/week-steps/step-rules'
import { loadWeekSteps } from '@/features/week-steps/steps-store'
import { buildIdeas, type DatedTask, type WeekIdea } from './idea-rules'

const MAX_TASKS = 50

/** What a week's steps toward something could be. What can't be read gives none. */
export async function loadIdeas(
  uid: string,
  parent: StepParent,
  title: string,
  weekStart: string,
  today: string,
): Promise<WeekIdea[]> {
  const before = shiftDay(weekStart, -7)
  const [steps, planTasks, visionTasks] = await Promise.all([
    loadWeekSteps(uid, [before, weekStart], parent),
    parent.kind === 'plan' ? tasksOfWeek(uid, parent.id, weekStart) : [],
    parent.kind === 'vision' ? tasksGivenIn(uid, parent.id) : [],
  ])
  const known = steps.state === 'ready' ? steps.value : []
  return buildIdeas({
    weekStart,
    today,
    parent,
    title,
    planTasks,
    visionTasks,
    lastWeek: known.filter((step) => step.weekStart === before),
    thisWeek: known.filter((step) => step.weekStart === weekStart),
  })
}

/** What a team has given to the person, and is still open. */
async function tasksGivenIn(uid: string, goalId: string) {
  const mine = await loadMyPart(uid)
  if (mine.state !== 'ready') return []
  return mine.value.flatMap(({ id, title: text, dueDate, visionId }) =>
    visionId === goalId ? { id, text, dueDate } : [],
  )
}

/** A plan's open tasks on the days of a week. Days of rest have none. */
async function tasksOfWeek(uid: string, planId: string, weekStart: string): Promise<DatedTask[]> {
  const plan = (await readPlans(uid))?.find(({ id }) => id === planId)
  if (!plan) return []
  const dates = new Map(
    [0, 1, 2, 3, 4, 5, 6].flatMap((later) => {
      const date = shiftDay(weekStart, later)
      const number = planDayOn(plan, date)
      return number === null ? [] : [[number, date] as const]
    }),
  )
  if (dates.size === 0) return []
  const answer = await ask(
    backend
      .from('plan_tasks')
      .select('id, day_number, task_text')
      .eq('plan_id', planId)
      .eq('is_done', false)
      .in('day_number', [...dates.keys()])
      .order('day_number')
      .order('sort_order')
      .limit(MAX_TASKS),
  )
  if (answer.state !== 'ready') return []
  return answer.value.map(({ id, day_number: dayNumber, task_text: text }) => ({
    id,
    dayNumber,
    text,
    date: dates.get(dayNumber) ?? weekStart,
  }))
}
