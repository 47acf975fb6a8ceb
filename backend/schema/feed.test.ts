import { newPerson, operate, type Person, runDue } from '../testing'

let ann: Person
let bob: Person
let eve: Person
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([
    newPerson(undefined, 'Ann'),
    newPerson(undefined, 'Bob'),
    newPerson(undefined, 'Eve'),
  ])
  await Promise.all([ann, bob, eve].map(({ client }) => client.rpc('accept_terms', { _version: '1' })))
  await operate('update accounts set is_private = false where id = $1', [ann.id])
})

type Args = Record<string, unknown>
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
const day = (ago: number) => new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10)
const write = async (who: Person, ago: number, is_published: boolean, more: Args = {}) => {
  const row = { user_id: who.id, date: day(ago), content: '<p>Snow</p>', is_published, ...more }
  return (await who.client.from('journal_entries').insert(row).select('id').single()).data?.id as string
}
const reads = async (who: Person, id: string) =>
  (await who.client.from('journal_entries').select('id').eq('id', id)).data?.length === 1
const feedOf = async (who: Person, _circles = false) =>
  ((await call(who, 'feed', { _from: day(7), _to: day(-2), _circles })) as Args[]).map(({ id }) => id)
const reply = (who: Person, entry_id: string, body: string, more: Args = {}) =>
  who.client
    .from('entry_comments')
    .insert({ entry_id, author_id: who.id, body, ...more })
    .select('id, visibility')
    .single()
const replies = async (who: Person, entry_id: string) =>
  (await who.client.from('entry_comments').select('body').eq('entry_id', entry_id).order('created_at')).data?.map(
    ({ body }) => body,
  )
const block = (who: Person, whom: Person) =>
  who.client.from('blocks').insert({ blocker_id: who.id, blocked_id: whom.id })

test('a page of last winter that is shared today is news, and closes with its replies once it is private', async () => {
  const id = await write(ann, 200, false)
  await operate("update journal_entries set created_at = now() - interval '200 days' where id = $1", [id])
  expect([await reads(bob, id), (await feedOf(bob)).includes(id)]).toEqual([false, false])
  await ann.client.from('journal_entries').update({ is_published: true }).eq('id', id)
  expect([await reads(bob, id), (await feedOf(bob))[0]]).toEqual([true, id])
  await reply(bob, id, 'Lovely')
  await bob.client.from('entry_reactions').insert({ entry_id: id, kind: 'felt' })
  expect(await replies(eve, id)).toEqual(['Lovely'])
  expect((await eve.client.from('entry_reactions').select('kind')).data).toEqual([])
  expect((await ann.client.from('entry_reactions').select('kind')).data).toEqual([{ kind: 'felt' }])
  await ann.client.from('journal_entries').update({ is_published: false }).eq('id', id)
  expect([await reads(eve, id), await replies(eve, id), await feedOf(eve)]).toEqual([
    false,
    [],
    expect.not.arrayContaining([id]),
  ])
})

test('a private account is read by pen friends, and a private page by the circle it was opened to, who may only leave notes', async () => {
  const [shared, own] = [await write(bob, 1, true), await write(bob, 2, false)]
  expect(await reads(ann, shared)).toBe(false)
  const name = async (who: Person) =>
    (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username
  await call(ann, 'request_friend', { _username: await name(bob) })
  await call(bob, 'request_friend', { _username: await name(ann) })
  expect([await reads(ann, shared), await reads(ann, own), (await feedOf(ann)).includes(shared)]).toEqual([
    true,
    false,
    true,
  ])

  const circle = (await bob.client.rpc('create_circle_v2', { circle_name: 'Home' })).data
  const id = circle.id ?? circle[0].id
  await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [id, eve.id])
  await bob.client.from('circle_diary_shares').insert({ circle_id: id, user_id: bob.id })
  expect([await reads(eve, own), await reads(ann, own), (await feedOf(eve, true)).includes(own)]).toEqual([
    true,
    false,
    true,
  ])
  expect((await reply(eve, own, 'Thinking of you')).data?.visibility).toBe('private')
  await bob.client.from('journal_entries').update({ is_published: true }).eq('id', own)
  expect([await replies(ann, own), await replies(bob, own)]).toEqual([[], ['Thinking of you']])
  await bob.client.from('circle_diary_shares').delete().eq('circle_id', id)
  await bob.client.from('journal_entries').update({ is_published: false }).eq('id', own)
  expect(await reads(eve, own)).toBe(false)
})

test('a block hides a nasty reply from everybody, and the writer decides who may answer', async () => {
  const id = await write(ann, 1, true)
  await reply(bob, id, 'Nasty')
  const kind = await reply(eve, id, 'Kind')
  await block(ann, bob)
  expect([await replies(ann, id), await replies(eve, id)]).toEqual([['Kind'], ['Kind']])
  expect(await reads(bob, id)).toBe(false)
  await eve.client.from('entry_comments').update({ deleted_at: new Date().toISOString() }).eq('id', kind.data?.id)
  expect(await replies(eve, id)).toEqual([''])
  await ann.client.from('journal_entries').update({ comment_mode: 'off' }).eq('id', id)
  expect((await reply(eve, id, 'More')).error?.message).toBe('reply:off')
})

test('public replies show only where the writer takes them, and come back with what the writer chooses next', async () => {
  const id = await write(ann, 1, true)
  const top = (await reply(bob, id, 'Lovely')).data?.id
  const note = (await reply(bob, id, 'Are you well?', { visibility: 'private' })).data?.id
  const choose = (comment_mode: string) => ann.client.from('journal_entries').update({ comment_mode }).eq('id', id)
  const card = async () => {
    const cards = (await call(eve, 'feed', { _from: day(7), _to: day(-2) })) as Args[]
    return cards.find((one) => one.id === id)?.replies
  }
  const under = async (who: Person, parent_id?: string) => {
    const { data, error } = await reply(who, id, 'Me too', { parent_id })
    return error?.message ?? data?.visibility
  }
  const seen: Record<string, unknown> = {}
  for (const mode of ['private', 'off', 'public', 'both']) {
    await choose(mode)
    seen[mode] = [await replies(eve, id), await card()]
  }
  expect(seen).toEqual({
    private: [[], 0],
    off: [[], 0],
    public: [['Lovely'], 1],
    both: [['Lovely'], 1],
  })
  await choose('private')
  expect([await under(eve, top), await under(eve)]).toEqual(['reply:gone', 'private'])
  await choose('public')
  expect([await under(eve, top), await under(ann, note)]).toEqual(['public', 'private'])
})

test('answers go from a card with the reply that they answered, and nobody is named who answered as a member', async () => {
  const id = await write(ann, 1, true)
  const top = (await reply(bob, id, 'Nasty')).data?.id
  await reply(ann, id, 'Please not', { parent_id: top })
  const card = async (who: Person, of: string) => {
    const cards = (await call(who, 'feed', { _from: day(7), _to: day(-2) })) as Args[]
    const { replies, first_reply } = cards.find((one) => one.id === of) ?? {}
    const { id: _id, ...first } = (first_reply ?? {}) as Args
    return [replies, first_reply && first]
  }
  expect(await card(eve, id)).toEqual([2, { name: 'Bob', body: 'Nasty' }])
  await bob.client.from('entry_comments').update({ deleted_at: new Date().toISOString() }).eq('id', top)
  expect(await card(eve, id)).toEqual([0, null])
  await reply(eve, id, 'Kind')
  expect(await card(bob, id)).toEqual([1, { name: 'Eve', body: 'Kind' }])

  const thought_id = crypto.randomUUID()
  await ann.client.from('thoughts').insert({ id: thought_id, content: 'Snow at last' })
  await bob.client.from('thought_comments').insert({ thought_id, body: 'Me too', is_anonymous: true })
  const names = [await card(bob, thought_id), await card(eve, thought_id)]
  expect(names).toEqual([
    [1, { name: 'You, as a member', body: 'Me too' }],
    [1, { name: 'A member', body: 'Me too' }],
  ])
})

test('nothing tells who posted a thought as a member, not even a block', async () => {
  const thought = crypto.randomUUID()
  await ann.client.from('thoughts').insert({ id: thought, content: 'I am tired', is_anonymous: true })
  await block(bob, ann)
  const seen = await call(bob, 'thought_for_reader', { _id: thought })
  expect(seen).toMatchObject([{ content: 'I am tired', author: null, mine: false, counts: null }])
  expect((await bob.client.from('thoughts').select('id')).data).toEqual([])
  expect(JSON.stringify(await call(bob, 'public_thoughts'))).not.toContain(ann.id)
  await bob.client.from('thought_comments').insert({ thought_id: thought, body: 'Me too', is_anonymous: true })
  expect((await bob.client.from('thought_reactions').insert({ thought_id: thought, kind: 'felt' })).error).toBeNull()
  // Also who answers without a name reaches the author across a block, and stays without one.
  const told = await ann.client.from('notifications').select('actor_id, summary').eq('target_id', thought)
  expect(told.data).toEqual([{ actor_id: null, summary: 'A member replied to your thought.' }])
  expect(await call(ann, 'thought_replies_for', { _thought: thought })).toMatchObject([
    { body: 'Me too', user_id: null, username: null },
  ])
  expect(await call(ann, 'thoughts_of', { _user: ann.id })).toEqual([])
  const photo = { content: 'x', is_anonymous: true, photo_url: `${ann.id}/a.jpg` }
  expect((await ann.client.from('thoughts').insert(photo)).error?.code).toBe('23514')
  expect((await ann.client.from('thought_reactions').insert({ thought_id: thought, kind: 'felt' })).error?.code).toBe(
    '42501',
  )
})

test('a block under a nameless thought tells nobody whose it is', async () => {
  const thoughts = [false, true].map((is_anonymous) => ({ id: crypto.randomUUID(), content: 'Tired', is_anonymous }))
  await ann.client.from('thoughts').insert(thoughts)
  const seen = () =>
    Promise.all(thoughts.map(async ({ id }) => (await call(eve, 'thought_replies_for', { _thought: id })).length))
  for (const { id } of thoughts) await bob.client.from('thought_comments').insert({ thought_id: id, body: 'Me too' })
  expect(await seen()).toEqual([1, 1])
  await block(bob, ann)
  expect(await seen()).toEqual([0, 1])
})

test('whoever has no name writes ten times a day under a thought, which tells its writer once until they read it', async () => {
  const thought_id = crypto.randomUUID()
  await ann.client.from('thoughts').insert({ id: thought_id, content: 'Snow at last' })
  const say = async (who: Person, times: number) => {
    const replies = Array.from({ length: times }, () => ({ thought_id, body: 'Boo', is_anonymous: true }))
    return (await who.client.from('thought_comments').insert(replies)).error?.message
  }
  const told = async () =>
    (await ann.client.from('notifications').select('id').eq('target_id', thought_id)).data?.length
  expect([await say(bob, 11), await say(bob, 10), await say(ann, 11), await told()]).toEqual([
    expect.stringContaining('limit_today'),
    undefined,
    undefined,
    1,
  ])
  await ann.client.from('notifications').update({ is_read: true }).eq('target_id', thought_id)
  await eve.client.from('thought_comments').insert({ thought_id, body: 'Lovely' })
  await block(ann, eve)
  await say(await newPerson(), 1)
  const unread = ann.client.from('notifications').select('actor_id').eq('target_id', thought_id).eq('is_read', false)
  expect((await unread).data).toEqual([{ actor_id: null }])
})

test('a reply that was taken back names nobody in a notice, since it may stand there again without a name', async () => {
  const thought_id = crypto.randomUUID()
  await ann.client.from('thoughts').insert({ id: thought_id, content: 'Snow at last' })
  const say = async (who: Person, is_anonymous: boolean) => {
    const id = crypto.randomUUID()
    await who.client.from('thought_comments').insert({ id, thought_id, body: 'Me too', is_anonymous })
    return id
  }
  const takeBack = (who: Person, id: string) =>
    who.client.from('thought_comments').update({ deleted_at: new Date().toISOString() }).eq('id', id)
  const told = async () =>
    (await ann.client.from('notifications').select('actor_id, summary').eq('target_id', thought_id)).data
  const nameless = [{ actor_id: null, summary: 'A member replied to your thought.' }]
  const first = await say(bob, false)
  expect(await told()).toEqual([{ actor_id: bob.id, summary: 'replied to your thought.' }])
  await takeBack(bob, first)
  expect(await told()).toEqual([])
  await say(bob, true)
  expect(await told()).toEqual(nameless)

  // Somebody else has answered since, and no notice of their own tells of it.
  await ann.client.from('notifications').update({ is_read: true }).eq('target_id', thought_id)
  const named = await say(bob, false)
  await say(eve, false)
  await takeBack(bob, named)
  expect(await told()).toEqual([...nameless, ...nameless])
})

test("nobody fills everybody's Feed, and pages past a day's are stored, but stay private", async () => {
  const pages = Array.from({ length: 25 }, (_, ago) => ({ date: day(ago), content: '<p>Buy</p>', is_published: true }))
  const { data } = await ann.client.from('journal_entries').insert(pages).select('is_published')
  expect(data?.filter(({ is_published }) => is_published)).toHaveLength(20)
  await operate('update accounts set is_private = false where id = $1', [bob.id])
  const quiet = await write(bob, 1, true)
  await bob.client.from('thoughts').insert(Array.from({ length: 20 }, () => ({ content: 'Hm', is_anonymous: true })))
  // In a year of their own, where hers are the newest.
  await operate(
    `update journal_entries set shared_at = '2001-01-02'::timestamptz + case when user_id = $1 then '2 days' else '0' end::interval
     where user_id in ($1, $2)`,
    [ann.id, bob.id],
  )
  await operate(`update thoughts set created_at = '2001-01-03' where user_id = $1`, [bob.id])
  const feed = async (_limit: number | null) => {
    const cards = (await call(eve, 'feed', { _from: '2001-01-01', _to: '2001-01-09', _limit })) as Args[]
    return [cards.length, cards.filter(({ kind }) => kind === 'thought').length, cards.at(-1)?.id]
  }
  expect([await feed(21), await feed(null)]).toEqual([
    [21, 15, quiet],
    [41, 20, quiet],
  ])
})

test('search finds whole words first, and nobody by "__"', async () => {
  const word = `z${crypto.randomUUID().replace(/[^a-f]/g, '')}`
  await write(ann, 3, false, { content: `<p>begun${word}ing</p>` })
  const whole = await write(ann, 4, false, { content: `<p>${word}</p>` })
  await bob.client.from('thoughts').insert({ content: `All about ${word}` })
  const found = (await call(ann, 'find', { _text: word })) as { pages: Args[]; thoughts: Args[]; people: Args[] }
  expect([found.pages.length, found.pages[0]?.id, found.thoughts.length]).toEqual([2, whole, 1])
  expect(await call(ann, 'find', { _text: '__' })).toMatchObject({ people: [], thoughts: [] })
  // Megabytes would hold everybody up until they are broken off.
  const long = 'ab '.repeat(1_000_000)
  expect(await call(ann, 'find', { _text: long })).toMatchObject({ pages: [], thoughts: [] })
  expect(await call(ann, 'public_circles', { _query: long })).toEqual([])
  await runDue()
})

test.each([
  ['60th & fire', '60th & fireworks'],
  ["mom's", 'At mom’s place'],
  ['mom’s <3', "At mom's <3 place"],
  ['Café Zoë', 'In the Cafe\u0301 Zoe\u0308s'],
  ['cafe\u0301', 'CAFÉS'],
  ['jose sor', 'José Søren'],
  ['Straße', 'strasse 3'],
  ['"100%', 'He said “100%”'],
])('search finds %j in %j', async (sought, written) => {
  const content = written.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  const page = await write(ann, 1, false, { content: `<p>Up</p><p>${content}</p>` })
  await ann.client.from('thoughts').insert({ content: written })
  await operate('update accounts set display_name = $2 where id = $1', [bob.id, written])
  const found = (await call(ann, 'find', { _text: sought })) as Record<string, Args[]>
  expect(found.pages?.map(({ id }) => id)).toEqual([page])
  expect(found.thoughts?.map(({ content }) => content)).toContain(written)
  expect(found.people?.map(({ id }) => id)).toContain(bob.id)
})

test('search takes no other sign for a quote, and none that only marks a page', async () => {
  await write(ann, 1, false, { content: '<p>The moms &amp; me</p>' })
  for (const _text of ["mom's", 'amp', '<p>', 'moms &amp'])
    expect(await call(ann, 'find', { _text })).toMatchObject({ pages: [] })
})
