import { tried } from '@/core/data/write-trials'
import { type FileResult, fileCheckin, fileMoney, fileWorkout } from './filing'

const ended = (result: FileResult) => ('error' in result ? result.error : null)

export default [
  tried('money_entries.note', {
    again: 'same',
    make: async ({ uid, id, words, today }) => {
      const lunch = { date: today, amount: 500, currency: 'PKR', category: 'food', kind: 'spent' } as const
      return ended(await fileMoney(uid, { id, ...lunch, note: words }))
    },
  }),
  tried('activity_sessions.distance_m', {
    make: async ({ uid, id, amount, today }) => {
      const run = { date: today, activity: 'run', label: 'Run' } as const
      return ended(await fileWorkout(uid, { id, ...run, minutes: amount, distanceM: amount }))
    },
  }),
  tried('mood_checkins.note', {
    again: 'same',
    make: async ({ uid, id, words }) => ended(await fileCheckin(uid, { id, mood: 'calm', note: words })),
  }),
]
