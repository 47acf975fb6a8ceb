import { grouped } from '@/core/grouped'

export const STATUSES = ['not_started', 'in_progress', 'done', 'blocked'] as const
export type TaskStatus = (typeof STATUSES)[number]

export const STATUS_LABEL: Record<TaskStatus, string> = {
  not_started: 'To do',
  in_progress: 'In progress',
  done: 'Done',
  blocked: 'Blocked',
}

export const PRIORITIES = ['low', 'medium', 'high', 'urgent'] as const
export type TaskPriority = (typeof PRIORITIES)[number]

export const PRIORITY_LABEL: Record<TaskPriority, string> = {
  low: 'Low',
  medium: 'Medium',
  high: 'High',
  urgent: 'Urgent',
}

export const MAX_TITLE = 200
export const MAX_DESCRIPTION = 10_000
export const MAX_COMMENT = 5000

/** A task of a team goal, or a subtask of one: they are one level deep. */
export type TeamTask = {
  id: string
  visionId: string
  title: string
  /** Only where a single task was loaded: no list shows it. */
  description: string
  status: TaskStatus
  priority: TaskPriority
  dueDate: string | null
  /** Null: it stands on the board. */
  parentId: string | null
  createdBy: string | null
  completedAt: string | null
  completedBy: string | null
  sortOrder: number
  createdAt: string
  /** Whoever holds it. Visitors of an open goal aren't told. */
  assignees: string[]
  commentCount: number
  subtaskTotal: number
  subtaskDone: number
}

export type TeamTaskRow = {
  id: string
  vision_id: string
  title: string
  description?: string | null
  status: string
  priority: string | null
  due_date: string | null
  parent_task_id: string | null
  created_by_user_id: string | null
  completed_at: string | null
  completed_by_user_id: string | null
  sort_order: number | null
  created_at: string
  team_task_assignees?: { user_id: string }[]
  team_task_comments?: { count: number }[]
}

export const asStatus = (value: unknown): TaskStatus => STATUSES.find((status) => status === value) ?? 'not_started'
export const asPriority = (value: unknown): TaskPriority =>
  PRIORITIES.find((priority) => priority === value) ?? 'medium'

export const toTask = (row: TeamTaskRow): TeamTask => ({
  id: row.id,
  visionId: row.vision_id,
  title: row.title,
  description: row.description ?? '',
  status: asStatus(row.status),
  priority: asPriority(row.priority),
  dueDate: row.due_date,
  parentId: row.parent_task_id,
  createdBy: row.created_by_user_id,
  completedAt: row.completed_at,
  completedBy: row.completed_by_user_id,
  sortOrder: row.sort_order ?? 0,
  createdAt: row.created_at,
  assignees: (row.team_task_assignees ?? []).map(({ user_id }) => user_id),
  commentCount: row.team_task_comments?.[0]?.count ?? 0,
  subtaskTotal: 0,
  subtaskDone: 0,
})

/** In the order of their places, and where two share one, of their making. */
export const sortTasks = (tasks: readonly TeamTask[]): TeamTask[] =>
  [...tasks].sort((a, b) => a.sortOrder - b.sortOrder || (a.createdAt < b.createdAt ? -1 : 1))

/** Gives each task the counts of its subtasks, which are in the same list. */
export function withSubtaskCounts(tasks: readonly TeamTask[]): TeamTask[] {
  const below = grouped(
    tasks.filter(({ parentId }) => parentId),
    ({ parentId }) => parentId,
  )
  return tasks.map((task) => {
    const subtasks = below.get(task.id) ?? []
    return { ...task, subtaskTotal: subtasks.length, subtaskDone: countDone(subtasks) }
  })
}

export const topLevel = (tasks: readonly TeamTask[]): TeamTask[] => tasks.filter(({ parentId }) => !parentId)

export const countDone = (tasks: readonly TeamTask[]): number => tasks.filter(({ status }) => status === 'done').length

/** The place after the last of its siblings. */
export const nextOrder = (siblings: readonly TeamTask[]): number =>
  Math.max(0, ...siblings.map(({ sortOrder }) => sortOrder)) + 1

/** How far a board is, and what its change to done or back makes of it. */
export function boardProgress(tasks: readonly TeamTask[]): { done: number; total: number; pct: number } {
  const top = topLevel(tasks)
  const done = countDone(top)
  return { done, total: top.length, pct: top.length === 0 ? 0 : Math.round((done / top.length) * 100) }
}
