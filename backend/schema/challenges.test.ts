import { shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person } from '../testing'

const today = new Date().toISOString().slice(0, 10)
const ago = (days: number) => shiftDay(today, -days)

let ann: Person
let bob: Person
let cat: Person
let eve: Person
let circle: { id: string; join_code: string }
beforeEach(async () => {
  ;[ann, bob, cat, eve] = await Promise.all([newPerson(), newPerson(), newPerson(), newPerson()])
  circle = (await ann.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single()).data as typeof circle
  for (const who of [bob, cat]) await who.client.rpc('join_circle', { code: circle.join_code })
})

const start = async (who: Person, changes: object = {}) => {
  const id = crypto.randomUUID()
  const row = { id, circle_id: circle.id, created_by: who.id, title: 'Walk', kind: 'amount', unit: 'km', target: 300 }
  const days = { starts_on: ago(5), ends_on: ago(-5) }
  const { error } = await who.client.from('challenges').insert({ ...row, ...days, ...changes })
  return { id, error }
}
const join = (who: Person, challenge_id: string, isPrivate = false) =>
  who.client
    .from('challenge_members')
    .upsert(
      { challenge_id, user_id: who.id, private: isPrivate, left_at: null },
      { onConflict: 'challenge_id,user_id' },
    )
const log = (who: Person, challenge_id: string, amount = 1, local_date = today) =>
  who.client
    .from('challenge_logs')
    .upsert({ challenge_id, user_id: who.id, local_date, amount }, { onConflict: 'challenge_id,user_id,local_date' })
const board = async (who: Person, _id: string, _today = today) =>
  (await who.client.rpc('challenge_board', { _id, _today }).maybeSingle<Record<string, unknown>>()).data
const cheer = async (who: Person, _to: Person, _challenge: string) =>
  (await who.client.rpc('cheer', { _to: _to.id, _challenge, _today: today })).data

test('three fill one bar: one stays off the list, and one who is removed neither logs nor looks', async () => {
  const { id, error } = await start(ann)
  expect(error).toBeNull()
  const notice = {
    type: 'group_challenge_started',
    summary: 'started a challenge: Walk',
    metadata: { circle_id: circle.id },
  }
  expect((await bob.client.from('notifications').select()).data).toMatchObject([notice])
  for (const [who, isPrivate] of [
    [bob, false],
    [cat, true],
  ] as const) {
    expect((await join(who, id, isPrivate)).error).toBeNull()
  }
  expect((await log(ann, id, 2.5)).error).toBeNull()
  await log(ann, id, 3.5)
  await log(ann, id, 1, ago(1))
  await log(bob, id, 4)
  await log(cat, id, 10)
  expect(await board(cat, id)).toEqual({
    total: 18.5,
    target: 300,
    here_today: [ann.id, bob.id],
    days_left: 5,
    my_total: 10,
    my_days: 1,
  })
  expect((await board(ann, id))?.my_days).toBe(2)
  // Nobody looks up who was there on other days.
  expect(await board(cat, id, ago(1 + 3))).toMatchObject({ here_today: [], days_left: 9 })
  expect([await cheer(bob, ann, id), await cheer(bob, ann, id), await cheer(ann, cat, id)]).toEqual([
    ...['cheered', 'already', 'not_allowed'],
  ])
  expect([await cheer(eve, ann, id), await cheer(bob, bob, id)]).toEqual(['not_allowed', 'not_allowed'])

  await ann.client.from('circle_members').delete().match({ circle_id: circle.id, user_id: bob.id })
  expect(await board(bob, id)).toBeNull()
  expect([(await log(bob, id, 9)).error?.code, (await join(bob, id)).error?.code]).toEqual(['42501', '42501'])
  // He reads what it was, and changes nothing of it.
  const left = { archived_at: new Date().toISOString() }
  expect((await bob.client.from('challenges').select('title').eq('id', id)).data).toEqual([{ title: 'Walk' }])
  expect((await bob.client.from('challenges').update(left).eq('id', id).select('id')).data).toEqual([])
  // What he logged stays his, and stays in the total.
  expect((await bob.client.from('challenge_logs').select('amount')).data).toEqual([{ amount: 4 }])
  expect(await board(ann, id)).toMatchObject({ total: 18.5, here_today: [ann.id] })
})

test('a day is logged within the challenge, by who takes part, and never ahead', async () => {
  const { id } = await start(ann)
  const code = async (who: Person, day: string, amount = 1) => (await log(who, id, amount, day)).error?.code
  expect(await code(bob, today)).toBe('42501')
  await join(bob, id)
  expect([await code(bob, today), await code(bob, ago(5)), await code(bob, ago(6)), await code(bob, ago(-3))]).toEqual([
    ...[undefined, undefined, '42501', '42501'],
  ])
  expect([await code(bob, today, 0), await code(bob, today, 100_001)]).toEqual(['23514', '23514'])
  const left = { left_at: new Date().toISOString() }
  await bob.client.from('challenge_members').update(left).match({ challenge_id: id, user_id: bob.id })
  expect([await code(bob, today), (await board(bob, id))?.here_today]).toEqual(['42501', []])
  // Nobody logs, joins or leaves for another one.
  const forAnn = { challenge_id: id, user_id: ann.id, local_date: ago(1) }
  expect((await bob.client.from('challenge_logs').insert(forAnn)).error?.code).toBe('42501')
  expect((await bob.client.from('challenge_members').update(left).eq('user_id', ann.id).select()).data).toEqual([])
})

test("one's own challenge is nobody else's, and only who started one puts it away", async () => {
  const own = await start(ann, { circle_id: null, kind: 'days', unit: null, target: 20 })
  expect((await ann.client.from('challenge_members').select('challenge_id, private, left_at')).data).toEqual([
    { challenge_id: own.id, private: false, left_at: null },
  ])
  expect([await board(bob, own.id), (await join(bob, own.id)).error?.code]).toEqual([null, '42501'])
  expect((await start(eve)).error?.code).toBe('42501')
  expect((await start(ann, { created_by: bob.id })).error?.code).toBe('42501')

  const { id } = await start(bob)
  const putAway = (who: Person) =>
    who.client.from('challenges').update({ archived_at: new Date().toISOString() }).eq('id', id).select('id')
  expect((await putAway(cat)).data).toEqual([])
  expect((await bob.client.from('challenges').update({ target: 1 }).eq('id', id)).error?.code).toBe('42501')
  await bob.client.from('circle_members').delete().eq('user_id', bob.id)
  expect((await putAway(bob)).data).toEqual([])
  await bob.client.rpc('join_circle', { code: circle.join_code })
  expect((await putAway(bob)).data).toEqual([{ id }])
  expect((await log(bob, id)).error?.code).toBe('42501')
})

test("a circle's challenge outlives who started it, and one's own goes along", async () => {
  const [shared, own] = [await start(bob), await start(bob, { circle_id: null })]
  await join(ann, shared.id)
  await log(ann, shared.id, 7)
  // What they brought to it stays in the total, without their name.
  await log(bob, shared.id, 3)
  await log(bob, shared.id, 2, ago(1))
  await operate('delete from auth.users where id = $1', [bob.id])
  expect(await board(ann, shared.id)).toMatchObject({ total: 12 })
  expect(await operate('select from challenges where id = $1', [own.id])).toEqual([])
})

test('whoever is in a pause starts nothing in a circle and cheers nobody on, but goes on for themselves', async () => {
  const { id } = await start(ann)
  await join(bob, id)
  await log(ann, id)
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [bob.id])
  expect((await start(bob)).error?.message).toBe('restricted:timeout:forever')
  expect(await cheer(bob, ann, id)).toBe('not_allowed')
  expect([(await start(bob, { circle_id: null })).error, (await log(bob, id)).error]).toEqual([null, null])
})
