import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { isId } from '@/core/ids'
import {
  MAX_COMMENT,
  MAX_DESCRIPTION,
  MAX_TITLE,
  sortTasks,
  type TaskPriority,
  type TaskStatus,
  type TeamTask,
  type TeamTaskRow,
  toTask,
  withSubtaskCounts,
} from './task-rules'
import { type MemberRow, nameFrom, type TeamMember, type TeamRole, toMembers } from './team-rules'

// The log of what happened, the finisher and the time are the server's: a write here needs nothing after it.

/** What boards show of a task. */
export const TASK_COLUMNS =
  'id, vision_id, title, status, priority, due_date, parent_task_id, created_by_user_id, completed_at, completed_by_user_id, sort_order, created_at, team_task_assignees(user_id), team_task_comments(count)'

export type TeamTaskComment = {
  id: string
  userId: string
  content: string
  createdAt: string
  editedAt: string | null
}

type CommentRow = { id: string; user_id: string; content: string; created_at: string; edited_at: string | null }
const COMMENT = ['id', 'user_id', 'content', 'created_at', 'edited_at'] as const
const COMMENT_COLUMNS = 'id, user_id, content, created_at, edited_at'
const MAX_COMMENTS = 200

const toComment = (row: CommentRow): TeamTaskComment => ({
  id: row.id,
  userId: row.user_id,
  content: row.content,
  createdAt: row.created_at,
  editedAt: row.edited_at,
})

/** A task with everything that its page shows. */
export type TaskPage = {
  task: TeamTask
  subtasks: TeamTask[]
  visionTitle: string
  /** Null: the goal still runs. */
  completedAt: string | null
  /** Null: not in the goal. */
  myRole: TeamRole | null
  /** By their names. */
  members: TeamMember[]
  /** The newest 200, the oldest of them first. */
  comments: TeamTaskComment[]
  /** Of members and of whoever commented. */
  names: Record<string, string>
  /** They have left a private goal, of which they only read what they said themselves. */
  isLeft?: true
}

type Named = { display_name: string; username: string } | null
type PageRow = TeamTaskRow & {
  team_visions: { title: string; completed_at: string | null; team_members: MemberRow[] } | null
  comments: (CommentRow & { users: Named })[]
}

/** Null: there is no such task, or none that the person may see. */
export async function loadTask(taskId: string, uid: string): Promise<Answer<TaskPage | null>> {
  if (!isId(taskId)) return { state: 'ready', value: null }
  const read = backend
    .from('team_tasks')
    .select(
      `${TASK_COLUMNS}, description, team_visions(title, completed_at, team_members(user_id, role, joined_at, users(display_name, username, avatar_url))), comments:team_task_comments(${COMMENT_COLUMNS}, users(display_name, username))`,
    )
    .or(`id.eq.${taskId},parent_task_id.eq.${taskId}`)
    .order('created_at', { referencedTable: 'comments', ascending: false })
    .limit(MAX_COMMENTS, { referencedTable: 'comments' })
    .returns<PageRow[]>()
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const row = answer.value.find(({ id }) => id === taskId)
  if (!row) return loadOpenTask(taskId)
  const tasks = withSubtaskCounts(answer.value.map(toTask))
  const members = toMembers(row.team_visions?.team_members ?? [])
  const authors = row.comments.map(({ user_id, users }) => [user_id, nameFrom(users)] as const)
  return {
    state: 'ready',
    value: {
      task: tasks.find(({ id }) => id === taskId) ?? toTask(row),
      subtasks: sortTasks(tasks.filter(({ parentId }) => parentId === taskId)),
      visionTitle: row.team_visions?.title ?? '',
      completedAt: row.team_visions?.completed_at ?? null,
      myRole: members.find(({ id }) => id === uid)?.role ?? null,
      members: members.sort((a, b) => a.name.localeCompare(b.name)),
      comments: row.comments.map(toComment).reverse(),
      names: Object.fromEntries([...authors, ...members.map(({ id, name }) => [id, name] as const)]),
    },
  }
}

/** As everybody sees a task of an open goal: without people, but for what they once said themselves. */
async function loadOpenTask(taskId: string): Promise<Answer<TaskPage | null>> {
  const said = backend.from('team_task_comments').select(COMMENT_COLUMNS).eq('task_id', taskId).order('created_at')
  const [found, comments] = await Promise.all([loadOpenTasks({ _task_id: taskId }), ask(said)])
  if (found.state !== 'ready') return found
  if (comments.state === 'failed') return comments
  const task = found.value.tasks.find(({ id }) => id === taskId)
  const own = {
    visionTitle: found.value.title,
    completedAt: null,
    myRole: null,
    members: [],
    names: {},
    comments: comments.state === 'ready' ? comments.value.map(toComment) : [],
  }
  if (task) {
    const subtasks = found.value.tasks.filter(({ parentId }) => parentId === taskId)
    return { state: 'ready', value: { ...own, task, subtasks } }
  }
  if (own.comments.length === 0) return { state: 'ready', value: null }
  return { state: 'ready', value: { ...own, task: unseenTask(taskId), subtasks: [], isLeft: true } }
}

const unseenTask = (id: string) =>
  toTask({
    ...{ id, vision_id: '', title: '', status: '', priority: null, due_date: null, parent_task_id: null },
    ...{ created_by_user_id: null, completed_at: null, completed_by_user_id: null, sort_order: null, created_at: '' },
  })

/** The tasks of an open goal for somebody who isn't in it. */
export async function loadOpenTasks(
  which: { _vision_id: string } | { _task_id: string },
): Promise<Answer<{ title: string; tasks: TeamTask[] }>> {
  const answer = await ask(backend.rpc('open_team_tasks', which))
  if (answer.state !== 'ready') return answer
  const nobody = { created_by_user_id: null, completed_by_user_id: null }
  const tasks = withSubtaskCounts(answer.value.map((row) => toTask({ ...row, ...nobody })))
  return { state: 'ready', value: { title: answer.value[0]?.vision_title ?? '', tasks } }
}

type NewTask = {
  /** Made with the form and kept until this has answered "ready". */
  id: string
  visionId: string
  title: string
  status?: TaskStatus
  sortOrder: number
  parentId?: string
}

export async function createTask(task: NewTask): Promise<Answer<TeamTask>> {
  const row = {
    id: task.id,
    vision_id: task.visionId,
    title: cutText(task.title.trim(), MAX_TITLE),
    status: task.status ?? 'not_started',
    sort_order: task.sortOrder,
    parent_task_id: task.parentId ?? null,
  }
  // One whose first answer got lost may stand in another column than the one that is open by now.
  const back = [
    'id',
    'status',
    'priority',
    'due_date',
    'created_by_user_id',
    'completed_at',
    'completed_by_user_id',
  ] as const
  const added = await addOnce('team_tasks', row, {
    tells: ['title', 'parent_task_id'],
    back: [...back, 'created_at'],
  })
  return mapAnswer(added, (value) => toTask({ ...row, ...value }))
}

export type TaskText = Pick<TeamTask, 'title' | 'description'>

const textOf = ({ title, description }: Partial<TaskText>) => ({
  title: title === undefined ? undefined : cutText(title.trim(), MAX_TITLE),
  description: description === undefined ? undefined : cutText(description, MAX_DESCRIPTION),
})

/** Changes a task's words, over those that the person has `seen`: everybody in the goal writes there. */
export const changeText = (taskId: string, words: Partial<TaskText>, seen: Partial<TaskText>[]) =>
  writeOver('team_tasks', taskId, textOf(words), {
    seen: seen.map(textOf),
    back: ['title', 'description'],
  })

type Patch = { priority?: TaskPriority; dueDate?: string | null }

/** Writes only what is named. */
export const updateTask = (taskId: string, { priority, dueDate }: Patch): Promise<Answer<unknown>> =>
  updateOne('team_tasks', taskId, {
    ...(priority && { priority }),
    ...(dueDate !== undefined && { due_date: dueDate }),
  })

export type Finished = Pick<TeamTask, 'status' | 'completedAt' | 'completedBy'>

/** Answers who finished it and when: where two tick at once, the first. */
export async function setTaskStatus(taskId: string, status: TaskStatus): Promise<Answer<Finished>> {
  const back = ['completed_at', 'completed_by_user_id'] as const
  const saved = await updateOne('team_tasks', taskId, { status }, { back })
  if (saved.state !== 'ready') return saved
  const { completed_at: completedAt, completed_by_user_id: completedBy } = saved.value
  return { state: 'ready', value: { status, completedAt, completedBy } }
}

/** Its subtasks and comments go with it. */
export const deleteTask = (taskId: string) => deleteOne('team_tasks', taskId)

/** Gives a task to a member; they may have it already. */
export async function assignTask(taskId: string, userId: string): Promise<Answer<unknown>> {
  const row = { task_id: taskId, user_id: userId }
  const given = await surely(rowName('team_task_assignees', row), () =>
    ask(backend.from('team_task_assignees').insert(row)),
  )
  return given.state === 'failed' && given.why === 'taken' ? { state: 'ready', value: null } : given
}

export const unassignTask = (taskId: string, userId: string) =>
  deleteOne('team_task_assignees', { task_id: taskId, user_id: userId })

const commentText = (text: string) => cutText(text.trim(), MAX_COMMENT)
const asComment = (answer: Answer<CommentRow>): Answer<TeamTaskComment> => mapAnswer(answer, toComment)

/** The id is made with the words and kept until this has answered "ready". */
export const postComment = async (id: string, taskId: string, text: string) =>
  asComment(
    await addOnce(
      'team_task_comments',
      { id, task_id: taskId, content: commentText(text) },
      { tells: ['content'], back: COMMENT },
    ),
  )

/** Changes one's own comment, over the words that one has `seen` there. */
export const editComment = async (id: string, text: string, seen: { content?: string }[]) =>
  asComment(await writeOver('team_task_comments', id, { content: commentText(text) }, { seen, back: COMMENT }))

export const deleteComment = (id: string) => deleteOne('team_task_comments', id)
