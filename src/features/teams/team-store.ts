import { cutText, wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { withMarks } from '@/core/data/people'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { isId } from '@/core/ids'
import { asCategory, type VisionCategory } from './categories'
import { type TeamTaskRow, toTask, withSubtaskCounts } from './task-rules'
import { loadOpenTasks, TASK_COLUMNS } from './task-store'
import { type MemberRow, type Team, type TeamRole, type TeamVision, toMembers } from './team-rules'

const VISION_COLUMNS =
  'id, title, description, category, target_date, completed_at, is_public, why, let_go_at, let_go_note, ask_weekday, looking_for_members'

type VisionRow = {
  id: string
  title: string
  description: string | null
  category: string | null
  target_date: string | null
  completed_at: string | null
  is_public: boolean
  why: string | null
  let_go_at: string | null
  let_go_note: string | null
  ask_weekday: number | null
  looking_for_members: boolean
}
type TeamRow = VisionRow & { team_members: MemberRow[]; team_tasks: TeamTaskRow[] }

const toVision = (row: VisionRow): TeamVision => ({
  id: row.id,
  title: row.title,
  description: row.description ?? '',
  category: asCategory(row.category),
  targetDate: row.target_date,
  completedAt: row.completed_at,
  isPublic: row.is_public,
  why: row.why?.trim() || null,
  letGoAt: row.let_go_at,
  letGoNote: row.let_go_note?.trim() || null,
  askWeekday: row.ask_weekday,
  lookingForMembers: row.looking_for_members,
})

/** A goal with its people and its board, for members in one request. Null: there is none, or none that the person may see. */
export async function loadTeam(id: string, uid: string): Promise<Answer<Team | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const read = withMarks((mark) =>
    backend
      .from('team_visions')
      .select(
        `${VISION_COLUMNS}, team_members(user_id, role, joined_at, users(display_name, username, avatar_url${mark})), team_tasks(${TASK_COLUMNS})`,
      )
      .eq('id', id)
      .order('sort_order', { referencedTable: 'team_tasks' })
      .order('created_at', { referencedTable: 'team_tasks' })
      .maybeSingle(),
  )
  const answer = await ask(read as unknown as Response<TeamRow | null>)
  if (answer.state !== 'ready') return answer
  const row = answer.value
  if (!row) return visitTeam(id)
  const members = toMembers(row.team_members)
  const myRole = members.find((member) => member.id === uid)?.role ?? null
  const tasks = withSubtaskCounts(row.team_tasks.map(toTask))
  return { state: 'ready', value: { vision: toVision(row), members, myRole, tasks, mayJoin: false } }
}

/** An open goal as everybody sees it: without people, its owner included. */
async function visitTeam(id: string): Promise<Answer<Team | null>> {
  const [found, open] = await Promise.all([
    ask(backend.rpc('open_vision', { _vision_id: id }).maybeSingle()),
    loadOpenTasks({ _vision_id: id }),
  ])
  if (found.state !== 'ready') return found
  if (!found.value) return { state: 'ready', value: null }
  if (open.state !== 'ready') return open
  const { may_join: mayJoin, ...row } = found.value
  return {
    state: 'ready',
    value: {
      vision: toVision({ ...row, let_go_note: null }),
      members: [],
      myRole: null,
      tasks: open.value.tasks,
      mayJoin,
    },
  }
}

export type NewVision = {
  /** Made with the form and kept until this has answered "ready". */
  id: string
  title: string
  description: string
  category: VisionCategory
  isPublic: boolean
}

/** Its maker is its owner from then on. Sent again, because the answer got lost, it stands there once in its newest words. */
export const createVision = (uid: string, { id, title, description, category, isPublic }: NewVision) => {
  const words = { title: cutText(title.trim(), 100), description: cutText(description.trim(), 5000) }
  const row = { id, owner_id: uid, category, is_public: isPublic, ...words }
  return addOnce('team_visions', row, { back: ['id'] })
}

const member = (visionId: string, userId: string) => ({ vision_id: visionId, user_id: userId })

/** Enters an open goal; whoever is in it already is done. */
export async function joinVision(visionId: string, uid: string): Promise<Answer<unknown>> {
  const row = member(visionId, uid)
  const joined = await surely(rowName('team_members', row), () => ask(backend.from('team_members').insert(row)))
  return joined.state === 'failed' && joined.why === 'taken' ? { state: 'ready', value: null } : joined
}

/** Leaves a goal, or takes another out of it: their tasks stay on the board, held by nobody. */
export const removeMember = (visionId: string, userId: string) => deleteOne('team_members', member(visionId, userId))

export function setMemberRole(visionId: string, userId: string, role: Exclude<TeamRole, 'owner'>) {
  const row = member(visionId, userId)
  return surely(rowName('team_members', row), () => updateOne('team_members', row, { role }))
}

/** For good: only what was let go opens again. */
export const completeVision = (visionId: string) =>
  updateOne('team_visions', visionId, { completed_at: new Date().toISOString() })

export const deleteVision = (visionId: string) => deleteOne('team_visions', visionId)

export const MAX_WHY = 500

type Why = { why?: string | null }
const whyOf = ({ why }: Why) => ({ why: wordsOrNull(why, MAX_WHY) })

/** Says why a goal matters, over what the person has `seen` there: others who lead it may say so too. */
export const saveVisionWhy = (visionId: string, why: string, seen: Why[]) =>
  writeOver('team_visions', visionId, whyOf({ why }), { seen: seen.map(whyOf) })
