import { tried } from '@/core/data/write-trials'
import { writeOverKnown } from './diary/page-write'
import { markOf } from './diary/version-rules'
import { numbersAsText } from './page-store'

const known = new Set<string>()

export default [
  tried('journal_entries.content', {
    again: 'same',
    make: ({ uid, words, today }) => {
      const mark = markOf(words, null, numbersAsText(null))
      known.add(mark)
      const page = { content: words, mood: null, mark, isPrivate: true }
      return writeOverKnown([uid, today], page, {} as never, null, (one) => known.has(one))
    },
  }),
]
