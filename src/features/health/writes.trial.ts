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
    make: ({ at, words }) => rateNight(at, 3, words),
    change: ({ row, words }) => rateNight(row.id, 3, words),
    meanwhile: 'last',
  }),
  tried('body_profile.height_cm', {
    again: 'same',
    make: ({ uid, amount }) => saveProfile(uid, { height_cm: amount }),
  }),
]
