import { changesOver } from '@/core/data/row-changes'
import type { Plan } from '@/features/plan-rows/plans-store'
import type { PlanChoice, ReviewRecord } from '../review-store'

export type Choice = PlanChoice['choice']

/** What somebody decides about a plan. Lines that weren't typed stay as the plan has them. */
export type PlanAnswer = {
  choice: Choice
  /** How long it rests. */
  days?: number
  ifThen?: string
  obstacle?: string
  /** All that the person knows to have stood there: the lines as they were when these were typed, and each try since. */
  seen?: Partial<PlanLines>[]
  /**
   * From when on it rests already, though the week isn't saved, and until when it rested there before: another choice takes that
   * back.
   */
  rested?: { from: string; to: string | null }
  /** The plan has been changed so. */
  done?: boolean
}

type PlanLines = { ifThen: string; obstacle: string }

/** Whether the note also goes to a team goal, and what becomes of words that stand there. */
export type GoalAnswer = {
  share: boolean
  mode: 'add' | 'replace'
  /** Words that were sent and may have arrived. */
  tried?: string[]
}

export type ReviewForm = {
  plans: Record<string, PlanAnswer>
  goals: Record<string, GoalAnswer>
  focusPlanId: string | null
  focusIfThen: string
  note: string
  /**
   * The week was sent. With the rest of the form, whoever left meanwhile and comes back sees by it that it is saved: an open
   * form would post the note once more, below the words that were just posted.
   */
  sent: boolean
}

export const REST_DAYS = 3

const KEEP: PlanAnswer = { choice: 'keep' }
const UNSHARED: GoalAnswer = { share: false, mode: 'add' }

export const planAnswer = (form: ReviewForm, id: string): PlanAnswer => form.plans[id] ?? KEEP
export const goalAnswer = (form: ReviewForm, id: string): GoalAnswer => form.goals[id] ?? UNSHARED

/** The form as the week's review left it. */
export function formOf(saved: ReviewRecord | null): ReviewForm {
  const plans = (saved?.planChoices ?? []).map(({ plan_id, choice, rest_days }): [string, PlanAnswer] => [
    plan_id,
    { choice, done: true, ...(rest_days && { days: rest_days }) },
  ])
  return {
    plans: Object.fromEntries(plans),
    goals: {},
    focusPlanId: saved?.focusPlanId ?? null,
    focusIfThen: saved?.focusIfThen ?? '',
    note: saved?.note ?? '',
    sent: false,
  }
}

export const changePlan = (form: ReviewForm, id: string, change: Partial<PlanAnswer>): Pick<ReviewForm, 'plans'> => ({
  plans: { ...form.plans, [id]: { ...planAnswer(form, id), done: false, ...change } },
})

export const changeGoal = (form: ReviewForm, id: string, change: Partial<GoalAnswer>): Pick<ReviewForm, 'goals'> => ({
  goals: { ...form.goals, [id]: { ...goalAnswer(form, id), ...change } },
})

const linesOf = ({ ifThen, obstaclePlan }: Pick<Plan, 'ifThen' | 'obstaclePlan'>): PlanLines => ({
  ifThen: ifThen ?? '',
  obstacle: obstaclePlan ?? '',
})

export const seenLines = ({ seen }: PlanAnswer, plan: Parameters<typeof linesOf>[0]): Partial<PlanLines>[] =>
  seen ?? [linesOf(plan)]

/** A plan's lines as somebody types them over those that stand there. */
export const typeLines = (form: ReviewForm, plan: Plan, typed: Partial<PlanLines>): Pick<ReviewForm, 'plans'> =>
  changePlan(form, plan.id, { ...typed, seen: seenLines(planAnswer(form, plan.id), plan) })

/** What was typed for a plan, and what others have written there since; `settle` takes the choice between both. */
export function linesOver(form: ReviewForm, plan: Plan) {
  const answer = planAnswer(form, plan.id)
  const stored = linesOf(plan)
  const made = (line: keyof PlanLines) => {
    const knows = seenLines(answer, plan).flatMap((one) => one[line] ?? [])
    return answer[line] === undefined ? undefined : { now: answer[line], knows }
  }
  const isOpen = answer.choice === 'change' && !answer.done
  const typed = isOpen ? { ifThen: made('ifThen'), obstacle: made('obstacle') } : {}
  return {
    ...changesOver(stored, typed, {}),
    settle: (chosen: Partial<PlanLines>) => changePlan(form, plan.id, { ...chosen, seen: [stored] }),
  }
}

/** Those that are named come first; otherwise all keep their order. */
export const withFirst = <T extends { id: string }>(all: T[], first: readonly string[]): T[] => [
  ...all.filter(({ id }) => first.includes(id)),
  ...all.filter(({ id }) => !first.includes(id)),
]
