import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteOnce } from '@/core/data/missing'
import { isMissingSchema } from '@/core/data/missing-growth'
import { type Person, withMarks } from '@/core/data/people'
import { countedFrom, readAll, readNewest } from '@/core/data/reads'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { isId } from '@/core/ids'
import { inPlan } from '@/features/plan-rows/plan-writes'
import { loadVisionTitles, PLAN_RESULT } from '@/features/plan-rows/plans-store'
import { type PlanResult, resultOf } from '@/features/plan-rows/progress-rules'
import { type PlanRest, parseRests } from '@/features/plan-rows/rests-rules'

export type ShownPlan = {
  id: string
  ownerId: string
  title: string
  description: string
  type: string
  durationDays: number
  startDate: string
  isShared: boolean
  completedAt: string | null
  reflection: string | null
  visionId: string | null
  outcome: string | null
  ifThen: string | null
  obstaclePlan: string | null
  rests: PlanRest[]
  /** The ready program that it was made from. */
  templateId: string | null
  /** Once it is finished. */
  result: PlanResult | null
}

export type PlanTask = { id: string; day: number; text: string; done: boolean; doneAt: string | null; order: number }

export type PlanMember = { id: string; role: string; name: string; avatarUrl: string | null; mark: string | null }

export type PlanPage = {
  plan: ShownPlan
  /** By their days, and in their order within each. */
  tasks: PlanTask[]
  /** The owner first. */
  members: PlanMember[]
  /** The name of the team goal that it serves, where it can be read. */
  goalTitle: string | null
  /** Whether the server knows of team goals and outcomes, and of when-then lines and rests. */
  goalsReady: boolean
  extrasReady: boolean
}

type PlanRow = {
  id: string
  owner_id: string
  title: string
  description: string | null
  type: string
  duration_days: number
  start_date: string
  is_shared: boolean | null
  completed_at: string | null
  outcome_reflection: string | null
  vision_id?: string | null
  outcome?: string | null
  if_then?: string | null
  obstacle_plan?: string | null
  rests?: unknown
  template_id?: string | null
  plan_results?: { habit_done: number; habit_owed: number }[]
}
type TaskRow = {
  id: string
  day_number: number
  task_text: string
  is_done: boolean
  completed_at: string | null
  sort_order: number
}
type MemberRow = { user_id: string; role: string | null; users: Person | null }

const BASE =
  'id, owner_id, title, description, type, duration_days, start_date, is_shared, completed_at, outcome_reflection'
const GOALS = `${BASE}, vision_id, outcome`
const EXTRAS = `${GOALS}, if_then, obstacle_plan, rests, template_id`
const COLUMNS = [`${EXTRAS}, ${PLAN_RESULT}`, EXTRAS, GOALS, BASE]
const TASK = ['id', 'day_number', 'task_text', 'is_done', 'completed_at', 'sort_order'] as const

/** A plan with all that its page tells; null where there is none, or none for this person. Rejects when it can't be read. */
export async function loadPlanPage(planId: string): Promise<{ page: PlanPage | null }> {
  if (!isId(planId)) return { page: null }
  const [found, tasks, members] = await Promise.all([readPlan(planId), readTasks(planId), readMembers(planId)])
  if (!found || tasks.failed || !members) throw new Error("The plan couldn't be read")
  const [row] = found.rows
  if (!row) return { page: null }
  const plan = planOf(row)
  return {
    page: {
      plan,
      tasks: tasks.rows.map(taskOf),
      members,
      goalTitle: plan.visionId && ((await loadVisionTitles([plan.visionId])).get(plan.visionId) ?? null),
      goalsReady: found.set < 3,
      extrasReady: found.set < 2,
    },
  }
}

const readPlan = (planId: string) =>
  readNewest<PlanRow>(
    COLUMNS,
    0,
    (columns) => backend.from('plans').select(columns).eq('id', planId).returns<PlanRow[]>(),
    (what) => {
      if (what === 1) {
        noteOnce(
          'plans.if_then',
          '[growth] plans.if_then / rests are not in the database yet, when-then lines and rests stay hidden',
        )
      }
      if (what === 2) {
        noteOnce('plans.vision_id', '[growth] plans.vision_id is not in the database yet, vision links stay hidden')
      }
    },
  )

const planOf = (row: PlanRow): ShownPlan => ({
  id: row.id,
  ownerId: row.owner_id,
  title: row.title,
  description: row.description?.trim() ?? '',
  type: row.type,
  durationDays: row.duration_days,
  startDate: row.start_date,
  isShared: row.is_shared ?? false,
  completedAt: row.completed_at,
  reflection: row.outcome_reflection?.trim() || null,
  visionId: row.vision_id ?? null,
  outcome: row.outcome ?? null,
  ifThen: row.if_then?.trim() || null,
  obstaclePlan: row.obstacle_plan?.trim() || null,
  rests: parseRests(row.rests),
  templateId: row.template_id ?? null,
  result: resultOf(row.plan_results),
})

const readTasks = (planId: string) =>
  readAll<TaskRow>((from, to) =>
    backend
      .from('plan_tasks')
      .select(TASK.join() as '*', countedFrom(from))
      .eq('plan_id', planId)
      .order('day_number')
      .order('sort_order')
      .order('id')
      .range(from, to),
  )

const taskOf = ({ id, day_number, task_text, is_done, completed_at, sort_order }: TaskRow): PlanTask => ({
  id,
  day: day_number,
  text: task_text,
  done: is_done,
  doneAt: completed_at,
  order: sort_order,
})

/** The server's own order, for what is added here. */
export const inOrder = (tasks: PlanTask[]): PlanTask[] =>
  [...tasks].sort((a, b) => a.day - b.day || a.order - b.order || (a.id < b.id ? -1 : 1))

async function readMembers(planId: string): Promise<PlanMember[] | null> {
  const { data, error } = await withMarks((mark) =>
    backend
      .from('plan_members')
      .select(`user_id, role, users(id, display_name, username, avatar_url${mark})`)
      .eq('plan_id', planId)
      .order('joined_at')
      .order('user_id'),
  )
  if (error) return null
  const members = (data as MemberRow[]).map(({ user_id, role, users: person }) => ({
    id: user_id,
    role: role ?? 'member',
    name: person?.display_name || person?.username || 'Member',
    avatarUrl: person?.avatar_url ?? null,
    mark: person?.avatar_mark ?? null,
  }))
  return members.sort((a, b) => Number(b.role === 'owner') - Number(a.role === 'owner'))
}

type Tasked = { text?: string }
const textOf = ({ text }: Tasked) => ({ task_text: text?.trim() })

/** Writes a task's words over those that were `seen`: others who lead the plan write there too. */
export const saveTaskText = (taskId: string, text: string, seen: Tasked[]) =>
  inPlan(writeOver('plan_tasks', taskId, textOf({ text }), { seen: seen.map(textOf) }))

export const deleteTask = (taskId: string) => inPlan(deleteOne('plan_tasks', taskId))

type NewTask = { id: string; planId: string; day: number; text: string; order: number }

/** `id` is kept with the line in which it was typed, until this has answered "ready". */
export async function addTask({ id, planId, day, text, order }: NewTask): Promise<Answer<PlanTask>> {
  const row = { id, plan_id: planId, day_number: day, task_text: text, sort_order: order }
  const added = await inPlan(addOnce('plan_tasks', row, { tells: ['day_number', 'task_text'], back: TASK }))
  return mapAnswer(added, taskOf)
}

export type PlanEnd = {
  completedAt: string
  reflection: string
  /** Somebody else had ended it before. */
  late: boolean
}

/**
 * The moment that ends a plan: now, or that of an earlier try which may have ended it though its answer got lost. One that was
 * pressed without a network days ago ended nothing.
 */
export async function momentOfEnd(planId: string, tried: string | null): Promise<Answer<string>> {
  const now = new Date().toISOString()
  if (!tried) return { state: 'ready', value: now }
  const found = await ask(backend.from('plans').select('completed_at').eq('id', planId).maybeSingle())
  return mapAnswer(found, (plan) => (plan?.completed_at ? tried : now))
}

/**
 * Ends a plan, and answers how it ended: where another has finished it meanwhile, the words follow theirs. The moment is kept
 * with the words until this has answered "ready", so that newer ones take the place of what a lost answer left. A server
 * without outcomes takes it without one.
 */
export async function finishPlan(
  planId: string,
  reflection: string,
  outcome: string | null,
  completedAt: string,
): Promise<Answer<PlanEnd>> {
  const words = { completed_at: completedAt, outcome_reflection: reflection }
  const save = (more: { outcome?: string }) =>
    updateOne('plans', planId, { ...words, ...more }, { back: ['completed_at', 'outcome_reflection'] })
  const saved = await save(outcome ? { outcome } : {})
  const lacksOutcomes = outcome && saved.state === 'failed' && isMissingSchema({ message: saved.message })
  return mapAnswer(lacksOutcomes ? await save({}) : saved, (row) => ({
    completedAt: row.completed_at ?? completedAt,
    reflection: row.outcome_reflection ?? reflection,
    late: Date.parse(row.completed_at ?? completedAt) !== Date.parse(completedAt),
  }))
}
