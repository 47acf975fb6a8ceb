import { tried } from '@/core/data/write-trials'
import { addCheckin, type CheckinRow, updateCheckin } from './checkin-store'

export default [
  tried('mood_checkins.note', {
    again: 'same',
    make: ({ uid, id, words }) =>
      addCheckin(uid, { mood: 'calm', energy: null, tags: [], note: words, source: 'today' }, id),
    change: async ({ uid, row, words }) =>
      (await updateCheckin(uid, row as CheckinRow, { energy: null, tags: row.tags, note: words })) !== null,
    beside: { tags: ['Work'] },
  }),
]
