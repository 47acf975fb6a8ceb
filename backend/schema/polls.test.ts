/*
 * Runs circle polls against the real schema, from asking and voting to closing, reporting and
 * sending again. Each test starts from a new circle that Ann made and Bob and Cem joined, with Eve
 * outside. Calls go through each person's own client, so the answers show what that person may see
 * or do, while `operate` runs plain SQL for bans, deleted accounts and staff work. A test mostly
 * asks a poll, votes under its id, then reads the counts or the visible rows back.
 */
import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person, whileHeld } from '../testing'

let ann: Person
let bob: Person
let cem: Person
let eve: Person
let circle: string
let code: string
beforeEach(async () => {
  ;[ann, bob, cem, eve] = await Promise.all([
    newPerson(undefined, 'Ann'),
    newPerson(undefined, 'Bob'),
    newPerson(undefined, 'Cem'),
    newPerson(undefined, 'Eve'),
  ])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  ;[circle, code] = [made.data?.id ?? '', made.data?.join_code ?? '']
  // The code comes from the circle made above, so joining has to wait for it. Eve is left out, and
  // the checks on strangers rely on that.
  for (const { client } of [bob, cem]) await client.rpc('join_circle', { code })
})

/**
 * The stray blanks matter: the question is stored as "Where to?" and the blank option is dropped,
 * so three entries become option 0 "The mill" and option 1 "The lake".
 */
const WORDS = {
  _question: ' Where to? ',
  _options: ['The mill', ' ', 'The lake '],
  _anonymous: false,
  _closes_at: null,
}
/**
 * `more` is spread last, so a test can override any default, the channel included, or add an
 * `_id`.
 */
const ask = (who: Person, more: object = {}) =>
  who.client.rpc('create_circle_poll', { _circle: circle, _channel: null, ...WORDS, ...more })
/**
 * One row per poll and person: a second vote replaces the first. The id is taken apart from the
 * client, which lets a test send a row in another person's name.
 */
const vote = async ({ client, id }: Person, poll: string, option: number) => {
  const row = { poll_id: poll, user_id: id, option_idx: option }
  const { error } = await client.from('circle_poll_votes').upsert(row, { onConflict: 'poll_id,user_id' })
  return error?.message ?? 'done'
}
/**
 * Gives one entry per option, null while the count is withheld, and an empty list for somebody who
 * gets no rows.
 */
const counts = async (who: Person, poll: string) =>
  (await who.client.rpc('poll_results', { _poll: poll })).data?.map((row: { votes: number | null }) => row.votes)
const seen = async ({ client }: Person) => (await client.from('circle_polls').select('question')).data?.length

test('a poll comes with its message, and its counts after one has voted', async () => {
  const { data: poll } = await ask(ann)
  // A function, so that it reads afresh after each vote. `single` also fails unless the poll
  // brought exactly one message.
  const page = () =>
    bob.client
      .from('circle_messages')
      .select('content, circle_polls(question, circle_poll_options(idx, label), circle_poll_votes(option_idx))')
      .single()
  const options = [
    { idx: 0, label: 'The mill' },
    { idx: 1, label: 'The lake' },
  ]
  const told = { question: 'Where to?', circle_poll_options: options, circle_poll_votes: [] }
  expect((await page()).data).toEqual({ content: 'Poll: Where to?', circle_polls: told })

  expect(await vote(ann, poll, 1)).toBe('done')
  // Ann has voted by now, yet the list of votes that Bob can read stays empty.
  expect((await page()).data?.circle_polls).toEqual(told)
  expect(await counts(bob, poll)).toEqual([null, null])
  // Bob moves from 0 to 1. With Ann's vote that makes 0 and 2, and a total of 2 rather than 3.
  expect([await vote(bob, poll, 0), await vote(bob, poll, 1)]).toEqual(['done', 'done'])
  expect((await bob.client.rpc('poll_results', { _poll: poll })).data).toEqual([
    { option_idx: 0, votes: 0, voters: [], shown: true, total: 2, mine: false },
    { option_idx: 1, votes: 2, voters: ['Ann', 'Bob'], shown: true, total: 2, mine: true },
  ])
  // An option that isn't there, somebody else's vote, and a stranger who knows the id.
  expect(await vote(bob, poll, 2)).toMatch('foreign key')
  expect(await vote({ ...bob, id: ann.id }, poll, 0)).toMatch('row-level security')
  expect(await vote(eve, poll, 0)).toMatch('row-level security')
  expect([await counts(eve, poll), await seen(eve)]).toEqual([[], 0])
})

test('whoever found a public circle has no part in what was asked before', async () => {
  await ask(ann)
  await ann.client.rpc('set_circle_visibility', { _circle: circle, _visibility: 'public' })
  await eve.client.rpc('join_public_circle', { _circle: circle })
  expect([await seen(eve), await seen(bob)]).toEqual([0, 1])

  // One's own question stays, and whoever comes back to it sees what is counted.
  const { data: poll } = await ask(bob)
  // Leaving and joining again puts Bob where Eve was above, a member who came after the question,
  // except that he asked it.
  await bob.client.from('circle_members').delete().eq('user_id', bob.id)
  await bob.client.rpc('join_public_circle', { _circle: circle })
  await vote(bob, poll, 0)
  expect(await counts(bob, poll)).toEqual([1, 0])
})

test('an anonymous poll counts from three votes on, and never says who', async () => {
  const { data: poll } = await ask(ann, { _anonymous: true })
  // A moved timestamp on the message would tell that somebody had voted even while the counts are
  // withheld.
  const changedAt = async () =>
    (await ann.client.from('circle_messages').select('changed_at').single()).data?.changed_at
  const before = await changedAt()
  for (const who of [ann, bob]) await vote(who, poll, 0)
  // Bob has voted, which is enough in a named poll, but two votes are still below three.
  expect(await counts(bob, poll)).toEqual([null, null])
  await vote(cem, poll, 1)
  const { data } = await bob.client.rpc('poll_results', { _poll: poll })
  expect(data).toMatchObject([
    { votes: 2, voters: null, mine: true },
    { votes: 1, voters: null },
  ])
  expect(await changedAt()).toBe(before)

  // Nor does an account that ends: its vote stays without it.
  await operate('delete from auth.users where id = $1', [cem.id])
  // The counts still add up to three with two voters left. In a named poll the vote goes with the
  // account.
  expect(await counts(bob, poll)).toEqual([2, 1])
})

test('its maker and those who lead the circle close a poll, and no vote comes after that', async () => {
  const { data: poll } = await ask(bob)
  // Asks for a time about ten days ahead (9e8 ms) unless told otherwise. An explicit null is
  // passed on, as defaults replace only undefined. Somebody who may not close gets an empty list.
  const close = async (who: Person, at: string | null = new Date(Date.now() + 9e8).toISOString()) =>
    (await who.client.from('circle_polls').update({ closed_at: at }).eq('id', poll).select('closed_at')).data ?? []
  await vote(cem, poll, 0)
  expect([await close(cem), await close(eve)]).toEqual([[], []])
  const [late, [closed]] = await Promise.all([
    // Asked while it is being closed, and answered after that.
    whileHeld('update circle_polls set closed_at = now() where id = $1 returning id', [poll], () => vote(ann, poll, 0)),
    close(ann),
  ])
  expect(late).toBe('poll:closed')
  // The stored time is the present, not the ten days ahead that Ann sent. Had no row come back,
  // the parse would give NaN and fail here too.
  expect(Date.parse(closed?.closed_at)).toBeLessThan(Date.now() + 60_000)
  // Sending null doesn't open it again: the row comes back with the same closing time.
  expect(await close(bob, null)).toEqual([closed])
  expect((await cem.client.from('circle_poll_votes').delete().eq('poll_id', poll)).error?.code).toBe('42501')
  // Nor does one go by moving to another poll.
  const { data: next } = await ask(bob)
  const moved = await cem.client.from('circle_poll_votes').update({ poll_id: next }).eq('poll_id', poll)
  expect(moved.error?.code).toBe('42501')
  // Only Cem's vote counts, since Ann's came too late. She reads the counts without having voted
  // because the poll is closed.
  expect(await counts(ann, poll)).toEqual([1, 0])

  // Accounts go also with votes in closed polls.
  await operate('delete from auth.users where id = $1', [cem.id])
  expect(await counts(ann, poll)).toEqual([0, 0])
})

test('a poll is refused for its options, its question and its writer', async () => {
  const refusal = async (who: Person, more: object) => (await ask(who, more)).error?.message
  const many = Array.from({ length: 11 }, (_, n) => `Way ${n}`)
  // The blank one is dropped first, which leaves a single option.
  expect(await refusal(ann, { _options: ['Yes', ' '] })).toBe('poll:options')
  expect(await refusal(ann, { _options: many })).toBe('poll:options')
  // Options are compared without regard to case, outer blanks or doubled blanks, so both of these
  // read "fri 4".
  expect(await refusal(ann, { _options: ['Fri  4', 'fri 4 '] })).toBe('poll:duplicate_options')
  expect(await refusal(ann, { _question: 'Is Bob the best?' })).toBe('poll:about_people')
  expect(await refusal(eve, {})).toBe('not a member')
  await operate('update accounts set terms_accepted_at = null where id = $1', [bob.id])
  expect(await refusal(bob, {})).toBe('community:terms')
})

test('who is in a pause casts no vote under their name, and may take one back', async () => {
  const { data: poll } = await ask(ann)
  expect(await vote(bob, poll, 0)).toBe('done')
  // Bob has a vote already and Cem has none, so the next check covers both changing a vote and
  // casting a first one.
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban'), ($2, 'ban')`, [bob.id, cem.id])
  expect([await vote(bob, poll, 1), await vote(cem, poll, 1)]).toEqual([
    'restricted:ban:forever',
    'restricted:ban:forever',
  ])
  // Selecting the deleted rows proves that one went; a delete that matches nothing gives no error
  // either.
  const back = await bob.client.from('circle_poll_votes').delete().eq('poll_id', poll).select('poll_id')
  expect(back.data).toHaveLength(1)
})

test('sent again after a lost answer there is one poll with the newest words, until others have voted', async () => {
  // The id is chosen by the caller, which is how a repeated call can be matched to the poll it
  // already made.
  const _id = randomUUID()
  const questions = async () => {
    const { data } = await cem.client
      .from('circle_messages')
      .select('content, circle_polls(question)')
      .order('created_at')
    return data?.map(({ content, circle_polls: poll }) => [content, (poll as unknown as { question: string }).question])
  }
  await ask(ann, { _id })
  expect((await ask(ann, { _id })).data).toBe(_id)
  await ask(ann, { _id, _question: 'Where then?' })
  expect(await questions()).toEqual([['Poll: Where then?', 'Where then?']])
  // Knowing the id of Ann's poll doesn't let Bob rewrite it.
  expect((await ask(bob, { _id })).error?.code).toBe('42501')

  await vote(bob, _id, 0)
  expect((await ask(ann, { _id, _question: 'Where then?' })).data).toBe(_id)
  // Bob's vote fixes the old words, so new ones make a second poll. The same call twice adds only
  // one, hence two messages below and not three.
  for (const _question of ['And when?', 'And when?']) await ask(ann, { _id, _question })
  expect((await questions())?.map(([said]) => said)).toEqual(['Poll: Where then?', 'Poll: And when?'])
})

test('sent again with names or in another channel, a poll gives way to another', async () => {
  const _id = randomUUID()
  const { data: general } = await ann.client.from('circle_channels').select('id').single()
  const { data: plans } = await ann.client.rpc('create_circle_channel', { _circle: circle, _name: 'plans' })
  const stand = async () =>
    (await bob.client.from('circle_polls').select('anonymous, question, said:circle_messages(channel_id)')).data
  await ask(ann, { _id, _anonymous: true })
  // Naming the general channel equals naming none, so this is the same poll and keeps its id.
  expect((await ask(ann, { _id, _anonymous: true, _channel: general?.id })).data).toBe(_id)
  await ask(ann, { _id })
  // He still has the anonymous one on his phone.
  expect(await vote(bob, _id, 0)).toMatch('row-level security')
  // Still sent with the first id, this finds the named poll that took its place and changes the
  // words there.
  await ask(ann, { _id, _question: 'Where then?' })
  expect(await stand()).toEqual([{ anonymous: false, question: 'Where then?', said: { channel_id: null } }])
  await ask(ann, { _id, _channel: plans })
  expect(await stand()).toEqual([{ anonymous: false, question: 'Where to?', said: { channel_id: plans } }])
})

test('who reports a poll sees neither it nor its message, and staff take both from everybody', async () => {
  const { data: poll } = await ask(ann)
  await bob.client.from('reports').insert({ target_type: 'poll', target_id: poll, reason: 'other' })
  const hidden = (await bob.client.from('message_hidden').select('scope')).data
  expect([hidden, await seen(bob), await seen(cem)]).toEqual([[{ scope: 'circle' }], 0, 1])
  // Reads the words and state that staff get for the reported poll, options included.
  const item = () => operate('select words, state from private.item_of($1, $2)', ['poll', poll])
  expect(await item()).toEqual([{ words: 'Where to?\n– The mill\n– The lake', state: 'shown' }])
  const [message] = await operate(
    "select words from circle_polls p, private.item_of('circle_message', message_id::text) where p.id = $1",
    [poll],
  )
  expect(message?.words).toBe('Poll: Where to?\n– The mill\n– The lake')
  // So its maker can't put harmless words there.
  const edited = await ann.client.from('circle_messages').update({ content: 'Hello' }).eq('user_id', ann.id)
  expect(edited.error?.code).toBe('42501')
  // Taken down, the poll and its message are gone for Cem, while Ann still sees her own poll.
  await operate("select private.take_down('poll', $1, null)", [poll])
  expect([await seen(cem), await seen(ann), (await cem.client.from('circle_messages').select('id')).data]).toEqual([
    0,
    1,
    [],
  ])
  await operate("select private.put_back('poll', $1)", [poll])
  expect(await seen(cem)).toBe(1)
})
