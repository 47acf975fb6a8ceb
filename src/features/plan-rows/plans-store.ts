import { type Answer, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { noteOnce } from '@/core/data/missing'
import { readNewest } from '@/core/data/reads'
import type { Json } from '@/core/data/schema.gen'
import { sharing } from '@/core/data/sharing'
import { changeFrom, writeOver } from '@/core/data/write-over'
import { inPlan } from './plan-writes'
import { type PlanResult, resultOf } from './progress-rules'
import { type PlanRest, parseRests } from './rests-rules'

/** A plan the person belongs to. */
export type Plan = {
  id: string
  title: string
  type: string
  description: string
  startDate: string
  durationDays: number
  completedAt: string | null
  createdAt: string
  isShared: boolean
  ownerId: string
  /** The team goal it serves. */
  visionId: string | null
  visionTitle: string | null
  /** How it went, once finished: "worked", "partial", "flopped" or "abandoned". */
  outcome: string | null
  role: string
  taskDone: number
  taskTotal: number
  memberCount: number
  ifThen: string | null
  obstaclePlan: string | null
  rests: PlanRest[]
  /** Once it is finished. */
  result: PlanResult | null
}

type PlanRow = {
  id: string
  title: string
  type: string
  description: string | null
  start_date: string
  duration_days: number
  completed_at: string | null
  created_at: string
  is_shared: boolean | null
  owner_id: string
  vision_id?: string | null
  team_visions?: { title: string } | null
  outcome?: string | null
  if_then?: string | null
  obstacle_plan?: string | null
  rests?: unknown
  plan_results?: { habit_done: number; habit_owed: number }[]
  total: Count
  done: Count
  people: Count
}
type Count = { count: number }[]
type MemberRow = { plan_id: string; role: string | null; plans: PlanRow | null }

/** What the person's habits had come to when a plan was finished. */
export const PLAN_RESULT = 'plan_results(habit_done, habit_owed)'

const BASE = 'id, title, type, description, start_date, duration_days, completed_at, created_at, is_shared, owner_id'
const GOAL = 'vision_id, outcome, team_visions!vision_id(title)'
const EXTRAS = `${BASE}, ${GOAL}, if_then, obstacle_plan, rests`
const COLUMNS = [`${EXTRAS}, ${PLAN_RESULT}`, EXTRAS, `${BASE}, ${GOAL}`, BASE]
/** Counted by the server: a long plan has hundreds of tasks. */
const COUNTS = 'total:plan_tasks(count), done:plan_tasks(count), people:plan_members(count)'
const MAX_EXTRA = 200

let plansMissing = false
/** The first set of columns that the server isn't known to lack. */
let firstSet = 0
let extrasReady = false

/** False where the server has no plans at all: nobody has any then. */
export const mayHavePlans = (): boolean => !plansMissing

/** Whether the last load of plans had when-then lines and rests. */
export const planExtrasReady = (): boolean => extrasReady

/**
 * The person's plans. The cards of a screen that come into view
 * together share one read.
 */
export const readPlans = sharing(async (uid: string): Promise<Plan[] | null> => {
  if (plansMissing) return null
  const answer = await readNewest<MemberRow>(
    COLUMNS,
    firstSet,
    (columns) =>
      backend
        .from('plan_members')
        .select(`plan_id, role, plans!inner(${columns}, ${COUNTS})`)
        .eq('user_id', uid)
        .eq('plans.done.is_done', true)
        .order('joined_at')
        .order('plan_id')
        .returns<MemberRow[]>(),
    (what) => {
      if (what === 'table') plansMissing = true
      else if (what < 2) {
        firstSet = what + 1
        if (what === 0) return
        noteOnce(
          'plans.if_then',
          '[growth] plans.if_then / rests are not in the database yet, when-then lines and rests stay hidden',
        )
      } else {
        noteOnce('plans.vision_id', '[growth] plans.vision_id is not in the database yet, vision links stay hidden')
      }
    },
  )
  if (!answer) return null
  extrasReady = answer.set < 2
  return answer.rows.flatMap(({ role, plans }) => (plans ? [planOf(plans, role)] : []))
})

const planOf = (row: PlanRow, role: string | null): Plan => ({
  id: row.id,
  title: row.title,
  type: row.type,
  description: row.description ?? '',
  startDate: row.start_date,
  durationDays: row.duration_days,
  completedAt: row.completed_at,
  createdAt: row.created_at,
  isShared: row.is_shared ?? false,
  ownerId: row.owner_id,
  visionId: row.vision_id ?? null,
  visionTitle: row.team_visions?.title ?? null,
  outcome: row.outcome ?? null,
  role: role ?? 'member',
  taskDone: row.done[0]?.count ?? 0,
  taskTotal: row.total[0]?.count ?? 0,
  memberCount: row.people[0]?.count ?? 1,
  ifThen: row.if_then?.trim() || null,
  obstaclePlan: row.obstacle_plan?.trim() || null,
  rests: parseRests(row.rests),
  result: resultOf(row.plan_results),
})

/** The titles of team goals by id. What can't be read is left out. */
export async function loadVisionTitles(ids: string[]): Promise<Map<string, string>> {
  const wanted = [...new Set(ids)]
  if (wanted.length === 0) return new Map()
  const { data } = await backend.from('team_visions').select('id, title').in('id', wanted)
  return new Map((data ?? []).map((goal: { id: string; title: string }) => [goal.id, goal.title]))
}

type PlanExtras = { ifThen?: string | null; obstaclePlan?: string | null }

const extraText = (text: string | null) => text?.trim().slice(0, MAX_EXTRA) || null

const extraColumns = ({ ifThen, obstaclePlan }: PlanExtras) => ({
  ...(ifThen !== undefined && { if_then: extraText(ifThen) }),
  ...(obstaclePlan !== undefined && { obstacle_plan: extraText(obstaclePlan) }),
})

/** Changes the lines that are given, over those that were `seen`: others who lead the plan write there too. */
export const savePlanExtras = (planId: string, extras: PlanExtras, seen: PlanExtras[]) =>
  inPlan(writeOver('plans', planId, extraColumns(extras), { seen: seen.map(extraColumns) }))

/** Changes a plan's rests as they stand by now, and answers with them: another phone may have added some meanwhile. */
export async function changeRests(
  planId: string,
  change: (rests: PlanRest[]) => PlanRest[],
): Promise<Answer<PlanRest[]>> {
  const next = ({ rests }: { rests: Json }) => ({ rests: change(parseRests(rests)) })
  const write = () => changeFrom('plans', planId, ['rests'], next, { back: ['rests'] })
  const saved = await inPlan(surely(`rests ${planId}`, write))
  return mapAnswer(saved, ({ rests }) => parseRests(rests))
}
