import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person, runDue, whileHeld } from '../testing'

let ann: Person
let bob: Person
let circle: string
beforeEach(async () => {
  ;[ann, bob] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob')])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  circle = made.data?.id ?? ''
  await bob.client.rpc('join_circle', { code: made.data?.join_code })
})

const inMs = (ms: number) => new Date(Date.now() + ms).toISOString()
const HOUR = 3_600_000

const set = async (who: Person, kind: string, more: object = {}) => {
  const { data, error } = await who.client.rpc('schedule_item', {
    _kind: kind,
    _circle: kind === 'remind_me' ? null : circle,
    _channel: null,
    _body: 'Bring snacks',
    _fire_at: inMs(HOUR),
    ...more,
  })
  return error ? error.message : data
}
const items = async (who: Person) =>
  (await who.client.from('scheduled_items').select('kind, body, status, note').order('created_at')).data
const said = async () =>
  (await ann.client.from('circle_messages').select('user_id, content').order('created_at')).data?.map(
    ({ user_id, content }) => [user_id, content],
  )
const come = (ago = '1 second') =>
  operate(`update scheduled_items set fire_at = now() - $1::interval where circle_id = $2 or user_id in ($3, $4)`, [
    ago,
    circle,
    ann.id,
    bob.id,
  ])
/** Their hour has come. */
const send = async () => {
  await come()
  await runDue()
}

test('each kind goes out once, to whom it is for', async () => {
  for (const kind of ['remind_me', 'remind_circle', 'message']) await set(bob, kind, { _body: kind })
  expect([await items(ann), await said()]).toEqual([[], []])
  await send()
  await send()
  expect(await said()).toEqual(
    expect.arrayContaining([
      [null, 'Reminder from Bob: remind_circle'],
      [bob.id, 'message'],
    ]),
  )
  expect(await said()).toHaveLength(2)
  const notices = await bob.client.from('notifications').select('summary').eq('type', 'reminder')
  expect(notices.data).toEqual([{ summary: 'remind_me' }])
  const authors = await operate(
    'select (private.item_circle_message(id::text)).author from circle_messages where user_id is null',
  )
  expect(authors).toContainEqual({ author: bob.id })
  // What Bob had the host say goes with his account.
  await operate('delete from auth.users where id = $1', [bob.id])
  expect(await said()).toEqual([])
})

test('who may not speak there any more when the hour comes is refused, and the rest goes out', async () => {
  const cara = await newPerson()
  await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [circle, cara.id])
  for (const who of [bob, cara, ann]) for (const kind of ['message', 'remind_circle']) await set(who, kind)
  await set(bob, 'remind_me')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [bob.id])
  await cara.client.from('circle_members').delete().match({ circle_id: circle, user_id: cara.id })
  expect([await set(bob, 'message'), await set(cara, 'message')]).toEqual([
    'restricted:timeout:forever',
    'schedule:not_member',
  ])
  await send()
  expect(await said()).toHaveLength(2)
  const ends = async (who: Person) => (await items(who))?.map(({ status, note }) => note ?? status)
  const paused = 'restricted:timeout:forever'
  expect([await ends(bob), await ends(cara)]).toEqual([
    [paused, paused, 'sent'],
    ['not a member', 'schedule:not_member'],
  ])
  await come('31 days')
  await operate(`delete from private.last_done where work = 'old reminders'`)
  await runDue()
  expect(await items(bob)).toEqual([])
})

test('what was set for the same moment goes out in its order', async () => {
  const _fire_at = inMs(HOUR)
  const words = ['Good morning!', 'Who is at the bridge?', 'I have tea', 'And bread']
  for (const _body of words) await set(ann, 'message', { _body, _fire_at })
  await send()
  expect((await said())?.map(([, content]) => content)).toEqual(words)
})

test('the time, the guidelines and the limits are asked about', async () => {
  expect([
    await set(ann, 'remind_me', { _fire_at: inMs(5000) }),
    await set(ann, 'remind_me', { _fire_at: 'infinity' }),
    await set(ann, 'remind_me', { _fire_at: null }),
  ]).toEqual(['schedule:too_soon', 'schedule:too_far', 'schedule:too_soon'])
  await operate('update accounts set terms_accepted_at = null where id = $1', [bob.id])
  expect([await set(bob, 'message'), await set(bob, 'remind_me')]).toEqual(['community:terms', expect.any(String)])

  // All at one moment, after the first has been counted.
  const twelve = await whileHeld('select id from accounts where id = $1 for update', [ann.id], () =>
    Promise.all(Array.from({ length: 12 }, () => set(ann, 'remind_me'))),
  )
  expect(twelve.filter((answer) => answer === 'schedule:limit_me')).toHaveLength(2)
  for (let n = 0; n < 5; n++) await set(ann, n % 2 ? 'message' : 'remind_circle')
  expect(await set(ann, 'message')).toBe('schedule:limit_person_circle')
  await operate(
    `insert into scheduled_items (user_id, kind, circle_id, body, fire_at)
     select $1, 'message', $2, 'x', now() + interval '1 hour' from generate_series(1, 15)`,
    [bob.id, circle],
  )
  const cara = await newPerson()
  await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [circle, cara.id])
  expect(await set(cara, 'message')).toBe('schedule:limit_circle')
  // What Bob had waiting can't go out any more, and nobody else could cancel it.
  await bob.client.from('circle_members').delete().match({ circle_id: circle, user_id: bob.id })
  expect(await set(cara, 'message')).toEqual(expect.stringMatching(/^[\da-f-]{36}$/))
})

test('the host says nothing for anybody once it was switched off', async () => {
  const _id = await set(ann, 'remind_circle')
  // In one transaction, so that nobody else notices.
  const live = (on: boolean) =>
    `execute 'create or replace function host_live() returns boolean language sql immutable as ''select ${on}''';`
  const due = `update scheduled_items set fire_at = now() where circle_id = '${circle}'; perform due_scheduled();`
  await operate(`do $$ begin ${live(false)} ${due} ${live(true)} end $$`)
  expect([await said(), await items(ann)]).toEqual([[], [expect.objectContaining({ note: 'schedule:host_off' })]])
  // Set once more, it waits anew.
  await set(ann, 'remind_circle', { _id })
  expect(await items(ann)).toMatchObject([{ status: 'pending', note: null }])
})

test('a second press changes the same item until it has gone out, and nobody else does', async () => {
  const _id = randomUUID()
  expect(await set(ann, 'message', { _id })).toBe(_id)
  expect(await set(ann, 'message', { _id, _body: 'Bring water' })).toBe(_id)
  expect(await set(bob, 'message', { _id })).toBe('not yours')
  await bob.client.rpc('cancel_scheduled', { _id })
  expect(await items(ann)).toMatchObject([{ body: 'Bring water' }])
  await send()
  expect(await set(ann, 'message', { _id, _body: 'Bring water' })).toBe('schedule:gone_out')
  expect((await ann.client.rpc('cancel_scheduled', { _id })).error?.message).toBe('schedule:gone_out')
  // Whoever goes on from there writes something new, however often they press.
  const next = await set(ann, 'message', { _id, _body: 'Bring bread' })
  expect(next).not.toBe(_id)
  expect(await set(ann, 'message', { _id, _body: 'Bring bread' })).toBe(next)
  await ann.client.rpc('cancel_scheduled', { _id: next })

  const other = await set(ann, 'message')
  const cancel = () => ann.client.rpc('cancel_scheduled', { _id: other })
  expect([(await cancel()).error, (await cancel()).error]).toEqual([null, null])
  await send()
  expect(await said()).toEqual([[ann.id, 'Bring water']])
})
