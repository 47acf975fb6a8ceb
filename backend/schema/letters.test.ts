/*
 * Checks how people become pen friends and how letters travel, land, wait and are told of. Calls
 * go through each person's own client, while `operate` makes the changes no client sends. Time is
 * not waited for: `land` moves a letter's delivery into the past, and `runDue` then does the work
 * that has fallen due, so the two belong in that order wherever a notice of arrival is expected.
 * Three new people stand ready before each test, with eve as the outsider.
 */
import { newPerson, operate, type Person, runDue, whileHeld } from '../testing'

let ann: Person
let bob: Person
let eve: Person
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob'), newPerson()])
  // Only ann and bob accept the terms; eve does not, and in these tests she only reads and tries
  // to keep a letter.
  await Promise.all([ann, bob].map(({ client }) => client.rpc('accept_terms', { _version: '1' })))
})

type Args = Record<string, unknown>
/**
 * Folds both outcomes into one value, the data or the error's message, so a test can compare
 * either directly. Take care when destructuring: on a failure `[x]` takes the first character of
 * the message and does not throw.
 */
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
const usernameOf = async (who: Person) =>
  (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username
/**
 * The name is read through the client of the person sought, so it is found whatever the asker is
 * allowed to see of them.
 */
const ask = async (from: Person, to: Person) => call(from, 'request_friend', { _username: await usernameOf(to) })
const words = 'There is so much to tell you that I hardly know where to begin.'
/**
 * No recipient means a letter by link, so `_via_link` follows from `to`. `more` is spread last and
 * can replace any field, such as `_id` to post the same letter again.
 */
const letterOf = (to: Person | null, more: Args = {}) => ({
  _recipient: to?.id ?? null,
  _subject: 'News',
  _body: words,
  _stationery: 'cream',
  _stamp: 'lamp',
  _via_link: !to,
  _tz_offset_min: 0,
  ...more,
})
const post = (from: Person, to: Person | null, more: Args = {}) => call(from, 'post_letter', letterOf(to, more))
/**
 * Changes only the time of delivery. The letter can be read from then on, but the notice of it
 * waits for `runDue`.
 */
const land = (id: string) => operate("update letters set deliver_at = now() - interval '1 minute' where id = $1", [id])
/**
 * Lists what the person can read, which for a sender includes letters still travelling, as the
 * select names no side.
 */
const mail = async (who: Person) => (await who.client.from('letters').select('id, body').order('sent_at')).data ?? []
const notices = async (who: Person) =>
  (await who.client.from('notifications').select('type, metadata').order('created_at')).data ?? []
/**
 * There is no separate acceptance here: asking somebody who has already asked you accepts them.
 */
const befriend = async () => {
  await ask(ann, bob)
  expect(await ask(bob, ann)).toBe('accepted')
}

test('two who ask each other at once are pen friends, in one row', async () => {
  // The lock is taken on the smaller of the two ids, which is the same whoever asks, so both
  // requests queue behind it and run close together. Which comes first is open, hence the sorting
  // of the answers.
  const [first, second] = await whileHeld(
    'select private.take_turns($1, least($2::uuid, $3::uuid))',
    ['pen friends', ann.id, bob.id],
    () => Promise.all([ask(ann, bob), ask(bob, ann)]),
  )
  expect([first, second].sort()).toEqual(['accepted', 'requested'])
  expect((await ann.client.from('friendships').select('status')).data).toEqual([{ status: 'accepted' }])
  expect((await eve.client.from('friendships').select('status')).data).toEqual([])
})

test('a "not now" shows to nobody who asked, and asking again tells once a week at most', async () => {
  expect(await ask(ann, bob)).toBe('requested')
  const told = await bob.client.from('notifications').select('summary')
  expect(told.data).toEqual([{ summary: 'would like to be pen friends.' }])
  const asked = (await bob.client.from('friendships').select('id').single()).data?.id
  // The one who asked can't accept for the other. The answer is `not_found`, as for a request that
  // does not exist.
  expect(await call(ann, 'respond_friend', { _friendship_id: asked, _accept: true })).toBe('not_found')
  expect(await call(bob, 'respond_friend', { _friendship_id: asked, _accept: false })).toBe('declined')
  expect((await ann.client.from('friendships').select('id')).data).toEqual([])
  // After the refusal ann sees no row, and asking again answers `requested` as it did the first
  // time, so nothing tells her of the "not now". On bob's side the first notice is gone and no
  // second one has come.
  expect(await ask(ann, bob)).toBe('requested')
  expect(await notices(bob)).toEqual([])
  await bob.client.from('blocks').insert({ blocker_id: bob.id, blocked_id: ann.id })
  expect(await ask(ann, bob)).toBe('blocked')
})

test('a letter is read when it has landed, unsent until then, and posted once', async () => {
  expect(await post(ann, bob)).toContain('not connected')
  await befriend()
  const _id = crypto.randomUUID()
  await post(ann, bob, { _id })
  // Posting again under the same id, while the letter travels, replaces its text in place. It
  // stays one letter with one notice, as the counts below show.
  const [again] = await post(ann, bob, { _id, _body: `${words} And more.` })
  expect(again.id).toBe(_id)
  expect(await mail(ann)).toEqual([{ id: _id, body: `${words} And more.` }])
  // Not past the app either.
  expect(await mail(bob)).toEqual([])
  // Bob learns that something is coming, though `mail` gives him neither the id nor the body.
  expect(await call(bob, 'letters_on_the_way')).toHaveLength(1)
  expect((await notices(bob)).filter(({ type }) => type === 'letter_posted')).toHaveLength(1)

  // Until it lands the sender may take the letter back, and the notice of its posting goes with
  // it. The id is free again afterwards and is used anew below.
  expect((await ann.client.from('letters').delete().eq('id', _id).select('id')).data).toHaveLength(1)
  expect((await notices(bob)).filter(({ type }) => type === 'letter_posted')).toEqual([])

  await post(ann, bob, { _id })
  await land(_id)
  await runDue()
  // There is still one notice, now of the kind `letter_arrived`: the arrival takes the place of
  // the posting and is not added to it.
  expect((await notices(bob)).filter(({ type }) => type === 'letter_posted')).toEqual([
    { type: 'letter_posted', metadata: { kind: 'letter_arrived', url: '/letters?tab=inbox' } },
  ])
  expect((await ann.client.from('letters').delete().eq('id', _id).select('id')).data).toEqual([])
  await post(ann, bob, { _id, _body: `Too late to change ${words}` })
  // Posting under the id of a landed letter leaves its words as they were, just as deleting it
  // found no row.
  expect(await mail(bob)).toEqual([{ id: _id, body: words }])
  expect(await mail(eve)).toEqual([])
  const changed = await bob.client.from('letters').update({ body: 'mine' }).eq('id', _id)
  expect(changed.error?.code).toBe('42501')
})

test('across a block a travelling letter stays back, and an opened one stays', async () => {
  await befriend()
  const [opened] = await post(ann, bob)
  await land(opened.id)
  // Bob marks the letter as opened before the block. That sets it apart from the second one, which
  // is still travelling when the block comes.
  await bob.client.from('letters').update({ opened_at: new Date().toISOString() }).eq('id', opened.id)
  const [travelling] = await post(ann, bob)
  await bob.client.from('blocks').insert({ blocker_id: bob.id, blocked_id: ann.id })
  await land(travelling.id)
  await runDue()
  expect((await mail(bob)).map(({ id }) => id)).toEqual([opened.id])
  expect(await post(ann, bob)).toContain('cannot send to this person')
  await bob.client.from('blocks').delete().eq('blocked_id', ann.id)
  // Once the block is lifted, the letter held back can be read too. No notice of arrival exists:
  // the opened letter was read before the due work ran, and the other was behind the block at the
  // time.
  expect(await mail(bob)).toHaveLength(2)
  expect((await notices(bob)).filter(({ metadata }) => metadata.kind === 'letter_arrived')).toEqual([])
})

test('letters of somebody in a pause wait until it is over, and one to themselves comes', async () => {
  await befriend()
  const [travelling, linked] = [(await post(ann, bob))[0], (await post(ann, null))[0]]
  const future = crypto.randomUUID()
  // A letter to oneself has the same person as sender and recipient, so `$2` fills both columns.
  // It is inserted directly, with the delivery a day ahead.
  await operate(
    `insert into letters (id, sender_id, recipient_id, body, deliver_at) values ($1, $2, $2, $3, now() + interval '1 day')`,
    [future, ann.id, words],
  )
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  const told = async (who: Person) => (await notices(who)).filter(({ type }) => type === 'letter_posted').length
  expect([await call(bob, 'letters_on_the_way'), await told(bob)]).toEqual([[], 0])
  for (const id of [travelling.id, linked.id, future]) await land(id)
  await runDue()
  expect([await mail(bob), await told(bob)]).toEqual([[], 0])
  // All three have landed, but bob gets neither the letter nor the text behind the link. Ann's
  // single notice is for the letter to herself, which the ban does not hold up.
  expect([await call(bob, 'letter_by_token', { _token: linked.share_token }), await told(ann)]).toEqual([[], 1])

  await operate('update user_restrictions set lifted_at = now() where user_id = $1', [ann.id])
  await runDue()
  // Lifting the ban lets the due work deliver what had waited. Bob gets one letter and one notice;
  // the letter by link is not in his mail, as he never kept it.
  expect([await mail(bob), await told(bob)]).toEqual([[{ id: travelling.id, body: words }], 1])
})

test('a letter that staff took away is told of only once it is back', async () => {
  await befriend()
  const [{ id }] = await post(ann, bob)
  const told = async () => (await notices(bob)).filter(({ type }) => type === 'letter_posted').length
  expect(await told()).toBe(1)
  await operate('select private.take_down_letter($1, null)', [id])
  await land(id)
  await runDue()
  // Taking the letter down removes the notice already given, and landing meanwhile makes no new
  // one. Only after it is put back does the next run tell of it.
  expect([await told(), await mail(bob)]).toEqual([0, []])
  await operate('select private.put_back_letter($1)', [id])
  await runDue()
  expect([await told(), (await mail(bob)).length]).toEqual([1, 1])
})

test('to another addressee a letter is another one of the day, and odd paper tells nothing of it', async () => {
  await befriend()
  const [{ id: _id }] = await post(ann, bob)
  await operate('select private.take_down_letter($1, null)', [_id])
  for (const odd of [{ _stationery: 'x'.repeat(21) }, { _stamp: null }]) {
    const { error } = await ann.client.rpc('post_letter', letterOf(bob, { _id, ...odd }))
    // Details must be null as well, because PostgreSQL's own message for a failed check quotes the
    // failing row there.
    expect([error?.message, error?.details]).toEqual(['no such paper or stamp', null])
  }
  await operate(`update daily_counts set times = 48 where (user_id, what) = ($1, 'letters')`, [ann.id])
  // Each post goes to another addressee than the one before and counts against the day although
  // the id stays the same. Starting from 48, two pass and the third meets the limit. The array
  // awaits them in this order.
  expect([await post(ann, null, { _id }), await post(ann, bob, { _id }), await post(ann, null, { _id })]).toEqual([
    [expect.anything()],
    [expect.anything()],
    'letters:limit_today',
  ])
})

test('a letter by link is kept by one, whoever leaves, and both may write to each other then', async () => {
  const [{ id, share_token: _token }] = await post(ann, null)
  // Before landing, the link shows that a letter exists but neither its subject nor its words, and
  // it can't be kept yet.
  expect(await call(bob, 'letter_by_token', { _token })).toMatchObject([{ body: null, subject: null, arrived: false }])
  expect(await call(bob, 'keep_link_letter', { _token })).toBeNull()
  await land(id)
  // The token is accepted in capitals too.
  expect(await call(bob, 'letter_by_token', { _token: _token.toUpperCase() })).toMatchObject([{ body: words }])
  expect(await call(ann, 'keep_link_letter', { _token })).toBeNull()
  expect(await call(bob, 'keep_link_letter', { _token })).toBe(id)
  // Keeping is repeatable for the one who holds the letter and gives the same id, while the sender
  // and any third person get null.
  expect(await call(bob, 'keep_link_letter', { _token })).toBe(id)
  expect(await call(eve, 'keep_link_letter', { _token })).toBeNull()
  expect(await post(bob, ann, { _in_reply_to: id })).toHaveLength(1)
  await operate('delete from auth.users where id = $1', [bob.id])
  // Deleting the keeper's account does not free the letter for the next person with the link.
  expect(await call(eve, 'keep_link_letter', { _token })).toBeNull()
})

test('a letter to oneself comes with the morning post of its day, read by nobody before', async () => {
  await ann.client.rpc('tell_zone', { _zone: 'Europe/London' })
  // Next year's dates in July and December lie more than a week ahead and within ten years
  // whenever the test runs.
  const year = new Date().getUTCFullYear() + 1
  const toSelf = (_deliver_on: string, more: Args = {}) =>
    call(ann, 'post_letter_to_self', {
      _subject: null,
      _body: words,
      _stationery: 'cream',
      _stamp: 'lamp',
      _deliver_on,
      _tz_offset_min: 60,
      ...more,
    })
  const _id = crypto.randomUUID()
  const [winter] = await toSelf(`${year}-12-10`, { _id })
  // Nine in the morning in London is 09:00 UTC in December and 08:00 UTC in July. `_tz_offset_min`
  // is 60 in both calls, so the hour comes from the zone told before and not from that offset.
  expect(new Date(winter.deliver_at).toISOString()).toBe(`${year}-12-10T09:00:00.000Z`)
  await toSelf(`${year}-07-10`, { _id })
  // The second call reuses the id and so moves the letter to July. Ann sees its date in this list,
  // while her mail stays empty until it lands.
  expect(await call(ann, 'my_letters_to_self')).toMatchObject([{ id: _id, deliver_at: `${year}-07-10T08:00:00+00:00` }])
  expect(await mail(ann)).toEqual([])
  expect(await toSelf(new Date().toISOString().slice(0, 10))).toContain('at least a week')
  expect(await toSelf(`${year + 11}-01-01`)).toContain('within ten years')
  await land(_id)
  await runDue()
  expect(await mail(ann)).toHaveLength(1)
  expect(await notices(ann)).toMatchObject([{ type: 'letter_posted' }])
  // A letter that has arrived can no longer be called back; the answer is false and not an error.
  expect(await call(ann, 'cancel_letter_to_self', { _id })).toBe(false)
})
