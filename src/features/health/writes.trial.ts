import { tried } from '@/core/data/write-trials'
import { saveProfile } from './body-store'
import { saveGoals, saveMetric, saveTyped } from './metrics-store'
import { rateNight } from './nights-store'
import { addWater } from './water-store'

export default [
  tried('health_metrics.value', {
    again: 'same',
    make: ({ uid, amount, today }) => saveMetric(uid, today, 'weight', amount, 'manual'),
  }),
  tried('health_goals.steps_goal', {
    again: 'over',
    make: ({ uid, amount, seen }) =>
      saveGoals(
        uid,
        { steps: amount },
        seen.map(({ steps_goal }) => ({ steps: steps_goal ?? undefined })),
      ),
  }),
  tried('health_metrics.value', {
    again: 'over',
    make: ({ uid, amount, today, seen }) =>
      saveTyped(
        uid,
        today,
        'steps',
        amount,
        seen.map(({ value }) => value ?? null),
      ),
  }),
  tried('water_logs.ml', { make: ({ uid, id, amount }) => addWater(uid, amount, id) }),
  tried('sleep_logs.note', {
    before: async ({ me }) =>
      (await me.client.from('sleep_logs').insert({ bed_at: new Date().toISOString() }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, words, seen }) => rateNight(at, 3, words, seen),
    change: ({ row, words, seen }) => rateNight(row.id, 3, words, seen),
  }),
  tried('body_profile.height_cm', {
    again: 'same',
    make: ({ uid, amount }) => saveProfile(uid, { height_cm: amount }),
  }),
]
