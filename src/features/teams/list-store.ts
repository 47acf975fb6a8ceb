import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { asCategory, type VisionCategory } from './categories'

/** A goal as the list of goals shows it. */
export type TeamGoalListItem = {
  id: string
  title: string
  description: string
  category: VisionCategory
  targetDate: string | null
  completedAt: string | null
  isPublic: boolean
  /** Only of one's own goals. */
  memberCount: number | null
  taskTotal: number
  taskDone: number
  lookingForMembers: boolean
}

type Counted = { count: number }[]

const countOf = (rows: Counted) => rows[0]?.count ?? 0

/** The goals that the person is in, the latest joined first. */
export async function loadMyGoals(uid: string): Promise<Answer<TeamGoalListItem[]>> {
  const read = backend
    .from('team_members')
    .select(
      'team_visions!inner(id, title, description, category, target_date, completed_at, is_public, looking_for_members, members:team_members(count), tasks:team_tasks(count), done:team_tasks(count))',
    )
    .eq('user_id', uid)
    .is('team_visions.tasks.parent_task_id', null)
    .is('team_visions.done.parent_task_id', null)
    .eq('team_visions.done.status', 'done')
    .order('joined_at', { ascending: false })
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ team_visions: row }) => ({
    id: row.id,
    title: row.title,
    description: row.description,
    category: asCategory(row.category),
    targetDate: row.target_date,
    completedAt: row.completed_at,
    isPublic: row.is_public,
    memberCount: countOf(row.members),
    taskTotal: countOf(row.tasks),
    taskDone: countOf(row.done),
    lookingForMembers: row.looking_for_members,
  }))
  return { state: 'ready', value }
}

/** The newest goals that the person could join. */
export async function loadOpenGoals(): Promise<Answer<TeamGoalListItem[]>> {
  const answer = await ask(backend.rpc('open_visions'))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map((row) => ({
    id: row.id,
    title: row.title,
    description: row.description,
    category: asCategory(row.category),
    targetDate: row.target_date,
    completedAt: null,
    isPublic: true,
    memberCount: null,
    taskTotal: row.task_total,
    taskDone: row.task_done,
    lookingForMembers: row.looking_for_members,
  }))
  return { state: 'ready', value }
}
