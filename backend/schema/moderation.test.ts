import { newPerson, operate, type Person, runDue } from '../testing'
import { appoint, passSecondStep } from './trial/staff'

let ann: Person
let bob: Person
let owner: Person
beforeEach(async () => {
  ;[ann, bob, owner] = await Promise.all([
    newPerson(undefined, 'Ann'),
    newPerson(undefined, 'Bob'),
    newPerson(undefined, 'Ola'),
  ])
  await appoint(owner, 'owner')
  await passSecondStep(owner)
})

type Args = Record<string, unknown>
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
const today = new Date().toISOString().slice(0, 10)
const png = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** One that everybody reads. */
async function sharedPage(who: Person, content = '<p>Something that harms</p>') {
  await who.client.from('users').update({ is_private: false }).eq('id', who.id)
  const { data } = await who.client
    .from('journal_entries')
    .insert({ user_id: who.id, date: today, content, is_published: true })
    .select('id')
    .single()
  return data?.id as string
}
const report = (who: Person, target_id: string, reason: string, more: Args = {}) =>
  who.client.from('reports').insert({ reporter_id: who.id, target_type: 'entry', target_id, reason, ...more })
const inQueue = async (who: Person, id: string) =>
  ((await call(who, 'admin_queue')) as Args[]).filter(({ target_id }) => target_id === id)
const decide = (who: Person, _id: string, _action: string, more: Args = {}) =>
  call(who, 'admin_resolve', { _type: 'entry', _id, _action, _reason: 'Not kind', ...more })
const notices = async (who: Person) =>
  (await who.client.from('notifications').select('type, metadata').neq('type', 'badge_earned')).data ?? []

test('what was reported stays with staff when page, photo and account are gone, and a ban comes back with the address', async () => {
  const page = await sharedPage(bob)
  const photo = `${bob.id}/${page}.png`
  await bob.client.storage.from('journal-media').upload(photo, png, { contentType: 'image/png' })
  await bob.client.from('journal_media').insert({ entry_id: page, user_id: bob.id, url: photo })
  await report(ann, page, 'spam')
  await report(ann, page, 'child_safety', { details: 'Look at the photo' })
  await bob.client.storage.from('journal-media').remove([photo])
  await bob.client.from('journal_entries').delete().eq('id', page)
  await operate('delete from auth.users where id = $1', [bob.id])

  const lane = (await call(owner, 'admin_child_safety_items')) as Args[]
  expect(lane.find(({ target_id }) => target_id === page)).toMatchObject({
    preview: '<p>Something that harms</p>',
    notes: ['Look at the photo'],
    media: 1,
    gone: false,
  })
  const kept = await operate("select owner from storage.objects where bucket_id = 'journal-media' and name = $1", [
    photo,
  ])
  expect(kept).toEqual([{ owner: null }])
  const preserved = await call(owner, 'admin_child_safety_preserve', {
    _type: 'entry',
    _id: page,
    _reason: 'For the police',
  })
  expect(preserved).toEqual({ ok: true, banned: true })

  const [{ id: again }] = (await operate<{ id: string }>(
    'insert into auth.users (email) values (upper($1)) returning id',
    [bob.email],
  )) as [{ id: string }]
  const kinds = (id: string) => operate('select kind from user_restrictions where user_id = $1 order by kind', [id])
  const told = (id: string) => operate('select summary from notifications where user_id = $1', [id])
  expect([await kinds(again), await told(again)]).toEqual([[{ kind: 'ban' }], []])

  // Of any other pause they read why, also when they come back to it.
  await operate(
    "insert into user_restrictions (user_id, kind, reason, ends_at) values ($1, 'suspend', 'Spam', now() + interval '1 day')",
    [again],
  )
  await operate('delete from auth.users where id = $1', [again])
  const [{ id: third }] = (await operate<{ id: string }>('insert into auth.users (email) values ($1) returning id', [
    bob.email,
  ])) as [{ id: string }]
  expect(await kinds(third)).toEqual([{ kind: 'ban' }, { kind: 'suspend' }])
  expect(await told(third)).toEqual([{ summary: expect.stringContaining('The reason: Spam') }])
})

test('an item is decided once, its author is told why and asks for a second look, which another admin gives', async () => {
  const page = await sharedPage(bob)
  await report(ann, page, 'harassment')
  await report(ann, page, 'harassment', { details: 'He goes on' })
  expect(await inQueue(owner, page)).toMatchObject([{ reports: 1, author_name: 'Bob', gone: false }])
  expect(await decide(owner, page, 'unpublish', { _reason: ' ' })).toContain('reason required')
  expect(await decide(owner, page, 'unpublish')).toEqual({ ok: true })
  expect(await decide(owner, page, 'dismiss')).toEqual({ handled_by: 'Ola' })
  const shared = async () =>
    (await bob.client.from('journal_entries').select('is_published').eq('id', page).single()).data
  expect(await shared()).toEqual({ is_published: false })
  expect(await notices(bob)).toMatchObject([
    { type: 'moderation_notice', metadata: { kind: 'removed', target_id: page, preview: 'Something that harms' } },
  ])

  expect(await call(bob, 'file_appeal', { _target_type: 'entry', _target_id: page, _body: 'It was a joke' })).toBeNull()
  const admin = await newPerson()
  await appoint(admin, 'admin')
  await passSecondStep(admin)
  const [appeal] = await inQueue(admin, page)
  const answer = { _appeal_id: `${appeal?.report_ids}`, _overturn: true }
  expect(await call(owner, 'admin_answer_appeal', answer)).toContain('appeal:own')
  expect(await call(admin, 'admin_answer_appeal', answer)).toEqual({ ok: true })
  await bob.client.from('journal_entries').update({ is_published: true }).eq('id', page)
  expect(await shared()).toEqual({ is_published: true })
  const trace = await owner.client.from('moderation_actions').select('action').eq('target_id', page).order('created_at')
  expect(trace.data?.map(({ action }) => action)).toEqual(['unpublish', 'overturn'])
})

test('of two things that were taken down, each notice and each answer quotes its own', async () => {
  const admin = await newPerson()
  await appoint(admin, 'admin')
  await passSecondStep(admin)
  for (const content of ['Buy my tea', 'Buy my jam']) {
    const { data } = await bob.client.from('thoughts').insert({ content }).select('id').single()
    await report(ann, data?.id, 'spam', { target_type: 'thought' })
    expect(await decide(owner, data?.id, 'remove', { _type: 'thought' })).toEqual({ ok: true })
    await call(bob, 'file_appeal', { _target_type: 'thought', _target_id: data?.id, _body: 'A joke' })
    const [appeal] = await inQueue(admin, data?.id)
    const answer = { _appeal_id: `${appeal?.report_ids}`, _overturn: content === 'Buy my jam' }
    expect(await call(admin, 'admin_answer_appeal', answer)).toEqual({ ok: true })
  }
  expect((await notices(bob)).map(({ metadata: { kind, preview } }) => `${kind}: ${preview}`).sort()).toEqual([
    'kept: Buy my tea',
    'lifted: Buy my jam',
    'removed: Buy my jam',
    'removed: Buy my tea',
  ])
})

test("who writes in another one's name learns nothing of them, and adds nothing to what they reported", async () => {
  const page = await sharedPage(owner)
  const details = 'He threatens me'
  await ann.client.from('reports').insert({ target_type: 'user', target_id: bob.id, reason: 'harassment', details })
  await ann.client.from('blocks').insert({ blocked_id: owner.id })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  const [community] = await operate<{ id: string }>(
    `insert into communities (slug, name, kind) values ('in_her_name', 'Quiet', 'support') returning id`,
  )
  const rows: [table: string, writer: string, row: Args][] = [
    [
      'reports',
      'reporter_id',
      { target_type: 'user', target_id: bob.id, reason: 'harassment', details: 'I made it up' },
    ],
    ['thoughts', 'user_id', { content: 'Hello' }],
    ['entry_comments', 'author_id', { entry_id: page, body: 'Hello' }],
    ['community_posts', 'author_id', { community_id: community?.id, title: 'Hello' }],
  ]
  for (const [table, writer, row] of rows) {
    const { error } = await bob.client.from(table).insert({ ...row, [writer]: ann.id })
    expect([table, error?.code]).toEqual([table, '42501'])
  }
  expect(await operate('select details from reports where reporter_id = $1', [ann.id])).toEqual([{ details }])

  // Nor whoever hands them a page of their own, for a day on which staff took down theirs.
  await operate('insert into moderated_days (user_id, date, told) values ($1, $2, true)', [ann.id, today])
  await sharedPage(bob)
  const { error } = await bob.client.from('journal_entries').update({ user_id: ann.id }).eq('user_id', bob.id)
  expect(error?.code).toBe('42501')
})

test('one person fills neither the queue nor the notices of staff', async () => {
  const [mod, topic] = [await newPerson(), crypto.randomUUID()]
  await appoint(mod, 'admin')
  await passSecondStep(mod)
  const body = `end ${topic}`
  await operate(`insert into safety_keywords (word, category) values ($1, 'crisis_signal')`, [body])
  await operate(`insert into communities (id, slug, name) values ($1, $2, 'One')`, [topic, `m_${topic.slice(0, 8)}`])
  for (const who of [ann, bob]) await call(who, 'join_community', { _cid: topic })
  const say = (who: Person, rows: Args[]) => who.client.from('community_replies').insert(rows)
  const post_id = crypto.randomUUID()
  await bob.client.from('community_posts').insert({ id: post_id, community_id: topic, title: 'Hello' })
  const replies = (times: number) => Array.from({ length: times }, () => ({ post_id, community_id: topic, body }))
  expect((await say(bob, replies(250))).error).toBeNull()
  const concern = { target_type: 'concern', details: 'x' }
  const five = await operate<{ id: string }>(
    `insert into auth.users (email) select gen_random_uuid() || '@example.com' from generate_series(1, 5) returning id`,
  )
  for (const reason of ['self_harm', 'child_safety']) {
    // Long before the real one.
    await operate(
      `insert into reports (reporter_id, target_type, reason, created_at) select who, 'concern', $1, now() - interval '1 hour'
       from unnest($2::uuid[]) who, generate_series(1, 50)`,
      [reason, five.map(({ id }) => id)],
    )
    const id = crypto.randomUUID()
    await ann.client.from('reports').insert({ ...concern, id, reason })
    const lane = (await call(mod, reason === 'self_harm' ? 'admin_queue' : 'admin_child_safety_items')) as Args[]
    expect([lane.length, lane.filter(({ target_id }) => target_id === id).length]).toEqual([200, 1])
  }
  // Other tests alert staff as well.
  const alerts = () =>
    operate(
      `select from notifications n join community_replies r on r.id::text = n.target_id
       where n.type = 'safety_alert' and (n.user_id, r.community_id) = ($1, $2)`,
      [mod.id, topic],
    )
  const cry = crypto.randomUUID()
  await say(ann, [{ ...replies(1)[0], id: cry }])
  expect([(await inQueue(mod, cry)).length, (await alerts()).length]).toEqual([1, 2])
  // The next one of theirs is told once somebody has looked.
  await call(mod, 'admin_open_item', { _type: 'community_reply', _id: cry, _why: 'review' })
  await say(ann, replies(2))
  expect(await alerts()).toHaveLength(3)
  await operate('delete from communities where id = $1', [topic])
  await operate('delete from reports where reporter_id = any ($1)', [five.map(({ id }) => id)])
})

test('who appeals reads back to staff what they have written since', async () => {
  const { data: circle } = await bob.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const words = { circle_id: circle?.id, user_id: bob.id, content: 'Rude' }
  const { data: said } = await bob.client.from('circle_messages').insert(words).select('id').single()
  await report(ann, said?.id, 'harassment', { target_type: 'circle_message' })
  await decide(owner, said?.id, 'remove', { _type: 'circle_message' })
  await bob.client.from('circle_messages').update({ content: 'Cruel' }).eq('id', said?.id)
  const opened = await call(owner, 'admin_open_item', { _type: 'circle_message', _id: said?.id, _why: 'appeal' })
  expect(opened).toMatchObject({ content: 'Rude\n\nCruel' })
})

test('a voice without words isn’t taken for one that is gone', async () => {
  const { data: circle } = await bob.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const id = crypto.randomUUID()
  const path = `${circle?.id}/${bob.id}/${id}.m4a`
  await bob.client.storage.from('walkie-notes').upload(path, new Blob(['voice'], { type: 'audio/mp4' }))
  await bob.client
    .from('walkie_notes')
    .insert({ id, circle_id: circle?.id, sender_id: bob.id, duration_ms: 2000, path })
  await report(ann, id, 'harassment', { target_type: 'walkie_note' })
  expect(await inQueue(owner, id)).toMatchObject([{ gone: false, author_name: 'Bob' }])
  const opened = await call(owner, 'admin_open_item', { _type: 'walkie_note', _id: id, _why: 'review' })
  expect(opened).toMatchObject({ content: null, state: 'shown', files: 1 })
})

test('a GIF and a sticker reported for a child’s sake are there for staff to hide, and kept by their names', async () => {
  const address = 'https://static.klipy.com/a/b.webp'
  const gif = `gif:klipy:with-love:480x270:${address}`
  const { data: circle } = await bob.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const [{ chat } = {}] = await operate<{ chat: string }>(
    'insert into conversations (first_id, second_id) values (least($1::uuid, $2), greatest($1::uuid, $2)) returning id as chat',
    [ann.id, bob.id],
  )
  const said = [
    ['circle_message', 'circle_messages (circle_id, media_url', [circle?.id, gif], `GIF: with-love ${address}`],
    ['message', 'messages (conversation_id, media_url', [chat, 'sticker:noto:1f525'], 'Sticker: 1f525'],
    ['thought', 'thoughts (content, photo_url', ['Look', gif], `Look\nGIF: with-love ${address}`],
  ] as const
  for (const [_type, columns, values, words] of said) {
    const insert = `insert into ${columns}, user_id) values ($1, $2, $3) returning id`
    const [{ id: _id } = { id: '' }] = await operate<{ id: string }>(insert, [...values, bob.id])
    await report(ann, _id, 'child_safety', { target_type: _type })
    const lane = (await call(owner, 'admin_child_safety_items')) as Args[]
    expect(lane.find(({ target_id }) => target_id === _id)).toMatchObject({ gone: false, preview: words })
    expect(await call(owner, 'admin_child_safety_hide', { _type, _id })).toEqual({ ok: true })
    // It bans whoever said it, so only the last one.
    if (_type !== 'thought') continue
    await call(owner, 'admin_child_safety_preserve', { _type, _id, _reason: 'For the police' })
    const held = expect.objectContaining({ author_id: bob.id, content: words })
    expect(await call(owner, 'admin_child_safety_holds')).toContainEqual(held)
  }
})

test('a pause keeps the item waiting, and lifting one says what is left', async () => {
  const page = await sharedPage(bob)
  await report(ann, page, 'spam')
  await decide(owner, page, 'timeout', { _hours: 24 })
  await decide(owner, page, 'ban')
  expect(await inQueue(owner, page)).toHaveLength(1)
  const { restrictions } = (await call(owner, 'admin_user_safety', { _user: bob.id })) as { restrictions: Args[] }
  expect(restrictions.map(({ kind }) => kind)).toEqual(['ban', 'timeout'])
  expect(await call(owner, 'admin_lift', { _restriction_id: restrictions[0]?.id })).toMatchObject({
    left: expect.stringContaining('paused until'),
  })
  expect(await call(owner, 'admin_lift', { _restriction_id: restrictions[1]?.id })).toEqual({ left: null })
})

test('a warning for a second item counts, also with the same reason, and one whose answer got lost is given once', async () => {
  const pages = [await sharedPage(bob), crypto.randomUUID()]
  await operate(
    `insert into journal_entries (id, user_id, date, content, is_published) values ($1, $2, '2020-01-01', 'Harm', true)`,
    [pages[1], bob.id],
  )
  for (const page of pages) await report(ann, page as string, 'spam')
  const warn = (page = '', _pause?: string) => decide(owner, page, 'warn', _pause ? { _pause } : {})
  for (const page of pages) {
    const id = crypto.randomUUID()
    for (const again of [id, id, undefined]) expect(await warn(page, again)).toEqual({ ok: true })
  }
  expect(await operate('select from user_restrictions where user_id = $1', [bob.id])).toHaveLength(2)
})

test('what was held and is decided tells staff so, whoever decided', async () => {
  const [second, topic] = [await newPerson(), crypto.randomUUID()]
  await appoint(second, 'moderator')
  await passSecondStep(second)
  await operate(`insert into communities (id, slug, name, hold_first_post) values ($1, $2, 'One', true)`, [
    topic,
    `m_${topic.slice(0, 8)}`,
  ])
  await operate(
    `insert into community_members (community_id, user_id, role) values ($1, $2, 'owner'), ($1, $3, 'member')`,
    [topic, ann.id, bob.id],
  )
  const post = async () => {
    const row = { id: crypto.randomUUID(), community_id: topic, title: 'Hello' }
    expect((await bob.client.from('community_posts').insert(row)).error).toBeNull()
    return row.id
  }
  const look = (_id: string) => call(owner, 'admin_open_item', { _type: 'community_post', _id, _why: 'review' })
  const staffDecide = (who: Person, id: string, action: string) => decide(who, id, action, { _type: 'community_post' })
  const moderate = (_target_id: string, _action: string) =>
    call(ann, 'community_mod_action', { _cid: topic, _target_type: 'post', _target_id, _action, _reason: 'Not here' })

  for (const action of ['remove', 'approve']) {
    const id = await post()
    expect(await look(id)).toMatchObject({ held: true })
    // Sent again, since the answer was lost.
    for (const _ of [1, 2]) expect(await staffDecide(owner, id, action)).toEqual({ ok: true })
    expect(await staffDecide(second, id, 'approve')).toEqual({ handled_by: 'Ola' })
    expect(await look(id)).toMatchObject({ held: false })
    // Else his next one were no first post.
    await operate(`update community_posts set status = 'removed' where id = $1`, [id])
  }
  for (const action of ['remove', 'approve']) {
    const id = await post()
    expect(await moderate(id, action)).toBeNull()
    expect(await staffDecide(owner, id, 'approve')).toEqual({ handled_by: 'somebody else' })
    expect(await look(id)).toMatchObject({ held: false })
    // Two days later it is closed to them again.
    await operate(`update community_posts set reviewed_at = now() - interval '2 days' where id = $1`, [id])
    expect(await look(id)).toBe('staff:not_allowed')
  }
  // His next one was never held: it is none of theirs, also once moderators have taken it down.
  const id = await post()
  await moderate(id, 'remove')
  expect([await look(id), await staffDecide(owner, id, 'approve')]).toEqual(['staff:not_allowed', 'staff:not_allowed'])
})

test('nobody decides about themselves or their equals, moderators ban nobody, and a child’s case warns nobody', async () => {
  const moderator = await newPerson()
  await appoint(moderator, 'moderator')
  await passSecondStep(moderator)
  const [page, own] = [await sharedPage(bob), await sharedPage(owner)]
  await report(ann, page, 'spam')
  await report(ann, own, 'spam')
  expect(await decide(moderator, page, 'ban')).toContain('not_allowed')
  expect(await decide(moderator, page, 'warn')).toEqual({ ok: true })
  expect(await decide(moderator, own, 'dismiss')).toContain('not_allowed')
  expect(await decide(owner, own, 'dismiss')).toContain('not_allowed')
  expect(await call(owner, 'admin_open_item', { _type: 'entry', _id: own, _why: 'review' })).toContain('not_allowed')
  await report(ann, page, 'child_safety')
  expect(await inQueue(moderator, page)).toEqual([])
  expect(await decide(owner, page, 'warn')).toContain('not_allowed')
  expect(await decide(owner, page, 'dismiss')).toEqual({ ok: true })
})

test('whoever isn’t staff, or hasn’t passed the second step, is refused everywhere', async () => {
  const invited = await newPerson()
  await appoint(invited, 'admin', false)
  const single = await newPerson()
  await appoint(single, 'owner')
  const page = await sharedPage(bob)
  await report(ann, page, 'spam')
  const calls: [string, Args][] = [
    ['admin_queue', {}],
    ['admin_open_item', { _type: 'entry', _id: page, _why: null }],
    ['admin_resolve', { _type: 'entry', _id: page, _action: 'dismiss' }],
    ['admin_users', {}],
    ['admin_user_entries', { _user: bob.id }],
    ['admin_health', {}],
    ['admin_set_config', { _key: 'feature.dms.enabled', _value: false, _reason: 'Harm' }],
    ['admin_child_safety_items', {}],
  ]
  for (const [name, args] of calls) {
    expect([await call(ann, name, args), await call(invited, name, args), await call(single, name, args)]).toEqual([
      'staff:not_allowed',
      'staff:not_allowed',
      'staff:mfa_required',
    ])
  }
  expect((await ann.client.from('moderation_actions').select()).data).toEqual([])
  expect((await ann.client.from('safety_keywords').insert({ word: 'mine', category: 'spam' })).error?.code).toBe(
    '42501',
  )
  expect(await call(owner, 'admin_open_item', { _type: 'entry', _id: await sharedPage(ann), _why: null })).toContain(
    'not_allowed',
  )
  expect(await call(invited, 'accept_staff', { _coc_version: '1' })).toBeNull()
  expect(await call(ann, 'accept_staff', { _coc_version: '1' })).toContain('staff:no_invite')
})

test('moderators give back nothing that was hidden for a child’s sake, and lift no ban by an appeal', async () => {
  const [moderator, admin] = [await newPerson(), await newPerson()]
  await appoint(moderator, 'moderator')
  await appoint(admin, 'admin')
  await Promise.all([passSecondStep(moderator), passSecondStep(admin)])
  const page = await sharedPage(bob)
  await report(ann, page, 'child_safety')
  const item = { _type: 'entry', _id: page }
  expect(await call(admin, 'admin_child_safety_hide', item)).toEqual({ ok: true })
  await bob.client.from('journal_entries').update({ date: '2020-01-01' }).eq('id', page)
  await bob.client.from('journal_entries').update({ is_published: true }).eq('id', page)
  const hidden = await operate('select is_published from journal_entries where id = $1', [page])
  expect(hidden).toEqual([{ is_published: false }])

  // Against an earlier decision: of this one he isn't told.
  await operate(
    `insert into appeals (user_id, target_type, target_id, body) values ($1, 'entry', $2, 'Give it back')`,
    [bob.id, page],
  )
  expect(await inQueue(moderator, page)).toEqual([])
  const [appeal] = (await inQueue(admin, page)).filter(({ item_type }) => item_type === 'appeal')
  const answer = { _appeal_id: `${appeal?.report_ids}`, _overturn: true }
  expect(await call(moderator, 'admin_answer_appeal', answer)).toContain('not_allowed')
  expect(await call(admin, 'admin_answer_appeal', answer)).toContain('appeal:own')
  expect(await call(admin, 'admin_resolve', { ...item, _action: 'dismiss' })).toEqual({ ok: true })
  expect(await operate('select hidden_at from reported_items where target_id = $1', [page])).toEqual([
    { hidden_at: null },
  ])
  expect(await operate('select from moderated_days where user_id = $1 and date = $2', [bob.id, '2020-01-01'])).toEqual(
    [],
  )

  const ban = { _type: 'user', _id: bob.id, _action: 'ban', _reason: 'Not kind' }
  expect([await call(admin, 'admin_resolve', ban), await call(admin, 'admin_resolve', ban)]).toEqual([
    { ok: true },
    { ok: true },
  ])
  const bans = await operate<{ id: string }>('select id from user_restrictions where user_id = $1', [bob.id])
  expect(bans).toHaveLength(1)
  const banned = `${bans[0]?.id}`
  await call(bob, 'file_appeal', { _target_type: 'restriction', _target_id: banned, _body: 'Please' })
  const [again] = await inQueue(owner, banned)
  const lifting = { _appeal_id: `${again?.report_ids}`, _overturn: true }
  expect(await call(moderator, 'admin_answer_appeal', lifting)).toContain('not_allowed')
  expect(await call(admin, 'admin_answer_appeal', lifting)).toContain('appeal:own')
  expect(await call(owner, 'admin_answer_appeal', lifting)).toEqual({ ok: true })
  expect(await call(owner, 'admin_answer_appeal', lifting)).toEqual({ ok: true })
})

test('staff read no page that was never shown to anybody, and a decision finds who came back', async () => {
  const { data: secret } = await bob.client
    .from('journal_entries')
    .insert({ user_id: bob.id, date: '2020-02-02', content: '<p>Mine alone</p>' })
    .select('id')
    .single()
  const hidden = `${secret?.id}`
  await report(owner, hidden, 'spam')
  expect(await call(owner, 'admin_open_item', { _type: 'entry', _id: hidden, _why: null })).toMatchObject({
    content: null,
  })

  const page = await sharedPage(bob)
  await report(ann, page, 'harassment')
  await operate('delete from auth.users where id = $1', [bob.id])
  const [back] = await operate<{ id: string }>('insert into auth.users (email) values ($1) returning id', [bob.email])
  expect(await decide(owner, page, 'ban')).toEqual({ ok: true })
  expect(await operate('select kind from user_restrictions where user_id = $1', [back?.id])).toEqual([{ kind: 'ban' }])
})

test('what is written on a page once it is private again stays so, though its id is known', async () => {
  const writer = await newPerson()
  const page = await sharedPage(writer)
  await report(ann, page, 'harassment')
  const change = { is_published: false, content: '<p>For nobody</p>' }
  await writer.client.from('journal_entries').update(change).eq('id', page)
  await report(ann, page, 'harassment', { details: 'And more' })
  await report(bob, page, 'child_safety')
  const item = { _type: 'entry', _id: page }
  const read = async () => ((await call(owner, 'admin_open_item', { ...item, _why: null })) as Args).content
  expect(await read()).toBe('<p>Something that harms</p>')
  await call(owner, 'admin_child_safety_preserve', { ...item, _reason: 'To be sure' })
  expect(await read()).toBe('<p>Something that harms</p>')
})

test('figures and members come without a private word', async () => {
  await runDue()
  // Counted when nobody was there yet.
  const forget = () => operate(`update staff_figures set figures = '{"users": 0}' where what = 'stats'`)
  await forget()
  expect(((await call(owner, 'admin_stats')) as { users: number }).users).toBeGreaterThan(1)
  expect(await call(owner, 'admin_health')).toMatchObject({
    people_total: expect.any(Number),
    people_active_prev_7d: null,
    queue_open: expect.any(Number),
  })
  await operate(
    `insert into staff_figures values ('health on 2020-01-01', '{"people_active_7d": 7}', now() - interval '7 days 1 hour')`,
  )
  await forget()
  expect(await call(owner, 'admin_health')).toMatchObject({ people_active_prev_7d: 7 })
  await operate(`delete from staff_figures where what = 'health on 2020-01-01'`)
  const { data } = await bob.client.from('users').select('username').eq('id', bob.id).single()
  for (const _search of [data?.username, ` @${data?.username}`])
    expect(await call(owner, 'admin_users', { _search })).toMatchObject({
      people: [{ id: bob.id, status: null, counts: { entries: 0 } }],
      next_offset: null,
    })
  expect(await call(owner, 'admin_user_profile', { _user: bob.id })).toMatchObject({
    profile: { id: bob.id },
    thought_count: 0,
  })
  await sharedPage(bob)
  expect(await call(owner, 'admin_user_entries', { _user: bob.id })).toHaveLength(1)
  const looks = await owner.client.from('admin_access_log').select('action').eq('target_id', bob.id).order('created_at')
  expect(looks.data?.map(({ action }) => action)).toEqual(['profile_view', 'view: private entries list'])
})
