import { newPerson, operate, type Person, whileHeld } from '../testing'

let ann: Person
let bob: Person
let mod: Person
let topic: string
beforeEach(async () => {
  ;[ann, bob, mod] = await Promise.all([
    newPerson(undefined, 'Ann'),
    newPerson(undefined, 'Bob'),
    newPerson(undefined, 'Mo'),
  ])
  await Promise.all([ann, bob, mod].map(({ client }) => client.rpc('accept_terms', { _version: '1' })))
  topic = await found({})
  await Promise.all([ann, bob].map((who) => join(who, topic)))
})

type Args = Record<string, unknown>
async function found(more: Args) {
  const row = { slug: `c_${crypto.randomUUID().slice(0, 8)}`, name: 'Knitting', ...more }
  const [made] = await operate<{ id: string }>(
    `insert into communities (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)}) returning id`,
    Object.values(row),
  )
  await operate("insert into community_members (community_id, user_id, role) values ($1, $2, 'moderator')", [
    made?.id,
    mod.id,
  ])
  return made?.id as string
}
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
const join = (who: Person, _cid: string) => call(who, 'join_community', { _cid })
const post = (who: Person, more: Args = {}) =>
  who.client
    .from('community_posts')
    .insert({ community_id: topic, author_id: who.id, title: 'Which wool?', ...more })
    .select('id, status, hold_reason, crisis_signal')
    .single()
const answer = (who: Person, post_id: string, more: Args = {}) =>
  who.client
    .from('community_replies')
    .insert({ post_id, community_id: topic, author_id: who.id, body: 'Merino', ...more })
    .select('id')
    .single()
const list = async (who: Person, _sort = 'new', _cid = topic) =>
  (await call(who, 'community_posts_for', { _cid, _sort, _since: null })) as Args[]
const act = (who: Person, _action: string, _target_type: string, _target_id: unknown, more: Args = {}) =>
  call(who, 'community_mod_action', { _cid: topic, _action, _target_type, _target_id, ...more })
const notices = async (who: Person) =>
  (await who.client.from('notifications').select('type, actor_id, summary').order('created_at')).data ?? []

test('a post as a member gives its author away to nobody but moderators, whatever one asks or blocks', async () => {
  const { data } = await post(ann, { is_anonymous: true })
  await bob.client.from('blocks').insert({ blocker_id: bob.id, blocked_id: ann.id })
  expect(await list(bob)).toMatchObject([{ title: 'Which wool?', author: null, mine: false }])
  expect((await bob.client.from('community_posts').select()).data).toEqual([])
  await answer(bob, data?.id)
  await answer(ann, data?.id, { body: 'Thanks', is_anonymous: true })
  expect(await notices(bob)).toEqual([
    { type: 'community_reply', actor_id: null, summary: 'A member replied to “Which wool?”' },
  ])
  expect(
    JSON.stringify([await call(bob, 'community_replies_for', { _post: data?.id }), await list(bob)]),
  ).not.toContain(ann.id)
  expect(await list(mod)).toMatchObject([{ author: { id: ann.id } }])
  await mod.client.from('community_reactions').insert({ target_type: 'post', target_id: data?.id, kind: 'care' })
  expect((await bob.client.from('community_reactions').select('kind')).data).toEqual([])
  expect((await ann.client.from('community_reactions').select('kind')).data).toEqual([{ kind: 'care' }])
})

test('peer support opens after its note, asks for a feeling, and keeps crisis words up while methods wait', async () => {
  const support = await found({ kind: 'support' })
  await operate(
    "insert into safety_keywords (word, category) values ('test-crisis', 'crisis_signal'), ('test-method', 'harm_detail') on conflict do nothing",
  )
  await act(mod, 'approve', 'post', crypto.randomUUID())
  expect(await join(ann, support)).toBe('community:support_opt_in')
  expect(await list(ann, 'new', support)).toEqual([])
  await ann.client.from('community_prefs').insert({ support_ok: true, age_confirmed_at: new Date().toISOString() })
  expect(await join(ann, support)).toBeNull()
  expect((await post(ann, { community_id: support })).error?.message).toBe('community:feeling_required')
  const id = crypto.randomUUID()
  const first = { id, community_id: support, feeling: 'sad', body: 'A test-crisis today' }
  expect((await post(ann, first)).data).toMatchObject({ status: 'visible', crisis_signal: true })
  // Sent again, since the answer was lost.
  expect((await post(ann, first)).error?.code).toBe('23505')
  const method = { community_id: support, feeling: 'sad', body: 'By test-method' }
  const { data: held } = await post(ann, method)
  expect(held).toMatchObject({ status: 'held', hold_reason: 'harm_detail' })
  expect((await answer(ann, held?.id, { community_id: support, body: 'Is anybody there?' })).error).toBeNull()
  expect((await list(mod, 'new', support)).length).toBe(2)
  await bob.client.from('community_prefs').insert({ support_ok: true, age_confirmed_at: new Date().toISOString() })
  expect((await list(bob, 'new', support)).map(({ id }) => id)).toEqual([id])
})

test('slow mode and three pins hold against two at once', async () => {
  const slow = await found({ slow_mode_s: 300 })
  await join(ann, slow)
  const two = await whileHeld('select private.take_turns($1, $2)', ['posting', ann.id], () =>
    Promise.all([post(ann, { community_id: slow }), post(ann, { community_id: slow })]),
  )
  expect(two.filter(({ error }) => error?.message.startsWith('community:slow_mode:'))).toHaveLength(1)
  const ids = await Promise.all([1, 2, 3, 4].map(async () => (await post(bob)).data?.id))
  for (const id of ids.slice(0, 2)) await act(mod, 'pin', 'post', id)
  const pins = await whileHeld('select private.take_turns($1, $2)', ['pins', topic], () =>
    Promise.all(ids.slice(2).map((id) => act(mod, 'pin', 'post', id))),
  )
  expect(pins.sort()).toEqual([null, 'community:pin_limit'].sort())
})

test('a post waits again once nothing is left of its replies, and no more when one is put back', async () => {
  const { data } = await post(ann)
  const [deleted, removed] = [(await answer(bob, data?.id)).data?.id, (await answer(bob, data?.id)).data?.id]
  const waits = async () => (await list(bob, 'unanswered')).map((one) => one.last_activity_at === one.created_at)
  await bob.client.from('community_replies').update({ deleted_at: new Date().toISOString() }).eq('id', deleted)
  expect(await waits()).toEqual([])
  await act(mod, 'remove', 'reply', removed, { _reason: 'Off topic' })
  expect(await waits()).toEqual([true])
  await act(mod, 'approve', 'reply', removed)
  expect(await waits()).toEqual([])

  const active = async () => JSON.stringify(await call(bob, 'community_active_since', { _since: '2026-01-01' }))
  expect(await active()).toContain(topic)
  await ann.client.from('community_posts').update({ deleted_at: new Date().toISOString() }).eq('id', data?.id)
  expect(await active()).not.toContain(topic)
})

test('ten thousand replies change at once within a moment, also after a single one', async () => {
  const { data } = await post(ann)
  const reply = (await answer(bob, data?.id)).data?.id
  const began = Date.now()
  await operate(`do $$ begin
    set local session_replication_role = replica;
    insert into community_replies (post_id, community_id, author_id, body)
    select post_id, community_id, author_id, body from community_replies, generate_series(1, 10000) where id = '${reply}';
    set local session_replication_role = origin;
    update community_replies set edited_at = now() where id = '${reply}';
    update community_replies set edited_at = now() where post_id = '${data?.id}';
  end $$`)
  expect(Date.now() - began).toBeLessThan(8000)
}, 30_000)

test('held words are found with any apostrophe, the log tells of them, and a moderator waits for nobody', async () => {
  const strict = await found({ hold_first_post: true })
  await join(ann, strict)
  const words = (_words: string[]) => call(mod, 'set_community_keywords', { _cid: strict, _words })
  for (const list of [["can't go on"], ["can't go on"], ['can’t go on', 'pills']]) await words(list)
  expect(await call(mod, 'community_log', { _cid: strict })).toMatchObject(Array(2).fill({ reason: 'held words' }))
  const held = async (who: Person, title: string) =>
    (await post(who, { community_id: strict, title })).data?.hold_reason
  expect([
    await held(ann, "I can't go on here"),
    await held(ann, 'I can’t go on here'),
    await held(ann, 'Hello'),
    await held(mod, 'Welcome'),
  ]).toEqual(['keyword', 'keyword', 'first_post', null])
})

test('whoever follows a post hears of replies, also without having joined, until they report it', async () => {
  const { data } = await post(ann)
  const visitor = await newPerson()
  for (const { client } of [visitor, bob]) await client.from('community_follows').insert({ post_id: data?.id })
  await answer(mod, data?.id)
  const told = async () => [(await notices(visitor)).length, (await notices(bob)).length]
  expect(await told()).toEqual([1, 1])
  await bob.client.from('reports').insert({ target_type: 'community_post', target_id: data?.id, reason: 'spam' })
  await answer(mod, data?.id)
  expect([await told(), await call(bob, 'community_unread')]).toMatchObject([[1, 0], [{ followed_unread: false }]])
})

test('a reply that was held is news once it is let through, also for whoever has read the post since', async () => {
  const { data } = await post(ann)
  await call(mod, 'set_community_keywords', { _cid: topic, _words: ['merino'] })
  const held = (await answer(bob, data?.id)).data?.id
  await call(ann, 'mark_post_read', { _post: data?.id })
  const unread = async () => ((await call(ann, 'community_unread')) as Args[])[0]?.followed_unread
  expect(await unread()).toBe(false)
  await act(mod, 'approve', 'reply', held)
  expect(await unread()).toBe(true)
})

test('nobody acts on an equal, and who removes or bans says why', async () => {
  const owner = await newPerson()
  await operate("insert into community_members (community_id, user_id, role) values ($1, $2, 'owner')", [
    topic,
    owner.id,
  ])
  expect(await act(mod, 'ban', 'member', owner.id, { _reason: 'Mine now' })).toBe('community:higher_role')
  expect(await act(ann, 'ban', 'member', bob.id, { _reason: 'Rude' })).toBe('community:not_allowed')
  const { data } = await post(bob)
  expect(await act(mod, 'remove', 'post', data?.id)).toBe('community:reason_required')
  expect(await act(mod, 'remove', 'post', data?.id, { _reason: 'Off topic' })).toBeNull()
  expect([await list(ann), await list(bob)]).toMatchObject([[], [{ status: 'removed', removed_reason: 'Off topic' }]])
  expect(
    await call(bob, 'file_appeal', { _target_type: 'community_post', _target_id: data?.id, _body: 'It was wool' }),
  ).toBeNull()
  await act(mod, 'ban', 'member', bob.id, { _reason: 'Again' })
  const named = (await post(ann)).data?.id
  const reply = (await answer(ann, named)).data?.id
  const react = (target_type: string, target_id: unknown) =>
    bob.client.from('community_reactions').insert({ target_type, target_id, kind: 'care' })
  expect([
    (await post(bob)).error?.message,
    await join(bob, topic),
    (await react('post', named)).error?.message,
    (await react('reply', reply)).error?.message,
    (await bob.client.from('community_follows').insert({ post_id: named })).error?.message,
  ]).toEqual(Array(5).fill('community:banned'))
  expect((await ann.client.from('community_mod_actions').select()).data).toEqual([])
  expect(await call(owner, 'leave_community', { _cid: topic })).toBe('community:owner_must_hand_over')
})

test('a ban holds that meets its member just joining, and a moderator warns them three times a day', async () => {
  const eve = await newPerson()
  const lock = 'select from accounts where id = $1 for update'
  await join(eve, topic)
  await post(eve)
  await call(eve, 'leave_community', { _cid: topic })
  const [, banned] = await whileHeld(lock, [eve.id], () =>
    Promise.all([join(eve, topic), act(mod, 'ban', 'member', eve.id, { _reason: 'Rude' })]),
  )
  expect([banned, (await post(eve)).error?.message]).toEqual([null, 'community:banned'])
  // Sent again, since the answer was lost.
  await act(mod, 'ban', 'member', eve.id, { _reason: 'Rude' })
  expect(await notices(eve)).toHaveLength(1)

  const warn = () => act(mod, 'warn', 'member', bob.id, { _reason: 'Buy pills' })
  expect([await warn(), await warn(), await warn(), await warn()]).toEqual([
    null,
    null,
    null,
    'community_warnings:limit_today',
  ])
  for (let n = 0; n < 8; n++) await act(mod, n % 2 ? 'unban' : 'ban', 'member', bob.id, { _reason: 'Rude' })
  expect((await notices(bob)).filter(({ type }) => type === 'community_removed')).toHaveLength(8)
})

test('a community keeps an owner whose heir leaves as they delete their account', async () => {
  const [owner, next] = await Promise.all([newPerson(), newPerson()])
  await operate(`insert into community_members values ($1, $2, 'owner'), ($1, $3, 'moderator')`, [
    topic,
    owner.id,
    next.id,
  ])
  // Nobody has answered it: it goes with its writer, and whoever follows it stops doing so.
  await join(owner, topic)
  const { data } = await post(owner)
  expect((await mod.client.from('community_follows').insert({ post_id: data?.id })).error).toBeNull()
  await whileHeld('select from community_members where user_id = $1 for update', [mod.id], async () => {
    const left = call(mod, 'leave_community', { _cid: topic })
    await new Promise((done) => setTimeout(done, 100))
    return Promise.all([left, operate('delete from auth.users where id = $1', [owner.id])])
  })
  expect(
    await operate(`select user_id from community_members where (community_id, role) = ($1, 'owner')`, [topic]),
  ).toEqual([{ user_id: next.id }])
})

test('a very long thread ends with what was written last', async () => {
  const { data } = await post(ann)
  await operate(
    `with bob as materialized (select set_config('request.jwt.claims', json_build_object('sub', $3::uuid)::text, true))
     insert into community_replies (post_id, community_id, author_id, body, created_at)
     select $1, $2, $3, 'Merino', now() - interval '1 day' from bob, generate_series(1, 500)`,
    [data?.id, topic, bob.id],
  )
  await answer(bob, data?.id, { body: 'No, alpaca' })
  const replies = (await call(ann, 'community_replies_for', { _post: data?.id })) as Args[]
  expect(replies.at(-1)).toMatchObject({ body: 'No, alpaca' })
})

test('when a member leaves Wendlow, what others answered stays without words', async () => {
  const [answered, alone] = [(await post(ann)).data?.id, (await post(ann)).data?.id]
  await answer(bob, answered)
  await operate('delete from auth.users where id = $1', [ann.id])
  expect(await list(bob)).toMatchObject([{ id: answered, title: '', author: null, has_left: true }])
  expect(await call(bob, 'community_replies_for', { _post: answered })).toHaveLength(1)
  expect(await call(bob, 'community_posts_by_id', { _ids: [alone] })).toEqual([])
})

test('nothing about a post tells who wrote something as a member there, and whom its author blocked stays out', async () => {
  const firstReply = async (id: unknown) =>
    ((await call(bob, 'community_posts_by_id', { _ids: [id] })) as Args[])[0]?.first_reply_at
  const [named, nameless] = [(await post(ann)).data?.id, (await post(ann, { is_anonymous: true })).data?.id]
  await answer(ann, named)
  expect(await firstReply(named)).toBeNull()
  await answer(ann, named, { is_anonymous: true })
  await answer(ann, nameless)
  expect([await firstReply(named), await firstReply(nameless)]).toEqual([expect.any(String), expect.any(String)])
  expect(await call(ann, 'community_unread')).toMatchObject([{ followed_unread: false }])
  await ann.client.from('blocks').insert({ blocker_id: ann.id, blocked_id: bob.id })
  expect((await answer(bob, named, { is_anonymous: true })).error?.message).toBe('community:post_gone')
  expect((await answer(bob, nameless)).error).toBeNull()
})

test("a pause outlasts leaving, and moderators neither undo the staff's decisions nor write to strangers", async () => {
  const { data } = await post(bob)
  await act(mod, 'timeout', 'member', bob.id, { _reason: 'Rude', _hours: 24 })
  await call(bob, 'leave_community', { _cid: topic })
  expect(await join(bob, topic)).toBeNull()
  expect((await post(bob)).error?.message).toMatch('community:timeout:')
  await operate("select private.take_down('community_post', $1, 'Harm')", [data?.id])
  expect(await act(mod, 'approve', 'post', data?.id)).toBe('community:by_staff')
  const stranger = await newPerson()
  expect(await act(mod, 'warn', 'member', stranger.id, { _reason: 'Hello you' })).toBe('community:post_gone')
  await operate("insert into user_restrictions (user_id, kind) values ($1, 'timeout')", [mod.id])
  expect(await act(mod, 'warn', 'member', bob.id, { _reason: 'Hello you' })).toMatch('restricted:')
  // Nor do they read on what waits, or who wrote as a member.
  const { data: nameless } = await post(ann, { is_anonymous: true })
  expect((await list(mod)).find(({ id }) => id === nameless?.id)).toMatchObject({ author: null })
  expect([
    await call(mod, 'community_queue', { _cid: topic }),
    await call(mod, 'community_log', { _cid: topic }),
  ]).toEqual([[], []])
})

test("a post's title leaves others' notices with the post", async () => {
  await call(bob, 'update_my_membership', { _cid: topic, _patch: { notify_level: 'all' } })
  const { data } = await post(ann, { is_anonymous: true })
  await answer(bob, data?.id)
  expect(await notices(bob)).toHaveLength(1)
  await ann.client.from('community_posts').update({ deleted_at: new Date().toISOString() }).eq('id', data?.id)
  expect(await notices(bob)).toEqual([])
})

test('a reply that was taken back names nobody in a notice', async () => {
  const { data } = await post(ann)
  for (const is_anonymous of [false, true]) {
    const reply = await answer(bob, data?.id, { is_anonymous })
    expect(await notices(ann)).toMatchObject([{ type: 'community_reply', actor_id: is_anonymous ? null : bob.id }])
    const taken = { deleted_at: new Date().toISOString() }
    if (!is_anonymous) await bob.client.from('community_replies').update(taken).eq('id', reply.data?.id)
  }
})

test('what staff hide for a child’s sake is gone for moderators too, and stands for its author', async () => {
  const { data } = await post(ann)
  const reply = await answer(bob, data?.id)
  const shown = async (who: Person) => (await list(who)).find(({ id }) => id === data?.id)
  const staff = (what: string) =>
    operate(`select private.${what}_community_post($1${what === 'take_down' ? ', null' : ''})`, [data?.id])
  await answer(ann, data?.id)
  expect(await call(bob, 'community_unread')).toMatchObject([{ followed_unread: true }])
  const before = await shown(ann)
  await staff('take_down')
  // Nobody could read it, and its mark would never go.
  expect(await call(bob, 'community_unread')).toMatchObject([{ followed_unread: false }])
  expect([await shown(ann), await shown(bob), await shown(mod)]).toEqual([before, undefined, undefined])
  expect(await act(mod, 'remove', 'post', data?.id, { _reason: 'Off topic' })).toBe('community:post_gone')
  expect((await mod.client.from('community_posts').select('id').eq('id', data?.id)).data).toEqual([])
  // Whoever follows it hears of no answer that quotes it.
  await answer(ann, data?.id)
  expect((await notices(bob)).filter(({ type }) => type === 'community_reply')).toEqual([])
  await staff('put_back')
  expect(await shown(bob)).toMatchObject({ status: 'visible' })

  // What moderators had taken down before stays down.
  await act(mod, 'remove', 'reply', reply.data?.id, { _reason: 'Off topic' })
  await operate('select private.take_down_community_reply($1, null), private.put_back_community_reply($1)', [
    reply.data?.id,
  ])
  expect(await call(ann, 'community_replies_for', { _post: data?.id })).toMatchObject([{ mine: true }, { mine: true }])
})

test('a notice of a post shows to exactly those who read the post', async () => {
  const named = (name: string) => newPerson(undefined, name)
  const [blocks, banned, visitor, agreed] = await Promise.all(['Cat', 'Dan', 'Eve', 'Fay'].map(named))
  const everybody = { ann, bob, mod, blocks, banned, visitor, agreed } as Record<string, Person>
  await operate(`insert into community_members (community_id, user_id, banned_at) values ($1, $2, now())`, [
    topic,
    banned?.id,
  ])
  await operate(`insert into blocks values ($1, $2), ($2, $3)`, [blocks?.id, ann.id, bob.id])
  await agreed?.client.from('community_prefs').insert({ support_ok: true, age_confirmed_at: 'now' })
  const _ids = [(await post(ann)).data?.id]
  await operate(
    `insert into notifications (user_id, type, target_type, target_id)
     select who, 'community_post', 'community_post', $2 from unnest($1::uuid[]) who`,
    [Object.values(everybody).map(({ id }) => id), _ids[0]],
  )
  // One that leads nowhere takes nothing else along.
  await operate(`insert into notifications (user_id, type, target_id) values ($1, 'community_post', 'gone')`, [ann.id])

  const readers = async (reads: (who: Person) => Promise<unknown>) => {
    const rows = await Promise.all(Object.entries(everybody).map(async ([name, who]) => [name, await reads(who)]))
    return rows.flatMap(([name, found]) => ((found as unknown[]).length > 0 ? [name] : []))
  }
  const seen = new Set<string>()
  for (const kind of ['topic', 'support'])
    for (const status of ['visible', 'held'])
      for (const isNameless of [false, true]) {
        await operate(`update communities set kind = $2 where id = $1`, [topic, kind])
        await operate(`update community_posts set status = $2, is_anonymous = $3 where id = $1`, [
          _ids[0],
          status,
          isNameless,
        ])
        const those = await readers((who) => call(who, 'community_posts_by_id', { _ids }))
        expect([kind, status, isNameless, await readers(notices)]).toEqual([kind, status, isNameless, those])
        seen.add(those.join())
      }
  expect([...seen]).toEqual([
    'ann,mod,banned,visitor,agreed',
    'ann,bob,mod,blocks,banned,visitor,agreed',
    'ann,mod',
    'ann,mod,agreed',
  ])
})
