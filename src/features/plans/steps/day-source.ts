import { excerpt, within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { createdDay } from '@/core/days'
import { grouped } from '@/core/grouped'
import { inWeek } from '@/features/week-steps/week-words'

export type DayStep = {
  id: string
  week_start: string
  body: string
  plan_id: string | null
  vision_id: string | null
  done_on: string | null
  done_small: boolean
  done_at: string | null
  let_go_on: string | null
  created_on: string
  created_at: string
  plans: { title: string } | null
  team_visions?: { title: string } | null
  /** The team's task that it does. */
  team_tasks?: { completed_at: string | null; completed_by_user_id: string | null } | null
}

/** Nowhere, once the person has left the plan or goal. */
function hrefOf({ plan_id, vision_id, plans, team_visions }: DayStep) {
  if (plan_id) return plans && `/plan/${plan_id}`
  return vision_id && team_visions !== null ? `/team/${vision_id}` : null
}

/** A step's own lines: done, and let go. */
function linesOf(step: DayStep, day: string, userId: string): DayItem[] {
  const { id, body, done_on, done_small, let_go_on } = step
  const title = step.plans?.title ?? step.team_visions?.title ?? null
  const line = { kind: 'plan', href: hrefOf(step), detail: title } as const
  const lines: DayItem[] = []
  const task = step.team_tasks
  // The task has a line of its own then, and is counted there.
  const isTold = !!task?.completed_at && task.completed_by_user_id === userId && createdDay(task.completed_at) === day
  if (done_on === day) {
    lines.push({
      ...line,
      id: `week_step_done:${id}`,
      at: step.done_at,
      emoji: '👣',
      text: `${inWeek(day, step.week_start) ? "Did today's step" : 'Marked a step done'}: ${body}`,
      detail: done_small ? (title ? `${within(title)}, the smaller version` : 'The smaller version') : title,
      ...(isTold && { uncounted: true }),
    })
  }
  if (let_go_on === day) {
    lines.push({
      ...line,
      id: `week_step_let_go:${id}`,
      at: null,
      emoji: '🍃',
      text: `Let go of a step: ${body}`,
      uncounted: true,
    })
  }
  return lines
}

/** One line for each week that was planned on the day, whatever its steps are toward. */
function planned(steps: DayStep[], day: string): DayItem[] {
  const weeks = grouped(
    steps.filter(({ created_on }) => created_on === day),
    ({ week_start }) => week_start,
  )
  return [...weeks].map(([week, of]) => ({
    id: `week_planned:${week}`,
    kind: 'plan',
    at: of[0]?.created_at ?? null,
    emoji: '🗓️',
    text: `Planned the week: ${of.length} ${of.length === 1 ? 'step' : 'steps'}`,
    detail: excerpt(of.map(({ body }) => body).join(', ')),
    href: of[0] ? hrefOf(of[0]) : null,
    uncounted: true,
  }))
}

export const stepLines = (steps: DayStep[], day: string, userId: string): DayItem[] => [
  ...steps.flatMap((step) => linesOf(step, day, userId)),
  ...planned(steps, day),
]

const COLUMNS =
  'id, week_start, body, plan_id, vision_id, done_on, done_small, done_at, let_go_on, created_on, created_at, plans(title)'

/** What somebody did with their week's steps on a day. */
export default {
  key: 'week steps',
  kind: 'plan',
  rows: {
    week_steps: {
      columns: [`${COLUMNS}, team_visions(title), team_tasks(completed_at, completed_by_user_id)`, COLUMNS],
      where: (day) => [['', 'or', `done_on.eq.${day},let_go_on.eq.${day},created_on.eq.${day}`]],
      order: 'sort_order',
    },
  },
  lines: ({ week_steps = [] }: { week_steps?: DayStep[] }, day: string, userId: string) =>
    stepLines(week_steps, day, userId),
} satisfies DaySource
