import { backend } from '@/core/data/backend'
import { writesSoFar, writtenSince } from '@/core/data/changed'
import { failureWords } from '@/core/data/failure-words'
import { readDay } from '@/core/day/day-rows'
import { shiftDay } from '@/core/days'
import { newPerson, operate, type Person } from '../../../backend/testing'
import type { ChallengeDraft } from './challenge-rules'
import {
  createChallenge,
  deleteLog,
  joinChallenge,
  leaveChallenge,
  loadBoards,
  loadChallenge,
  loadCircleChallenges,
  loadMyChallenges,
  loadOpenCircleChallenges,
  saveLog,
  sendCheer,
} from './challenge-store'
import source from './day-source'

const today = new Date().toISOString().slice(0, 10)
const ago = (days: number) => shiftDay(today, -days)

let me: Person
let sara: Person
let circle: string
beforeEach(async () => {
  ;[me, sara] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const made = await backend.rpc('create_circle_v2', { circle_name: 'Runners' }).single()
  circle = made.data?.id ?? ''
  await sara.client.rpc('join_circle', { code: made.data?.join_code })
})

const draft = (more: Partial<ChallengeDraft> = {}): ChallengeDraft => ({
  id: crypto.randomUUID(),
  uid: me.id,
  circleId: circle,
  title: ' Walk ',
  kind: 'amount',
  unit: 'km',
  target: 300,
  startsOn: today,
  days: 7,
  ...more,
})
const started = async (more: Partial<ChallengeDraft> = {}) => {
  const answer = await createChallenge(draft(more))
  return answer.state === 'ready' ? answer.value : ''
}
const got = <T>(answer: { state: string; value?: T }) => answer.value
const titles = async () => got(await loadMyChallenges(me.id, today))?.map(({ title }) => title)

test('a challenge is started once, and in other words anew', async () => {
  const first = draft()
  const ids = [await createChallenge(first), await createChallenge(first)].map(got)
  expect(ids).toEqual([first.id, first.id])
  // The answer got lost, and before pressing again the target was changed, and changed back.
  const other = got(await createChallenge({ ...first, target: 200 }))
  expect(got(await createChallenge({ ...first, target: 200 }))).toBe(other)
  const again = got(await createChallenge(first))
  expect(new Set([first.id, other, again]).size).toBe(3)
  const running = got(await loadMyChallenges(me.id, today))
  expect(running?.map(({ id, target }) => [id, target])).toEqual(expect.arrayContaining([[again, 300]]))
})

test('a challenge that was found and kept outlives the draft it came from', async () => {
  const seen = draft({ title: 'Seen' })
  await createChallenge(seen)
  expect(await titles()).toContain('Seen')
  await createChallenge({ ...seen, title: 'Next' })
  expect(await titles()).toEqual(expect.arrayContaining(['Seen', 'Next']))
})

test('lists, boards and the page of a challenge', async () => {
  const shared = await started()
  const own = await started({ circleId: null, title: 'Write', kind: 'days', unit: 'km', target: 5, startsOn: ago(3) })
  const over = await started({ circleId: null, title: 'Over', startsOn: ago(13) })
  await started({ circleId: null, title: 'Long over', startsOn: ago(14) })
  expect(await titles()).toEqual(['Write', 'Walk', 'Over'])

  const note = `${'x'.repeat(199)}🎉`
  const saved = await saveLog({ id: shared, uid: me.id, date: today }, { amount: 12.25, note }, [])
  expect(saved.state).toBe('ready')
  await saveLog({ id: own, uid: me.id, date: today }, { amount: 1, note: '  ' }, [])
  await sara.client.from('challenge_members').insert({ challenge_id: shared })
  await sara.client.from('challenge_logs').insert({ challenge_id: shared, local_date: today, amount: 2 })
  await sara.client.rpc('cheer', { _to: me.id, _challenge: shared, _today: today })
  expect([await sendCheer(sara.id, shared, today), await sendCheer(sara.id, shared, today)]).toEqual([
    'cheered',
    'already',
  ])

  expect(got(await loadMyChallenges(me.id, today))?.map(({ todayLog }) => todayLog)).toEqual([
    ...[{ amount: 1, note: null }, { amount: 12.25, note: 'x'.repeat(199) }, null],
  ])
  expect(got(await loadBoards([shared, own, over], today))).toMatchObject({
    [shared]: { total: 14.25, target: 300, hereToday: [me.id, sara.id], myTotal: 12.25, myDays: 1 },
    [own]: { total: 1, target: 5 },
    [over]: { total: 0 },
  })
  expect(got(await loadChallenge(shared, me.id, today))).toMatchObject({
    challenge: { circleName: 'Runners', unit: 'km' },
    membership: { private: false, leftAt: null },
    todayLog: { amount: 12.25 },
    sentTo: [sara.id],
    cheeredBy: [sara.id],
  })
  expect(got(await loadChallenge(crypto.randomUUID(), me.id, today))).toBeNull()

  expect([await deleteLog(own, me.id, today), await deleteLog(own, me.id, today)].map(got)).toEqual([true, false])
  expect((await leaveChallenge(shared, me.id)).state).toBe('ready')
  expect((await leaveChallenge(crypto.randomUUID(), me.id)).state).toBe('failed')
  const open = async () => got(await loadOpenCircleChallenges(me.id, today))?.map(({ id }) => id)
  const joined = async () => got(await loadCircleChallenges(circle, me.id, today))?.map((one) => one.joined)
  expect([await titles(), await open(), await joined()]).toEqual([['Write', 'Over'], [shared], [false]])
  await joinChallenge(shared, me.id, true)
  expect([await open(), await joined()]).toEqual([[], [true]])
  // Pressed in a list that doesn't know of it yet.
  await joinChallenge(shared, me.id)
  expect(got(await loadChallenge(shared, me.id, today))?.membership).toEqual({ private: true, leftAt: null })
})

test('who logs in a challenge that was put away meanwhile reads that it has gone, and its page loads anew', async () => {
  const id = crypto.randomUUID()
  await sara.client.from('challenges').insert({
    ...{ id, circle_id: circle, created_by: sara.id, title: 'Write', kind: 'days', target: 5 },
    ...{ starts_on: today, ends_on: shiftDay(today, 6) },
  })
  await joinChallenge(id, me.id)
  await sara.client.from('challenges').update({ archived_at: new Date().toISOString() }).eq('id', id)
  const before = writesSoFar()
  const saved = await saveLog({ id, uid: me.id, date: today }, { amount: 1 }, [])
  expect(saved.state === 'failed' && failureWords(saved)).toMatch(/isn't here any more/)
  expect([...writtenSince(before)]).toContain('challenges')
})

test("a day's lines tell of logs, and of what ended", async () => {
  const id = crypto.randomUUID()
  // Begun twice, as the first answer got lost: it ends once.
  await started({ id, startsOn: ago(6), target: 30 })
  const shared = await started({ id, startsOn: ago(6) })
  const days = await started({ circleId: null, title: 'Write', kind: 'days', target: 5 })
  await saveLog({ id: shared, uid: me.id, date: today }, { amount: 2.5, note: 'By the\nriver' }, [])
  await saveLog({ id: shared, uid: me.id, date: ago(1) }, { amount: 4, note: '' }, [])
  await saveLog({ id: days, uid: me.id, date: today }, { amount: 1, note: '' }, [])
  await leaveChallenge(shared, me.id)
  const lines = async (day: string) => readDay(me.id, day, [source])(source)
  expect(await lines(today)).toMatchObject([
    { text: 'Logged 2.5 km · Walk with Runners', emoji: '👟', detail: 'By the river' },
    { text: 'Showed up · Write', emoji: '✅', detail: null },
    { text: 'Walk ended. You added 6.5 km over 2 days.', at: null, uncounted: true },
  ])
  // Out of the circle, one's own days stay as they were, and lead nowhere any more.
  await operate('delete from circle_members where user_id = $1', [me.id])
  await operate(`update circles set name = 'Only us' where id = $1`, [circle])
  expect((await lines(today)).map(({ text, href }) => [text, href && 'there'])).toEqual([
    ['Logged 2.5 km · Walk with Runners', null],
    ['Showed up · Write', 'there'],
    ['Walk ended. You added 6.5 km over 2 days.', null],
  ])
  expect(got(await loadChallenge(shared, me.id, today))).toBeNull()
  expect(got(await loadOpenCircleChallenges(me.id, today))).toEqual([])
})
