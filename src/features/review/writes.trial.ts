import { inTeamGoal, tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveReview } from './review-store'
import { shareNoteToVision } from './team-notes'

/** What was sent may have arrived. */
const sent: string[] = []

export default [
  tried('weekly_reviews.note', {
    again: 'same',
    make: ({ uid, words, today }) =>
      saveReview({
        uid,
        weekStart: mondayOf(today),
        localDate: today,
        planChoices: [],
        focusPlanId: null,
        focusIfThen: '',
        note: words,
      }),
  }),
  tried('team_check_ins.content', {
    ...inTeamGoal,
    again: 'same',
    make: async ({ at, uid, words, today }) => {
      const tried = sent.slice()
      sent.push(words)
      const note = { visionId: at, uid, monday: mondayOf(today), words }
      const shared = await shareNoteToVision({ ...note, mode: 'replace', seen: null, tried })
      return shared === 'too long' ? 'Too long' : shared
    },
  }),
]
