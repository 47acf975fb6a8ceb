import { tried } from '@/core/data/write-trials'
import { saveSession } from './activity/activity-store'

export default [
  tried('activity_sessions.note', {
    make: ({ uid, id, words }) =>
      saveSession(uid, id, { day: '2026-05-01', kind: 'walk', label: '', seconds: 60, note: words }),
  }),
]
