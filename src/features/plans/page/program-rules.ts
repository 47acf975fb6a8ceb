import { cutText } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { addOnce } from '@/core/data/writes'
import { type Habit, linkHabitToPlan } from '@/features/habit-rows/habits-store'
import type { Plan } from '@/features/plan-rows/plans-store'
import { isRunning } from '@/features/plan-rows/status-rules'
import { MAX } from '../create/form-rules'
import { type DailyItem, PLAN_TEMPLATES } from '../create/templates'

/** The daily habits of the ready program that a plan was made from. None where the plan has them as tasks. */
export function programHabits(templateId: string | null, tasks: { text: string }[]): DailyItem[] {
  const daily = PLAN_TEMPLATES.find(({ id }) => id === templateId)?.daily ?? []
  return daily.some(({ text }) => tasks.some((task) => task.text === text)) ? [] : daily
}

type Taking = {
  uid: string
  planId: string
  items: DailyItem[]
  habits: Habit[]
  plans: Plan[]
  today: string
  /** The new habits' ids, the same at every press: a lost answer makes no second one. */
  idFor: (text: string) => string
}

/**
 * Makes them habits of the person's own in the plan. Those that they keep already come along with their days, unless another
 * plan that runs counts on them.
 */
export async function takeHabits({
  uid,
  planId,
  items,
  habits,
  plans,
  today,
  idFor,
}: Taking): Promise<Answer<unknown>> {
  const isTaken = (habit: Habit) => plans.some((plan) => plan.id === habit.planId && isRunning(plan, today))
  const last = habits.reduce((place, { sortOrder }) => Math.max(place, sortOrder + 1), habits.length)
  const answers = await Promise.all(
    items.map(({ text, icon, color }, at) => {
      const name = cutText(text, MAX.habit)
      const known = habits.find((habit) => habit.name.trim() === name && !isTaken(habit))
      if (known) return linkHabitToPlan(known.id, planId)
      const row = { id: idFor(text), user_id: uid, name, icon, color, sort_order: last + at, plan_id: planId }
      return addOnce('habits', row, { tells: ['plan_id'] })
    }),
  )
  return answers.find(({ state }) => state !== 'ready') ?? { state: 'ready', value: null }
}
