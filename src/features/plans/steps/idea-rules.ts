import { within } from '@/core/cut-text'
import { shiftDay } from '@/core/days'
import {
  cleanBody,
  inParent,
  isOpen,
  type StepParent,
  sortSteps,
  type WeekStep,
} from '@/features/week-steps/step-rules'
import type { DueTask } from '@/features/week-steps/today-rules'
import { inWeek, shortWeekday } from '@/features/week-steps/week-words'

/** Something that a week's step could be. */
export type WeekIdea = {
  key: string
  /** Where it comes from, in a sentence. */
  label: string
  body: string
  day: string | null
  teamTaskId: string | null
  carriedFrom: string | null
}

export type DatedTask = { id: string; dayNumber: number; text: string; date: string }

type Material = {
  weekStart: string
  today: string
  parent: StepParent
  title: string
  /** A plan's open tasks of that week. */
  planTasks?: readonly DatedTask[]
  /** What a team has given to the person. */
  visionTasks?: readonly Omit<DueTask, 'visionId'>[]
  lastWeek: readonly WeekStep[]
  thisWeek: readonly WeekStep[]
}

const MAX_IDEAS = 6
const known = (text: string) => cleanBody(text).toLowerCase()

/** Tasks of the week first, then what last week left open. None says what another one or a step says already. */
export function buildIdeas(material: Material): WeekIdea[] {
  const { weekStart, today, parent, title, planTasks = [], visionTasks = [], lastWeek, thisWeek } = material
  const current = thisWeek.filter(({ letGoOn }) => !letGoOn)
  const taken = new Set(current.map(({ teamTaskId }) => teamTaskId))
  const carried = new Set(thisWeek.map(({ carriedFrom }) => carriedFrom))
  const dayOf = (date: string | null) => (date !== null && date >= today && inWeek(date, weekStart) ? date : null)

  const fromPlan = [...planTasks]
    .sort((a, b) => a.dayNumber - b.dayNumber)
    .map(({ id, dayNumber, text, date }) => ({
      key: `plan_task:${id}`,
      label: `From ${title}: Day ${dayNumber}, ${text}`,
      body: text,
      day: dayOf(date),
      teamTaskId: null,
      carriedFrom: null,
    }))
  const fromTeam = visionTasks.flatMap(({ id, text, dueDate }) =>
    dueDate !== null && inWeek(dueDate, weekStart) && !taken.has(id)
      ? {
          key: `vision_task:${id}`,
          label: `Given to you in ${within(title)}: ${within(text)}, due ${shortWeekday(dueDate)}`,
          body: text,
          day: dayOf(dueDate),
          teamTaskId: id,
          carriedFrom: null,
        }
      : [],
  )
  const left = sortSteps(lastWeek)
    .filter((step) => step.weekStart === shiftDay(weekStart, -7) && inParent(step, parent))
    .filter((step) => isOpen(step) && !carried.has(step.id))
    .map(({ id, body, teamTaskId }) => ({
      key: `carry:${id}`,
      label: `Still open from last week: ${body}`,
      body,
      day: null,
      teamTaskId,
      carriedFrom: id,
    }))

  const seen = new Set(current.map(({ body }) => known(body)))
  return [...(parent.kind === 'plan' ? fromPlan : fromTeam), ...left]
    .filter(({ body }) => {
      const words = known(body)
      if (!words || seen.has(words)) return false
      seen.add(words)
      return true
    })
    .map((idea) => ({ ...idea, body: cleanBody(idea.body) }))
    .slice(0, MAX_IDEAS)
}
