import { tried } from '@/core/data/write-trials'
import { addCheckin, type CheckinRow, updateCheckin } from './checkin-store'

export default [
  tried('mood_checkins.note', {
    again: 'same',
    make: ({ uid, id, words }) =>
      addCheckin(uid, { mood: 'calm', energy: null, tags: [], note: words, source: 'today' }, id),
    change: ({ uid, row, words, seen }) => {
      const tried = seen.flatMap(({ note }) => note ?? [])
      return updateCheckin(uid, row as CheckinRow, { energy: null, tags: row.tags, note: words }, tried)
    },
    meanwhile: 'both',
    beside: { tags: ['Work'] },
  }),
]
