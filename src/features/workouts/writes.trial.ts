import { tried } from '@/core/data/write-trials'
import { saveSession } from './activity/activity-store'
import { nameWorkout } from './past/past-store'
import { saveWalkNote } from './walks/walks-store'

export default [
  tried('activity_sessions.note', {
    make: ({ uid, id, words }) =>
      saveSession(uid, id, { day: '2026-05-01', kind: 'walk', label: '', seconds: 60, note: words }),
    change: ({ uid, row, words, seen }) => saveWalkNote(uid, row.id, { note: words }, seen as { note: string }[]),
    beside: { steps: 4000 },
  }),
  tried('activity_sessions.label', {
    make: ({ uid, id, words }) =>
      saveSession(uid, id, { day: '2026-05-01', kind: 'gym', label: words, seconds: 60, note: '' }),
    change: ({ row, words, seen }) =>
      nameWorkout(
        row.id,
        { name: words },
        seen.map(({ label }) => ({ name: label ?? '' })),
      ),
  }),
]
