import { inPlan, tried } from '@/core/data/write-trials'
import { createPlan } from '@/features/plan-rows/plan-writes'
import { saveCheckin } from './page/checkins-store'
import { addTask, saveTaskText } from './page/page-store'

export default [
  tried('plans.title', {
    again: 'same',
    make: ({ id, words, today }) => {
      const none = { vision_id: null, if_then: null, obstacle_plan: null, template_id: null }
      const plan = { id, title: words, description: '', type: 'custom' as const, duration_days: 30, start_date: today }
      return createPlan({ ...plan, ...none }, [], [])
    },
  }),
  tried('plan_tasks.task_text', {
    ...inPlan,
    again: 'another',
    make: ({ at, id, words }) => addTask({ id, planId: at, day: 1, text: words, order: 0 }),
    change: ({ row, words }) => saveTaskText(row.id, words),
  }),
  tried('plan_checkins.note', {
    ...inPlan,
    again: 'same',
    make: ({ at, uid, words, today }) => saveCheckin({ planId: at, uid, date: today, feel: 2, note: words }),
  }),
]
