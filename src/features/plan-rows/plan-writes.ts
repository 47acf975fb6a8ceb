import { type Answer, ask, failed, isShutOut, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { callOnce } from '@/core/data/unanswered'
import { deleteOne, updateOne } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import type { PlanType } from './plan-looks'

export type NewPlan = {
  /** Made once a form, like those of the habits: an answer that got lost and a second press then make one plan. */
  id: string
  title: string
  description: string
  type: PlanType
  duration_days: number
  start_date: string
  vision_id: string | null
  if_then: string | null
  obstacle_plan: string | null
  template_id: string | null
}
export type NewPlanTask = { day_number: number; task_text: string; sort_order: number; recurring_key: string | null }
export type NewPlanHabit = { id: string; name: string; icon: string; color: string }

/** Makes a plan with its tasks and daily habits, all or nothing, and answers its id. */
export async function createPlan(plan: NewPlan, tasks: NewPlanTask[], habits: NewPlanHabit[]): Promise<Answer<string>> {
  const { id: first, ...words } = plan
  const made = await callOnce('plans', first, { ...words, tasks, habits }, async (id) => {
    // Another plan has habits of its own.
    const own = id === first ? habits : habits.map((habit) => ({ ...habit, id: uuidOf(`${id} ${habit.id}`) }))
    const args = { _plan: { ...plan, id }, _tasks: tasks, _habits: own }
    return mapAnswer(await ask(backend.rpc('create_plan', args), isMissingSchema), () => id)
  })
  if (made.state === 'ready') changed('plans', 'plan_members', 'plan_tasks', 'habits')
  return made
}

/**
 * Begins a plan of one's own anew from a day on: the same words and tasks, all open, under a new id that the button keeps
 * until this has answered "ready".
 */
export async function startAgainFromHere(planId: string, newId: string, startDate: string): Promise<Answer<unknown>> {
  const args = { _plan: planId, _new: newId, _start: startDate }
  const made = await surely(`plan ${newId}`, () => ask(backend.rpc('start_plan_again', args), isMissingSchema))
  if (made.state !== 'ready') return made
  if (made.value === 'not_found') return failed('gone')
  changed('plans', 'plan_members', 'plan_tasks')
  return made
}

/** Whoever is shut out may have been taken out of the plan since its page was opened: it loads again, and says so by itself. */
export async function inPlan<T>(write: Promise<Answer<T>>): Promise<Answer<T>> {
  const answer = await write
  if (isShutOut(answer)) changed('plan_members')
  return answer
}

type PlanChange = Database['public']['Tables']['plans']['Update']

/** Changes a plan's outcome, goal, circle or end. Who doesn't lead the plan gets "gone". */
export const changePlan = (planId: string, change: PlanChange) => inPlan(updateOne('plans', planId, change))

/** Only its owner may. Tasks, members and open week steps go with it; habits stay. */
export const deletePlan = (planId: string) => deleteOne('plans', planId)

/** Ticks or unticks a plan's task in the person's own name. `at` is when it was done, if not just now. */
export const tickPlanTask = (taskId: string, done: boolean, uid: string, at: string | null = null) => {
  const words = {
    is_done: done,
    completed_at: done ? (at ?? new Date().toISOString()) : null,
    completed_by_user_id: done ? uid : null,
  }
  return inPlan(updateOne('plan_tasks', taskId, words))
}
