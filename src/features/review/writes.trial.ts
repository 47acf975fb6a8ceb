/*
 * Lists two writes for the trials: a weekly review's note, and a note shared with a team's vision.
 * Both are built from the words and the day handed in, and the second remembers between calls what
 * it has sent.
 */
import { inTeamGoal, tried } from '@/core/data/write-trials'
import { mondayOf } from '@/core/days'
import { saveReview } from './review-store'
import { shareNoteToVision } from './team-notes'

/** What was sent may have arrived. */
const sent: string[] = []

export default [
  tried('weekly_reviews.note', {
    again: 'over',
    make: ({ uid, words: note, today, seen }) => {
      const week = { uid, weekStart: mondayOf(today), localDate: today }
      return saveReview(week, { focusPlanId: null, focusIfThen: '', note }, [], { seen, decided: [] })
    },
  }),
  tried('team_check_ins.content', {
    ...inTeamGoal,
    again: 'same',
    make: async ({ at, uid, words, today }) => {
      // Copied before the push, so tried holds earlier words only: sending "a" and then "b" passes
      // [] and then ['a'].
      const tried = sent.slice()
      sent.push(words)
      const note = { visionId: at, uid, monday: mondayOf(today), words }
      const shared = await shareNoteToVision({ ...note, mode: 'replace', seen: null, tried })
      return shared === 'too long' ? 'Too long' : shared
    },
  }),
]
