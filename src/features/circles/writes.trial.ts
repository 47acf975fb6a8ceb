import { inCircle, tried } from '@/core/data/write-trials'
import { setAway } from './away/away-store'
import { saveHabit } from './board/board-store'
import { createCircleInOne } from './create-circle'
import { addGoal } from './goals/goals-store'
import { renameCircle } from './members/members-store'
import { saveAnswer } from './question/answers-store'

const mine = {
  before: async ({ me }: Parameters<typeof inCircle.before>[0]) =>
    (await me.client.rpc('create_circle_v2', { circle_name: 'Mine' }).single<{ id: string }>()).data?.id ?? '',
}

export default [
  tried('circles.name', {
    again: 'same',
    make: ({ id, words }) =>
      createCircleInOne({
        id,
        name: words,
        kind: 'general',
        habit: null,
        source: null,
        visibility: 'private',
        size: 'close',
      }),
    change: ({ row, words, seen }) => renameCircle(row.id, { name: words }, seen),
  }),
  tried('circle_habits.name', {
    again: 'another',
    ...mine,
    make: ({ at, uid, id, words }) => saveHabit(uid, at, id, null, { name: words, detail: '', source: null }),
  }),
  tried('circle_goals.title', {
    ...inCircle,
    make: ({ at, uid, id, words }) => addGoal(uid, at, id, { title: words, action: 'Run' }),
  }),
  tried('circle_answers.answer', {
    ...inCircle,
    again: 'none',
    make: ({ at, uid, words, today }) => saveAnswer(uid, at, today, words),
  }),
  tried('circle_away_notes.note', {
    ...inCircle,
    again: 'over',
    make: ({ at, uid, words, today, seen }) =>
      setAway(uid, at, today, { until: null, note: words }, seen as { note: string }[]),
  }),
]
