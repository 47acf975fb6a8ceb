import { tried } from '@/core/data/write-trials'
import { saveProfile } from './body-store'
import { saveMetric } from './metrics-store'
import { rateNight } from './nights-store'
import { addWater } from './water-store'

export default [
  tried('health_metrics.value', {
    again: 'same',
    make: ({ uid, amount, today }) => saveMetric(uid, today, 'weight', amount, 'manual'),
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
