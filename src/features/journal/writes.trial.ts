/*
 * Lists two writes for the trial runner, a photo's caption and a day's page, each with the
 * functions that carry it out through the app's own store code.
 */
import { tried } from '@/core/data/write-trials'
import { writeOverKnown } from './diary/page-write'
import { markOf } from './diary/version-rules'
import { numbersAsText } from './page-store'
import { saveCaption } from './photos/day-photos-store'

const known = new Set<string>()

export default [
  tried('day_photos.caption', {
    // A caption is saved onto an existing photo row, so one is inserted first and its id handed
    // back.
    before: async ({ me, today }) => {
      const photo = { local_date: today, path: `${me.id}/${today}.jpg` }
      return (await me.client.from('day_photos').insert(photo).select('id').single()).data?.id
    },
    again: 'same',
    make: ({ at, uid, words, seen }) => saveCaption(uid, at, words, seen),
    change: ({ uid, row, words, seen }) => saveCaption(uid, row.id, words, seen),
  }),
  tried('journal_entries.content', {
    again: 'same',
    make: ({ uid, words, today }) => {
      const mark = markOf(words, null, numbersAsText(null))
      // Added before the write, because the callback given to writeOverKnown looks marks up in
      // this set.
      known.add(mark)
      const page = { content: words, mood: null, mark, isPrivate: true }
      return writeOverKnown([uid, today], page, {} as never, null, (one) => known.has(one))
    },
  }),
]
