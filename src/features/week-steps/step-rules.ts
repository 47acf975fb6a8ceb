import { cutText, oneLine } from '@/core/cut-text'
import { uuidv4 } from '@/core/ids'
import type { TowardGoal } from './toward-store'
import { inWeek } from './week-words'

/** One small step of a week toward a plan or a team goal. */
export type WeekStep = {
  id: string
  /** The Monday of its week. */
  weekStart: string
  body: string
  /** One of both; neither once its plan is gone. */
  planId: string | null
  visionId: string | null
  teamTaskId: string | null
  /** Null: any day of the week. */
  plannedDay: string | null
  doneOn: string | null
  /** Done as the smaller version. */
  doneSmall: boolean
  letGoOn: string | null
  /** Last week's open step that this one continues. */
  carriedFrom: string | null
  sortOrder: number
  createdOn: string
}

/** What a step is toward. */
export type StepParent = { kind: 'plan' | 'vision'; id: string }

export const STEPS_PER_WEEK = 3
export const STEP_MAX = 120
export const MAX_ORDER = 50

export const cleanBody = (text: string): string => cutText(oneLine(text), STEP_MAX).trim()

export const isOpen = (step: WeekStep): boolean => !step.doneOn && !step.letGoOn

export const inParent = (step: WeekStep, parent: StepParent): boolean =>
  (parent.kind === 'plan' ? step.planId : step.visionId) === parent.id

const keyOf = ({ sortOrder, createdOn, id }: WeekStep) => `${String(sortOrder).padStart(3, '0')} ${createdOn} ${id}`

export const sortSteps = (steps: readonly WeekStep[]): WeekStep[] =>
  [...steps].sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1))

/** How many more steps a week takes toward a parent. Done ones keep their place, those that were let go free it. */
export const placesLeft = (steps: readonly WeekStep[], parent: StepParent, monday: string): number =>
  Math.max(
    0,
    STEPS_PER_WEEK -
      steps.filter((step) => step.weekStart === monday && !step.letGoOn && inParent(step, parent)).length,
  )

type Aimed = Pick<WeekStep, 'planId' | 'visionId'>

/** What a step is toward, while it is still the person's. */
export const goalOf = ({ planId, visionId }: Aimed, toward: readonly TowardGoal[]): TowardGoal | undefined =>
  toward.find(({ parent }) => parent.id === (planId ?? visionId))

/** The steps whose plan or goal is still the person's. */
export const stillYours = (steps: readonly WeekStep[], toward: readonly TowardGoal[]): WeekStep[] =>
  steps.filter((step) => !(step.planId ?? step.visionId) || goalOf(step, toward))

/** A line of the sheet in which a week is planned. It is kept on the phone in this form. */
export type StepDraft = {
  /** The step's own, or the one that a new line will get. */
  id: string
  body: string
  day: string | null
  isNew: boolean
  letGo: boolean
  teamTaskId: string | null
  carriedFrom: string | null
  sortOrder: number
  /** On new lines: the day on which they were added. */
  createdOn?: string
}

export const draftsFrom = (steps: readonly WeekStep[]): StepDraft[] =>
  sortSteps(steps.filter(isOpen)).map(({ id, body, plannedDay: day, teamTaskId, carriedFrom, sortOrder }) => ({
    id,
    body,
    day,
    isNew: false,
    letGo: false,
    teamTaskId,
    carriedFrom,
    sortOrder,
  }))

export const newDraft = (sortOrder: number, fields: Partial<StepDraft> = {}): StepDraft => ({
  id: uuidv4(),
  body: '',
  day: null,
  isNew: true,
  letGo: false,
  teamTaskId: null,
  carriedFrom: null,
  sortOrder,
  ...fields,
})

/** What a save writes of a step. Whether it is done is never part of it. */
export type StepRow = {
  id: string
  user_id: string
  week_start: string
  body: string
  plan_id: string | null
  vision_id: string | null
  team_task_id: string | null
  planned_day: string | null
  carried_from: string | null
  sort_order: number
  created_on: string
  let_go_on: string | null
}

type Sheet = {
  uid: string
  weekStart: string
  parent: StepParent
  drafts: readonly StepDraft[]
  /** The week's steps toward the parent, as they are stored. */
  existing: readonly WeekStep[]
  today: string
}

/** The rows that the sheet's lines change, and whether a step was left without words. */
export function rowsToSave({ uid, weekStart, parent, drafts, existing, today }: Sheet) {
  const rows: StepRow[] = []
  let blank = false
  for (const draft of drafts) {
    const body = cleanBody(draft.body)
    const day = inWeek(draft.day, weekStart) ? draft.day : null
    const step = existing.find(({ id }) => id === draft.id)
    // A line whose step is stored isn't new, whatever it says: an answer got lost.
    if (!step) {
      if (draft.isNew && body && !draft.letGo) rows.push(newRow({ uid, weekStart, parent, today }, draft, body, day))
      continue
    }
    if (!isOpen(step)) continue
    if (!draft.letGo && !body) blank = true
    else if (draft.letGo || body !== step.body || day !== step.plannedDay) {
      rows.push({
        ...rowOf(uid, step),
        body: body || step.body,
        planned_day: draft.letGo ? step.plannedDay : day,
        let_go_on: draft.letGo ? today : null,
      })
    }
  }
  return { rows, blank }
}

const rowOf = (uid: string, step: WeekStep): StepRow => ({
  id: step.id,
  user_id: uid,
  week_start: step.weekStart,
  body: step.body,
  plan_id: step.planId,
  vision_id: step.visionId,
  team_task_id: step.teamTaskId,
  planned_day: step.plannedDay,
  carried_from: step.carriedFrom,
  sort_order: step.sortOrder,
  created_on: step.createdOn,
  let_go_on: step.letGoOn,
})

const newRow = (
  { uid, weekStart, parent, today }: Pick<Sheet, 'uid' | 'weekStart' | 'parent' | 'today'>,
  { id, teamTaskId, carriedFrom, sortOrder, createdOn }: StepDraft,
  body: string,
  planned_day: string | null,
): StepRow => ({
  id,
  user_id: uid,
  week_start: weekStart,
  body,
  plan_id: parent.kind === 'plan' ? parent.id : null,
  vision_id: parent.kind === 'vision' ? parent.id : null,
  team_task_id: parent.kind === 'vision' ? teamTaskId : null,
  planned_day,
  carried_from: carriedFrom,
  sort_order: Math.min(MAX_ORDER, Math.max(0, Math.round(sortOrder))),
  created_on: createdOn && createdOn <= today ? createdOn : today,
  let_go_on: null,
})
