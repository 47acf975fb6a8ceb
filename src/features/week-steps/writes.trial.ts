import { tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveWeekSteps } from './steps-store'

export default [
  tried('week_steps.body', {
    again: 'same',
    make: ({ uid, id, words, today }) => {
      const toward = { plan_id: null, vision_id: null, team_task_id: null }
      const when = { week_start: mondayOf(today), planned_day: null, carried_from: null, let_go_on: null }
      const row = { id, user_id: uid, body: words, ...toward, ...when, sort_order: 0, created_on: today }
      return saveWeekSteps([row])
    },
  }),
]
