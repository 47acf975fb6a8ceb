import { cutText } from '@/core/cut-text'
import { isSame } from '@/core/data/same'
import { mondayOf, parseDay, shiftDay } from '@/core/days'
import type { PlanType } from '@/features/plan-rows/plan-looks'
import type { NewPlan, NewPlanHabit, NewPlanTask } from '@/features/plan-rows/plan-writes'
import { type DailyItem, PLAN_TEMPLATES, type PlanTemplate } from './templates'

export const MAX = { title: 80, description: 2000, line: 200, days: 365, habit: 60 }

/** What is typed and chosen, as the phone keeps it until the plan is made. */
export type PlanForm = {
  templateId: string | null
  title: string
  description: string
  ifThen: string
  ifHard: string
  type: PlanType
  days: string
  /** The first day and when it was chosen; null for today, whichever day that is. */
  start: { text: string; chosenOn: string } | null
  visionId: string | null
  /** The template's daily items become habits, rather than a task on every day. */
  asHabits: boolean
  /** Those of the template's daily items that aren't wanted as habits. */
  takenOut: string[]
  habits: { key: string; name: string }[]
  /** The habit that is being typed. */
  habit: string
}

const BLANK = { title: '', description: '', ifThen: '', ifHard: '', type: 'custom', days: '30', start: null } as const

export const newForm = (visionId: string | null): PlanForm => ({
  ...BLANK,
  templateId: null,
  visionId,
  asHabits: true,
  takenOut: [],
  habits: [],
  habit: '',
})

/** Whoever has begun one finds it open. */
export const isBegun = (form: PlanForm): boolean => {
  const blank = newForm(form.visionId)
  return (Object.keys(blank) as (keyof PlanForm)[]).some((part) => !isSame(form[part], blank[part]))
}

export const templateOf = ({ templateId }: Pick<PlanForm, 'templateId'>): PlanTemplate | null =>
  PLAN_TEMPLATES.find(({ id }) => id === templateId) ?? null

/**
 * The form as a template fills it, or a blank plan. Whoever went back to look at the others finds their own words again. The
 * team goal and the typed habits stay in any case.
 */
export function begunWith(template: PlanTemplate | null, { templateId }: PlanForm): Partial<PlanForm> {
  if (templateId === (template?.id ?? null)) return {}
  const filled = template && {
    title: template.title,
    description: template.description,
    type: template.type,
    days: String(template.days),
    asHabits: true,
  }
  return { ...BLANK, ...filled, templateId: template?.id ?? null, takenOut: [] }
}

/** The first day as it is written. One that has passed since it was chosen is today. */
export function startText({ start }: Pick<PlanForm, 'start'>, today: string): string {
  if (!start) return today
  const hasPassed = parseDay(start.text) !== null && start.text >= start.chosenOn && start.text < today
  return hasPassed ? today : start.text
}

/** The days that a press chooses, without one twice. */
export function startDays(today: string): { key: string; day: string }[] {
  const tomorrow = shiftDay(today, 1)
  const monday = shiftDay(mondayOf(today), 7)
  const days = [
    { key: 'plans.start.today', day: today },
    { key: 'plans.start.tomorrow', day: tomorrow },
  ]
  return monday === tomorrow ? days : [...days, { key: 'plans.start.nextMonday', day: monday }]
}

export type FormHabit = { key: string; name: string; icon: string; color: string }

const asHabit = ({ text, icon, color }: DailyItem): FormHabit => ({ key: `t:${text}`, name: text, icon, color })

/** The habits that will come with the plan: the template's, then those that were typed. */
export function habitsOf(form: PlanForm): FormHabit[] {
  const daily = form.asHabits ? (templateOf(form)?.daily ?? []) : []
  return [
    ...daily.filter(({ text }) => !form.takenOut.includes(text)).map(asHabit),
    ...form.habits.map((habit) => ({ ...habit, icon: 'Target', color: 'amber' })),
  ]
}

export function withoutHabit({ takenOut, habits }: PlanForm, key: string): Partial<PlanForm> {
  return key.startsWith('t:')
    ? { takenOut: [...takenOut, key.slice(2)] }
    : { habits: habits.filter((habit) => habit.key !== key) }
}

/** The form with the habit that stands in the add line among the others. */
export function withTypedHabit(form: PlanForm, newKey: () => string): PlanForm {
  const name = form.habit.trim()
  return name ? { ...form, habits: [...form.habits, { key: `x:${newKey()}`, name }], habit: '' } : form
}

/** The key of the text that says what is missing. */
export function problemOf(form: PlanForm, today: string): string | null {
  if (!form.title.trim()) return 'plans.err.name'
  const days = Number(form.days)
  if (!(days >= 1 && days <= MAX.days)) return 'plans.err.duration'
  return parseDay(startText(form, today)) ? null : 'plans.err.startDate'
}

const keyOf = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 60)

/** A template's tasks for so many days: what is dated later is left out, what is daily goes on to the end. */
export function tasksOf({ daily, dated }: PlanTemplate, days: number, withDaily: boolean): NewPlanTask[] {
  const everyDay = withDaily ? daily.map(({ text }) => ({ task_text: text, recurring_key: keyOf(text) })) : []
  return Array.from({ length: days }, (_, at) => {
    const own = dated[at + 1]
    const tasks = own ? [...everyDay, { task_text: own, recurring_key: null }] : everyDay
    return tasks.map((task, sort_order) => ({ day_number: at + 1, sort_order, ...task }))
  }).flat()
}

type Request = { plan: NewPlan; tasks: NewPlanTask[]; habits: NewPlanHabit[] }

/** What is sent. `idFor` gives the same id at every try. */
export function requestOf(form: PlanForm, today: string, idFor: (row?: string) => string): Request {
  const template = templateOf(form)
  const days = Number(form.days)
  const line = (text: string) => cutText(text.trim(), MAX.line) || null
  return {
    plan: {
      id: idFor(),
      title: form.title.trim(),
      description: form.description.trim(),
      type: form.type,
      duration_days: days,
      start_date: startText(form, today),
      vision_id: form.visionId,
      if_then: line(form.ifThen),
      obstacle_plan: line(form.ifHard),
      template_id: template?.id ?? null,
    },
    tasks: template ? tasksOf(template, days, !form.asHabits) : [],
    habits: habitsOf(form).map(({ key, name, icon, color }) => ({
      id: idFor(`habit ${key}`),
      name: cutText(name, MAX.habit),
      icon,
      color,
    })),
  }
}
