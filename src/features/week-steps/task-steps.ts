import { type Answer, failed } from '@/core/data/answer'
import { mondayOf } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { cleanBody, MAX_ORDER, placesLeft, type StepRow, sortSteps, type WeekStep } from './step-rules'
import { loadWeekSteps, saveWeekSteps, WEEK_IS_FULL } from './steps-store'
import { inWeek } from './week-words'

// A task that a team gave to somebody can be one of their steps of the week.

type TeamTask = { id: string; title: string; dueDate: string | null }
type Asked = { uid: string; visionId: string; task: TeamTask; today: string }

const ofVision = (id: string) => ({ kind: 'vision', id }) as const

/** The row that makes a task a step of this week, or why there can be none. */
export function rowOfTask(
  { uid, visionId, task, today }: Asked,
  steps: readonly WeekStep[],
): StepRow | 'already' | 'full' | 'failed' {
  const monday = mondayOf(today)
  if (steps.some((step) => step.teamTaskId === task.id && !step.letGoOn)) return 'already'
  if (placesLeft(steps, ofVision(visionId), monday) === 0) return 'full'
  const body = cleanBody(task.title)
  if (!body) return 'failed'
  const isAhead = task.dueDate !== null && task.dueDate >= today && inWeek(task.dueDate, monday)
  return {
    id: uuidv4(),
    user_id: uid,
    week_start: monday,
    body,
    plan_id: null,
    vision_id: visionId,
    team_task_id: task.id,
    planned_day: isAhead ? task.dueDate : null,
    carried_from: null,
    sort_order: Math.min(MAX_ORDER, Math.max(-1, ...steps.map(({ sortOrder }) => sortOrder)) + 1),
    created_on: today,
    let_go_on: null,
  }
}

export async function addTaskToWeek(asked: Asked): Promise<Answer<unknown>> {
  const steps = await loadWeekSteps(asked.uid, [mondayOf(asked.today)], ofVision(asked.visionId))
  if (steps.state !== 'ready') return steps
  const row = rowOfTask(asked, steps.value)
  if (row === 'already') return { state: 'ready', value: null }
  return typeof row === 'string' ? failed('refused', row === 'full' ? WEEK_IS_FULL : '') : saveWeekSteps([row])
}

/**
 * This week's steps toward a team goal that carry out one of its tasks, by the task's id, and whether there is room for one more.
 * Null: they can't be told.
 */
export async function weekTaskSteps(
  uid: string,
  visionId: string,
  today: string,
): Promise<{ ofTasks: Map<string, WeekStep>; hasRoom: boolean } | null> {
  const monday = mondayOf(today)
  const steps = await loadWeekSteps(uid, [monday], ofVision(visionId))
  if (steps.state !== 'ready') return null
  const kept = sortSteps(steps.value).filter(({ letGoOn }) => !letGoOn)
  return {
    ofTasks: new Map(kept.flatMap((step) => (step.teamTaskId ? [[step.teamTaskId, step] as const] : []))),
    hasRoom: placesLeft(kept, ofVision(visionId), monday) > 0,
  }
}
