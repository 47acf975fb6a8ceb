import { inPlan, tried } from '@/core/data/write-trials'
import { createPlan } from '@/features/plan-rows/plan-writes'
import { savePlanExtras } from '@/features/plan-rows/plans-store'
import { saveCheckin } from './page/checkins-store'
import { addTask, finishPlan, saveTaskText } from './page/page-store'

/** Kept with the words until they are stored. */
const pressedAt = new Date().toISOString()

const linesOf = (seen: { if_then?: string | null }[]) => seen.map(({ if_then: ifThen }) => ({ ifThen }))

export default [
  tried('plans.title', {
    make: ({ id, words, today }) => {
      const none = { vision_id: null, if_then: null, obstacle_plan: null, template_id: null }
      const plan = { id, title: words, description: '', type: 'custom' as const, duration_days: 30, start_date: today }
      return createPlan({ ...plan, ...none }, [], [])
    },
  }),
  tried('plan_tasks.task_text', {
    ...inPlan,
    make: ({ at, id, words }) => addTask({ id, planId: at, day: 1, text: words, order: 0 }),
    change: ({ row, words, seen }) =>
      saveTaskText(
        row.id,
        words,
        seen.map(({ task_text: text }) => ({ text })),
      ),
  }),
  tried('plans.if_then', {
    ...inPlan,
    again: 'same',
    make: ({ at, words, seen }) => savePlanExtras(at, { ifThen: words }, linesOf(seen)),
    change: ({ row, words, seen }) => savePlanExtras(row.id, { ifThen: words }, linesOf(seen)),
    beside: { obstacle_plan: 'One page' },
  }),
  tried('plans.outcome_reflection', {
    ...inPlan,
    again: 'same',
    make: ({ at, words }) => finishPlan(at, words, 'worked', pressedAt),
  }),
  tried('plan_checkins.note', {
    ...inPlan,
    again: 'over',
    make: ({ at, uid, words, today, seen }) =>
      saveCheckin({ planId: at, uid, date: today }, { feel: 2, note: words }, seen),
  }),
]
