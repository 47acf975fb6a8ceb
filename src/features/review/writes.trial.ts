import { inTeamGoal, tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveReview } from './review-store'
import { shareNoteToVision } from './team-notes'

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
      const shared = await shareNoteToVision({ visionId: at, uid, monday: mondayOf(today), words, mode: 'replace' })
      return shared === 'too long' ? 'Too long' : shared
    },
  }),
]
