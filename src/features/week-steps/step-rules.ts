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

/** The steps whose plan or goal is still the person's. Once that is over, it asks for no open ones any more. */
export const stillYours = (steps: readonly WeekStep[], toward: readonly TowardGoal[]): WeekStep[] =>
  steps.filter((step) => {
    if (!(step.planId ?? step.visionId)) return true
    const goal = goalOf(step, toward)
    return goal && (!goal.over || step.doneOn)
  })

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
  /** On stored ones: how the step was when the line was begun. Only what differs from that was changed here. */
  seen?: { body: string; day: string | null }
  /** Words that were sent without an answer: they may stand there. */
  tried?: string[]
}

/** What the person knows to have stood in a stored step. */
const knownOf = ({ seen, tried = [] }: StepDraft, step: WeekStep): string[] =>
  seen || tried.length > 0 ? [...(seen ? [seen.body] : []), ...tried] : [step.body]

/** What another phone has written into a step since its line was changed here; null for nothing. */
export const wordsElsewhere = (line: StepDraft, step: WeekStep): string | null =>
  cleanBody(line.body) === step.body || knownOf(line, step).includes(step.body) ? null : step.body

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
    seen: { body, day },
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

/** What a save writes of a new step. Whether it is done is never part of it. */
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

type StoredStep = StepRow & { done_on: string | null; done_small: boolean | null }

/** What a save writes of a stored one: another phone's changes to the rest of it stay. */
export type StepChange = {
  id: string
  words: Partial<Pick<StepRow, 'body' | 'planned_day' | 'let_go_on'>>
  /** The words that the person knows to have stood there. */
  seen?: string[]
}

/** A stored row as the app knows it. */
export const stepOf = (row: Omit<StoredStep, 'user_id'>): WeekStep => ({
  id: row.id,
  weekStart: row.week_start,
  body: row.body,
  planId: row.plan_id,
  visionId: row.vision_id,
  teamTaskId: row.team_task_id,
  plannedDay: row.planned_day,
  doneOn: row.done_on,
  doneSmall: row.done_small ?? false,
  letGoOn: row.let_go_on,
  carriedFrom: row.carried_from,
  sortOrder: row.sort_order ?? 0,
  createdOn: row.created_on,
})

type Sheet = {
  uid: string
  weekStart: string
  parent: StepParent
  drafts: readonly StepDraft[]
  /** The week's steps toward the parent, as they are stored. */
  existing: readonly WeekStep[]
  today: string
}

/** The rows that the sheet's lines add and change, and whether a step was left without words. */
export function rowsToSave({ uid, weekStart, parent, drafts, existing, today }: Sheet) {
  const added: StepRow[] = []
  const changed: StepChange[] = []
  let blank = false
  for (const draft of drafts) {
    const body = cleanBody(draft.body)
    const day = inWeek(draft.day, weekStart) ? draft.day : null
    const step = existing.find(({ id }) => id === draft.id)
    // A line whose step is stored isn't new, whatever it says: an answer got lost.
    if (!step) {
      if (draft.isNew && body && !draft.letGo) added.push(newRow({ uid, weekStart, parent, today }, draft, body, day))
      continue
    }
    if (!isOpen(step)) continue
    if (draft.letGo) changed.push({ id: step.id, words: { let_go_on: today } })
    else if (!body) blank = true
    else if (body !== step.body || day !== step.plannedDay) {
      const words = { ...(body !== step.body && { body }), ...(day !== step.plannedDay && { planned_day: day }) }
      changed.push({ id: step.id, words, ...(words.body && { seen: knownOf(draft, step) }) })
    }
  }
  return { added, changed, blank }
}

/** The steps as a save leaves them. */
export function withSaved(
  steps: readonly WeekStep[],
  added: readonly StepRow[],
  changed: readonly StepChange[],
): WeekStep[] {
  const kept = steps.filter(({ id }) => !added.some((row) => row.id === id))
  const now = kept.map((step) => {
    const {
      body = step.body,
      planned_day = step.plannedDay,
      let_go_on = step.letGoOn,
    } = changed.find(({ id }) => id === step.id)?.words ?? {}
    return { ...step, body, plannedDay: planned_day, letGoOn: let_go_on }
  })
  return [...now, ...added.map((row) => stepOf({ ...row, done_on: null, done_small: false }))]
}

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
