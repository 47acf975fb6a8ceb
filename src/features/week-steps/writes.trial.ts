import { backend } from '@/core/data/backend'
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
    // One that is gone by now has nothing to change.
    change: async ({ uid, row, words, seen }) => {
      const saved = await saveWeekSteps(
        [],
        [{ id: row.id, words: { body: words }, seen: seen.map(({ body = '' }) => body) }],
      )
      if (saved.state !== 'ready') return saved
      const { data } = await backend.from('week_steps').select('id').eq('user_id', uid).eq('id', row.id)
      return data?.length === 1
    },
  }),
]
