import { inCircle, type People, tried } from '@/core/data/write-trials'
import { createChallenge, saveLog } from './challenge-store'
import { invitePact } from './pacts/pacts-store'

const running = {
  before: async (people: People) => {
    const circle = await inCircle.before(people)
    const { me, other, today } = people
    const words = {
      circle_id: circle,
      created_by: other.id,
      title: 'Walk',
      kind: 'days',
      target: 5,
      starts_on: today,
      ends_on: today,
    }
    const { data } = await other.client.from('challenges').insert(words).select('id').single()
    await me.client.from('challenge_members').insert({ challenge_id: data?.id, user_id: me.id })
    return { circle, id: data?.id as string }
  },
  shut: (people: People, { circle }: { circle: string }) => inCircle.shut(people, circle),
}

const nameOf = async ({ other }: People) =>
  (await other.client.from('users').select('username').eq('id', other.id).single()).data?.username as string

export default [
  tried('mutual_streaks.title', {
    before: nameOf,
    shut: ({ me, other }) => other.client.from('blocks').insert({ blocker_id: other.id, blocked_id: me.id }),
    again: 'same',
    make: ({ id, at, words, today }) =>
      invitePact({ id, title: words, action: 'Walk', username: at, conversationId: null, today }),
  }),
  tried('challenges.title', {
    again: 'another',
    ...inCircle,
    make: ({ at, uid, id, words, today }) =>
      createChallenge({
        id,
        uid,
        circleId: at,
        title: words,
        kind: 'days',
        unit: null,
        target: 5,
        days: 7,
        startsOn: today,
      }),
  }),
  tried('challenge_logs.note', {
    ...running,
    again: 'over',
    make: ({ at, uid, words, today, seen }) =>
      saveLog({ id: at.id, uid, date: today }, { amount: 1, note: words }, seen),
  }),
]
