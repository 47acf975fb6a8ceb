import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import { sharing } from '@/core/data/sharing'
import { mayHavePlans, readPlans } from '@/features/plan-rows/plans-store'
import { planDayOn } from '@/features/plan-rows/rests-rules'
import type { TodayTask } from './today-rules'

/** A plan that runs today, with the tasks of its day. */
export type PlanDay = {
  id: string
  title: string
  /** Which of the plan's days it is. */
  day: number
  durationDays: number
  shared: boolean
  tasks: TodayTask[]
  /** Tasks of earlier days are still open. */
  openEarlier: boolean
}

/** The person's plans that have tasks on a day. On a day of rest a plan has none. */
export const loadPlanDays = sharing(async (uid: string, date: string): Promise<Answer<PlanDay[]>> => {
  const plans = await readPlans(uid)
  if (!plans) return mayHavePlans() ? failed('refused') : { state: 'missing' }
  const running = plans.flatMap((plan) => {
    const day = plan.completedAt ? null : planDayOn(plan, date)
    return day === null ? [] : [{ plan, day }]
  })
  if (running.length === 0) return { state: 'ready', value: [] }

  // The first open task of each tells whether an earlier one is left, however many there are.
  const read = backend
    .from('plans')
    .select('id, now:plan_tasks(id, day_number, task_text, is_done), open:plan_tasks(day_number)')
    .in(
      'id',
      running.map(({ plan }) => plan.id),
    )
    .in('now.day_number', [...new Set(running.map(({ day }) => day))])
    .order('sort_order', { referencedTable: 'now' })
    .order('id', { referencedTable: 'now' })
    .eq('open.is_done', false)
    .order('day_number', { referencedTable: 'open' })
    .limit(1, { referencedTable: 'open' })
  const answer = await ask(read, isMissingSchema)
  if (answer.state !== 'ready') return answer

  const rows = new Map(answer.value.map((row) => [row.id, row]))
  const days = running.flatMap(({ plan, day }) => {
    const { now = [], open = [] } = rows.get(plan.id) ?? {}
    const tasks = now
      .filter((task) => task.day_number === day)
      .map((task) => ({ id: task.id, planId: plan.id, text: task.task_text, done: task.is_done }))
    if (tasks.length === 0) return []
    const { id, title, durationDays, isShared: shared } = plan
    return [{ id, title, day, durationDays, shared, tasks, openEarlier: open.some((task) => task.day_number < day) }]
  })
  return { state: 'ready', value: days }
})
