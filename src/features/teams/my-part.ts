import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { asPriority, asStatus, type TaskPriority, type TaskStatus } from './task-rules'

/** An open task that the person holds, in a goal that runs. */
export type MyPartTask = {
  id: string
  visionId: string
  visionTitle: string
  title: string
  status: TaskStatus
  priority: TaskPriority
  dueDate: string | null
}

const byDay = (a: MyPartTask, b: MyPartTask) => {
  if (a.dueDate !== b.dueDate) return !b.dueDate || (a.dueDate && a.dueDate < b.dueDate) ? -1 : 1
  return a.title.localeCompare(b.title) || (a.id < b.id ? -1 : 1)
}

/** The soonest due first. */
export const sortMyPart = (tasks: readonly MyPartTask[]): MyPartTask[] => [...tasks].sort(byDay)

/** In the order of `sortMyPart`. Load it under `myPartKey`, so that several cards share one answer. */
export async function loadMyPart(uid: string): Promise<Answer<MyPartTask[]>> {
  if (!uid) return { state: 'ready', value: [] }
  const read = backend
    .from('team_task_assignees')
    .select('team_tasks!inner(id, title, status, priority, due_date, vision_id, team_visions!inner(title))')
    .eq('user_id', uid)
    .neq('team_tasks.status', 'done')
    .is('team_tasks.parent_task_id', null)
    .is('team_tasks.team_visions.completed_at', null)
    .limit(500)
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const tasks = answer.value.map(({ team_tasks: task }) => ({
    id: task.id,
    title: task.title,
    dueDate: task.due_date,
    visionId: task.vision_id,
    visionTitle: task.team_visions.title,
    status: asStatus(task.status),
    priority: asPriority(task.priority),
  }))
  return { state: 'ready', value: sortMyPart(tasks) }
}

export const myPartKey = (uid: string) => uid && `my-part:${uid}`
export const MY_PART_FOLLOWS = ['team_tasks', 'team_task_assignees', 'team_visions', 'team_members'] as const
