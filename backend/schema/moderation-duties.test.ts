import { type Backend, newPerson, operate, type Person, startBackend, whileHeld } from '../testing'
import { appoint, passSecondStep } from './trial/staff'

// Who else is staff decides here: a backend of its own has only those of a test.
let backend: Backend
let ann: Person
let bob: Person
let owner: Person
beforeAll(async () => {
  backend = await startBackend()
  process.env.BACKEND_URL = backend.url
})
afterAll(() => backend?.stop())
beforeEach(async () => {
  await operate('delete from staff')
  ;[ann, bob, owner] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob'), staff('owner')])
})

type Args = Record<string, unknown>
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
async function staff(role: string): Promise<Person> {
  const who = await newPerson(undefined, role)
  await appoint(who, role)
  await passSecondStep(who)
  return who
}
const today = new Date().toISOString().slice(0, 10)
async function sharedPage(who: Person) {
  const row = { user_id: who.id, date: today, content: '<p>Harm</p>', is_published: true }
  return (await who.client.from('journal_entries').insert(row).select('id').single()).data?.id as string
}
const report = (target_type: string, target_id: string, reason: string) =>
  ann.client.from('reports').insert({ reporter_id: ann.id, target_type, target_id, reason })
const decide = (who: Person, _type: string, _id: string, _action: string) =>
  call(who, 'admin_resolve', { _type, _id, _action, _reason: 'Not kind' })
const rowOf = async (who: Person, id: string) =>
  ((await call(who, 'admin_queue')) as Args[]).find(({ target_id }) => target_id === id)
const holdOf = async (who: Person, author: Person) =>
  ((await call(who, 'admin_child_safety_holds')) as Args[]).find(({ author_id }) => author_id === author.id)?.id
const answer = (who: Person, row: Args | undefined, _overturn = true) =>
  call(who, 'admin_answer_appeal', { _appeal_id: `${row?.report_ids}`, _overturn })

test('who decided answers an appeal only where nobody else may, and the queue says whose turn it is', async () => {
  const moderator = await staff('moderator')
  await decide(owner, 'user', bob.id, 'ban')
  const [ban] = await operate<{ id: string }>('select id from user_restrictions where user_id = $1', [bob.id])
  const id = `${ban?.id}`
  await call(bob, 'file_appeal', { _target_type: 'restriction', _target_id: id, _body: 'Please' })
  expect([(await rowOf(moderator, id))?.left_to, (await rowOf(owner, id))?.left_to]).toEqual(['admins', null])
  const item = { _type: 'restriction', _id: id, _why: 'appeal' }
  expect(await call(moderator, 'admin_open_item', item)).toMatchObject({ left_to: 'admins' })

  const admin = await staff('admin')
  expect((await rowOf(owner, id))?.left_to).toBe('somebody else')
  expect(await answer(owner, await rowOf(owner, id))).toContain('appeal:own')
  await operate('delete from staff where user_id = $1', [admin.id])
  expect(await answer(owner, await rowOf(owner, id))).toEqual({ ok: true })
})

test('lifting a ban ends the appeal against it, and a later one is never told that it was kept', async () => {
  const other = await staff('owner')
  const notices = async () => {
    const { data } = await bob.client.from('notifications').select('metadata').eq('type', 'restriction_notice')
    return data?.map(({ metadata }) => metadata.kind).sort()
  }
  const ban = async () => {
    await decide(owner, 'user', bob.id, 'ban')
    const [laid] = await operate<{ id: string }>(
      'select id from user_restrictions where user_id = $1 and lifted_at is null',
      [bob.id],
    )
    const appeal = () =>
      call(bob, 'file_appeal', { _target_type: 'restriction', _target_id: laid?.id, _body: 'Please' })
    await appeal()
    return { id: `${laid?.id}`, appeal, lift: () => call(owner, 'admin_lift', { _restriction_id: laid?.id }) }
  }
  const first = await ban()
  expect([await first.lift(), await rowOf(other, first.id), await notices()]).toEqual([
    { left: null },
    undefined,
    ['ban', 'lifted'],
  ])
  await first.appeal()
  expect(await answer(other, await rowOf(other, first.id), false)).toEqual({ ok: true, over: true })
  expect(await notices()).toEqual(['ban', 'lifted'])

  // Somebody answers at the same moment: neither waits for the other forever.
  const second = await ban()
  const asked = await rowOf(other, second.id)
  const told = await whileHeld('select from appeals where user_id = $1 for update', [bob.id], () =>
    Promise.all([second.lift(), answer(other, asked)]),
  )
  expect(told).toEqual([{ left: null }, expect.any(Object)])
})

test('about an owner another owner decides, and never the one it is about', async () => {
  const admin = await staff('admin')
  await report('user', owner.id, 'harassment')
  const turns = async (...people: Person[]) =>
    Promise.all(people.map(async (who) => (await rowOf(who, owner.id))?.left_to))
  expect(await turns(owner, admin)).toEqual(['nobody', 'nobody'])
  const second = await staff('owner')
  expect(await turns(owner, admin, second)).toEqual(['another owner', 'another owner', null])
  for (const who of [owner, admin]) expect(await decide(who, 'user', owner.id, 'dismiss')).toContain('not_allowed')
  expect(await call(second, 'admin_user_entries', { _user: owner.id })).toContain('not_allowed')
  const { left_to } = (await call(admin, 'admin_user_safety', { _user: owner.id })) as Args
  expect(left_to).toBe('another owner')
  expect(await decide(second, 'user', owner.id, 'dismiss')).toEqual({ ok: true })
})

test('what was preserved for a child’s sake is undone in no queue, and its author isn’t told from elsewhere', async () => {
  const page = await sharedPage(bob)
  await report('entry', page, 'child_safety')
  const safety = () => call(owner, 'admin_user_safety', { _user: bob.id })
  expect(await safety()).toMatchObject({ child_case: true })
  expect(await decide(owner, 'user', bob.id, 'ban')).toContain('staff:child_case')
  await report('user', bob.id, 'spam')
  const account = { _type: 'user', _id: bob.id, _why: null }
  expect(await call(owner, 'admin_open_item', account)).toMatchObject({ child_case: true, preserved: false })
  const item = { _type: 'entry', _id: page }
  await call(owner, 'admin_child_safety_preserve', { ...item, _reason: 'For the police' })
  expect(await decide(owner, 'entry', page, 'dismiss')).toContain('staff:preserved')
  expect(await call(owner, 'admin_open_item', { ...item, _why: null })).toMatchObject({ preserved: true })

  // Neither by an appeal against an earlier removal of the page nor against the ban.
  await operate(
    `insert into appeals (user_id, target_type, target_id, body) values ($1, 'entry', $2, 'Give it back')`,
    [bob.id, page],
  )
  const [ban] = await operate<{ id: string }>('select id from user_restrictions where user_id = $1', [bob.id])
  for (const [_target_type, _target_id] of [
    ['entry', page],
    ['restriction', ban?.id],
  ]) {
    await call(bob, 'file_appeal', { _target_type, _target_id, _body: 'Give it back' })
    const waiting = ((await call(owner, 'admin_queue')) as Args[]).find(
      (row) => row.item_type === 'appeal' && row.target_id === _target_id,
    )
    expect(await answer(owner, waiting)).toContain('staff:preserved')
  }
  expect(await call(owner, 'admin_lift', { _restriction_id: ban?.id })).toContain('staff:preserved')
  expect(
    await operate('select from notifications where user_id = $1 and type <> $2', [bob.id, 'badge_earned']),
  ).toEqual([])

  const [hold] = (await call(owner, 'admin_child_safety_holds')) as Args[]
  await call(owner, 'admin_child_safety_filed', { _hold: hold?.id, _report: '12345' })
  expect(await safety()).toMatchObject({ child_case: false })
  expect(await decide(owner, 'user', bob.id, 'warn')).toEqual({ ok: true })
})

test('a decision that was changed counts no more, and frees the day also when its page was deleted', async () => {
  const page = await sharedPage(bob)
  await report('entry', page, 'harassment')
  await decide(owner, 'entry', page, 'unpublish')
  await bob.client.from('journal_entries').delete().eq('id', page)
  const upheld = async () => {
    const opened = await call(owner, 'admin_open_item', { _type: 'entry', _id: page, _why: 'appeal' })
    return (opened as Args).upheld
  }
  expect(await upheld()).toBe(1)
  await call(bob, 'file_appeal', { _target_type: 'entry', _target_id: page, _body: 'A joke' })
  expect(await answer(owner, await rowOf(owner, page))).toEqual({ ok: true })
  expect(await upheld()).toBe(0)
  const again = await sharedPage(bob)
  const { data } = await bob.client.from('journal_entries').select('is_published').eq('id', again).single()
  expect(data).toEqual({ is_published: true })
})

test('a reported picture stays its owner’s to take away, and staff keep a copy that nobody else opens', async () => {
  const path = `${bob.id}/1.png`
  const files = bob.client.storage.from('avatars')
  const wear = async (bytes: string) => {
    expect((await files.upload(path, new Blob([bytes], { type: 'image/png' }))).error).toBeNull()
    await bob.client
      .from('users')
      .update({ avatar_url: `avatars/${path}` })
      .eq('id', bob.id)
  }
  const isOpen = async (bucket = 'avatars', name = path) =>
    (await fetch(ann.client.storage.from(bucket).getPublicUrl(name).data.publicUrl)).ok
  await wear('first')
  await report('user', bob.id, 'child_safety')
  expect(await isOpen()).toBe(true)
  await bob.client.from('users').update({ avatar_url: null }).eq('id', bob.id)
  expect(await isOpen()).toBe(false)

  await wear('second')
  await call(owner, 'admin_child_safety_preserve', { _type: 'user', _id: bob.id, _reason: 'For the police' })
  const { data } = await ann.client.from('users').select('avatar_url').eq('id', bob.id).single()
  expect([data, await isOpen()]).toEqual([{ avatar_url: null }, false])
  const held = (await call(owner, 'admin_child_safety_holds')) as {
    author_id: string
    media: string[]
    copies: number
  }[]
  const { media = [], copies } = held.find(({ author_id }) => author_id === bob.id) ?? {}
  expect([media.length, copies]).toEqual([2, 2])
  for (const place of media) {
    const name = place.replace('kept-files/', '')
    expect([await isOpen('kept-files', name), (await files.download(name)).data]).toEqual([false, null])
    // With the backend's own key the bytes are there.
    const kept = await operate('select version from storage.objects where bucket_id = $1 and name = $2', [
      'kept-files',
      name,
    ])
    const loose = await operate('select from storage.loose_files where version = $1', [kept[0]?.version])
    expect([kept.length, loose.length]).toEqual([1, 0])
  }
})

test('where files are copied by requests, a copy takes a reported picture’s place once it is there', async () => {
  await operate('alter function storage.copy_file rename to copy_file_here')
  const place = `avatars/${bob.id}/1.png`
  await bob.client.storage.from('avatars').upload(`${bob.id}/1.png`, new Blob(['1'], { type: 'image/png' }))
  await bob.client.from('users').update({ avatar_url: place }).eq('id', bob.id)
  await report('user', bob.id, 'harassment')
  const held = async () => {
    const rows = await operate<{ path: string }>('select path from held_files where target_id = $1', [bob.id])
    return rows.map(({ path }) => path)
  }
  const copied = () =>
    operate(`set local role service_role; select file_copied('${place}', 'kept-files/v1/${bob.id}/1.png')`)
  expect(await held()).toEqual([place])
  await expect(copied()).rejects.toThrow('file:not_copied')
  await operate('alter function storage.copy_file_here rename to copy_file')
  await operate('select storage.copy_file($1, $2, $3, $4)', [
    'avatars',
    `${bob.id}/1.png`,
    'kept-files',
    `v1/${bob.id}/1.png`,
  ])
  await copied()
  await copied()
  expect(await held()).toEqual([`kept-files/v1/${bob.id}/1.png`])
  expect((await bob.client.storage.from('avatars').remove([`${bob.id}/1.png`])).data).toHaveLength(1)
  expect((await ann.client.rpc('file_copied', { _path: place, _copy: place })).error?.code).toBe('42501')
})

test('of a picture that is replaced while it is reported, staff keep the new one', async () => {
  const files = bob.client.storage.from('avatars')
  const [old, next] = [`${bob.id}/1.png`, `${bob.id}/2.png`]
  for (const path of [old, next]) await files.upload(path, new Blob([path], { type: 'image/png' }))
  const wear = (path: string) => `update accounts set avatar_url = 'avatars/${path}' where id = '${bob.id}'`
  await operate(wear(old))
  const replacing = operate(`do $$ begin ${wear(next)}; perform pg_sleep(0.5); end $$`)
  await new Promise((done) => setTimeout(done, 150))
  await report('user', bob.id, 'harassment')
  await replacing
  const kept = await operate(
    `select o.name from reported_items, unnest(files) file left join storage.objects o on o.bucket_id || '/' || o.name = file
     where target_id = $1`,
    [bob.id],
  )
  expect(kept).toEqual([{ name: expect.stringContaining(next) }])
})

test('raid mode is turned on once, also when its answer got lost, and no moderator draws it out', async () => {
  const moderator = await staff('moderator')
  const turnOn = (_reason: string) =>
    call(moderator, 'admin_set_config', { _key: 'safety.raid_mode', _value: { on: true, hours: 24 }, _reason })
  expect([await turnOn('Many came'), await turnOn('Many came')]).toEqual([null, null])
  expect(await turnOn('Still many')).toContain('raid:moderator_cannot')
  await operate("delete from app_config where key = 'safety.raid_mode'")
  const told = await operate('select from notifications where user_id = $1 and type = $2', [owner.id, 'safety_alert'])
  expect(told).toHaveLength(1)
})

test('in a pause nobody is staff: nothing is told to them or waits for them, until it ends', async () => {
  const admin = await staff('admin')
  const mine = async () => [(await call(admin, 'my_staff')) !== null, Array.isArray(await call(admin, 'admin_queue'))]
  await decide(owner, 'user', bob.id, 'ban')
  const [ban] = await operate<{ id: string }>('select id from user_restrictions where user_id = $1', [bob.id])
  await call(bob, 'file_appeal', { _target_type: 'restriction', _target_id: ban?.id, _body: 'Please' })
  const turn = async () => (await rowOf(owner, `${ban?.id}`))?.left_to
  expect([await mine(), await turn()]).toEqual([[true, true], 'somebody else'])

  await decide(owner, 'user', admin.id, 'ban')
  await operate(`select private.tell_staff('thought', 'x', 'Crisis words')`)
  const told = await operate("select user_id from notifications where type = 'safety_alert' and target_id = 'x'")
  expect([await mine(), await turn(), told]).toEqual([[false, false], null, [{ user_id: owner.id }]])
  expect(await call(admin, 'admin_stats')).toBe('staff:not_allowed')
  await operate("update user_restrictions set ends_at = now() - interval '1 s' where user_id = $1", [admin.id])
  expect([await mine(), await turn()]).toEqual([[true, true], 'somebody else'])
})

test('of two owners who ban each other one stays, and for the last one, in a ban, admins decide', async () => {
  const [second, admin] = [await staff('owner'), await staff('admin')]
  // Both have been let in, and wait for the same turn.
  const answers = await whileHeld(
    `select private.take_turns('decisions about staff', '00000000-0000-0000-0000-000000000000')`,
    [],
    () => Promise.all([decide(owner, 'user', second.id, 'ban'), decide(second, 'user', owner.id, 'ban')]),
  )
  expect(answers).toEqual(expect.arrayContaining([{ ok: true }, 'staff:not_allowed']))
  const [left, banned] = answers[1] === 'staff:not_allowed' ? [owner, second] : [second, owner]
  const lift = async (who: Person) => {
    const [pause] = await operate<{ id: string }>('select id from user_restrictions where user_id = $1', [banned.id])
    return call(who, 'admin_lift', { _restriction_id: pause?.id })
  }
  expect(await lift(admin)).toBe('staff:not_allowed')
  await operate('delete from auth.users where id = $1', [left.id])
  expect(await lift(banned)).toBe('staff:not_allowed')
  expect(await lift(admin)).toEqual({ left: null })
})

test('staff neither see nor decide a child’s case about themselves, and any admin hides what an owner posted', async () => {
  const admin = await staff('admin')
  const page = await sharedPage(owner)
  const item = { _type: 'entry', _id: page }
  await report('entry', page, 'spam')
  await report('entry', page, 'child_safety')
  const seenBy = async (who: Person) => {
    const lane = ((await call(who, 'admin_child_safety_items')) as Args[]).filter(({ target_id }) => target_id === page)
    const kept = (await holdOf(who, owner)) ? [page] : []
    const log = await who.client.from('moderation_actions').select('action').eq('target_id', page)
    const looks = await who.client.from('admin_access_log').select('action').eq('target_id', page)
    const { filed } = (await call(who, 'admin_user_safety', { _user: ann.id })) as { filed: Args[] }
    return {
      reasons: (await rowOf(who, page))?.reasons,
      ids: ((await rowOf(who, page))?.report_ids as string[] | undefined)?.length,
      rows: [lane, kept, log.data, looks.data, filed].map((rows) => (rows as Args[]).length),
    }
  }
  expect(await call(admin, 'admin_open_item', { ...item, _why: null })).toMatchObject({ left_to: 'nobody' })
  expect(await call(admin, 'admin_child_safety_items')).toContainEqual(
    expect.objectContaining({ target_id: page, left_to: 'nobody' }),
  )
  expect(await call(admin, 'admin_child_safety_preserve', { ...item, _reason: 'Police' })).toBe('staff:not_allowed')
  expect(await call(admin, 'admin_child_safety_hide', item)).toEqual({ ok: true })
  expect(await seenBy(admin)).toEqual({ reasons: ['child_safety', 'spam'], ids: 2, rows: [1, 0, 1, 1, 2] })
  // Nor who reported it for whatever reason.
  const hidden = { reasons: ['spam'], ids: 0, rows: [0, 0, 0, 0, 0] }
  expect(await seenBy(owner)).toEqual(hidden)

  const second = await staff('owner')
  await call(second, 'admin_child_safety_preserve', { ...item, _reason: 'Police' })
  // Also once the ban is over: what others said stays with them.
  await operate('update user_restrictions set lifted_at = now() where user_id = $1', [owner.id])
  const hold = await holdOf(second, owner)
  const file = (who: Person) => call(who, 'admin_child_safety_filed', { _hold: hold, _report: 'none' })
  expect([await file(owner), await file(admin)]).toEqual(['child_safety:not_found', 'staff:not_allowed'])
  const closed = { ...hidden, reasons: undefined, ids: undefined }
  expect(await seenBy(owner)).toEqual(closed)
  expect([await file(second), await seenBy(owner)]).toEqual([{ ok: true }, closed])
  // With a case and without, the answer is the same.
  for (const _id of [page, owner.id, crypto.randomUUID()])
    expect(await call(owner, 'admin_child_safety_hide', { _type: 'entry', _id })).toBe('child_safety:not_reported')
})

test('nothing that staff can compare tells them of a child’s case about themselves', async () => {
  const admin = await staff('admin')
  const page = await sharedPage(bob)
  await report('entry', page, 'child_safety')
  await call(owner, 'admin_child_safety_preserve', { _type: 'entry', _id: page, _reason: 'Police' })
  await holdOf(owner, bob)
  const compared = async () => {
    const looks = await admin.client.from('admin_access_log').select('id').eq('target_type', 'kept_records')
    const { actioned_pct, median_hours_to_action } = (await call(admin, 'admin_health')) as Args
    return [looks.data?.length, actioned_pct, median_hours_to_action]
  }
  const before = await compared()
  // Taken back at once, it still stands on the screen of whoever read it.
  const [topic, post] = [crypto.randomUUID(), crypto.randomUUID()]
  await operate(`insert into communities (id, slug, name) values ($1, $2, 'One')`, [topic, `m_${topic.slice(0, 8)}`])
  await operate('insert into community_members (community_id, user_id) values ($1, $2)', [topic, admin.id])
  await admin.client.from('community_posts').insert({ id: post, community_id: topic, title: 'Write to me' })
  await admin.client.from('community_posts').update({ deleted_at: new Date().toISOString() }).eq('id', post)
  await report('community_post', post, 'child_safety')
  const inLane = async (who: Person) => JSON.stringify(await call(who, 'admin_child_safety_items')).includes(post)
  expect([await inLane(admin), await inLane(owner)]).toEqual([false, true])
  expect(await decide(owner, 'community_post', post, 'dismiss')).toEqual({ ok: true })
  expect(await compared()).toEqual(before)
})

test('preserving closes an item’s other reports, and nobody warns its author of it later', async () => {
  const page = await sharedPage(bob)
  for (const reason of ['child_safety', 'harassment', 'self_harm']) await report('entry', page, reason)
  // The second time because the answer got lost.
  for (const _reason of ['Polce', 'Police'])
    await call(owner, 'admin_child_safety_preserve', { _type: 'entry', _id: page, _reason })
  expect(await operate('select kind, reason from user_restrictions where user_id = $1', [bob.id])).toEqual([
    { kind: 'ban', reason: 'Police' },
  ])
  expect((await rowOf(owner, page))?.reasons).toEqual(['child_safety', 'self_harm'])
  await call(owner, 'admin_child_safety_filed', { _hold: await holdOf(owner, bob), _report: '12345' })
  // Whoever may hurt themselves is still looked after.
  expect((await rowOf(owner, page))?.reasons).toEqual(['self_harm'])
  expect(await call(owner, 'admin_open_item', { _type: 'entry', _id: page, _why: null })).toMatchObject({ kept: true })
  expect(await decide(owner, 'entry', page, 'warn')).toBe('staff:not_allowed')
  expect(await decide(owner, 'entry', page, 'dismiss')).toEqual({ ok: true })
})

test('a second cry for help is told on the same day, unless an unread alert stands for one that waits', async () => {
  const topic = crypto.randomUUID()
  const cry = `end ${topic}`
  await operate(`insert into safety_keywords (word, category) values ($1, 'crisis_signal')`, [cry])
  await operate(`insert into communities (id, slug, name) values ($1, $2, 'One')`, [topic, `m_${topic.slice(0, 8)}`])
  await operate(`insert into community_members (community_id, user_id, role) values ($1, $2, 'owner')`, [topic, ann.id])
  const alerts = async () => (await operate("select from notifications where type = 'safety_alert'")).length
  const write = async (who: Person) => {
    const before = await alerts()
    const id = crypto.randomUUID()
    await who.client.from('community_posts').insert({ id, community_id: topic, title: cry })
    return { id, told: (await alerts()) - before }
  }
  const between: ((who: Person, id: string) => PromiseLike<unknown>)[] = [
    (_, id) => call(owner, 'admin_open_item', { _type: 'community_post', _id: id, _why: 'review' }),
    (_, id) => decide(owner, 'community_post', id, 'approve'),
    (_, id) =>
      call(ann, 'community_mod_action', { _cid: topic, _target_type: 'post', _target_id: id, _action: 'approve' }),
    (who, id) => who.client.from('community_posts').update({ deleted_at: new Date().toISOString() }).eq('id', id),
    () => owner.client.from('notifications').update({ is_read: true }).eq('user_id', owner.id),
  ]
  for (const happens of between) {
    const who = await newPerson()
    await call(who, 'join_community', { _cid: topic })
    const first = await write(who)
    await happens(who, first.id)
    expect([first.told, (await write(who)).told, (await write(who)).told]).toEqual([1, 1, 0])
  }
  const busy = await newPerson()
  await call(busy, 'join_community', { _cid: topic })
  let told = 0
  for (let n = 0; n < 12; n++) {
    const post = await write(busy)
    told += post.told
    await decide(owner, 'community_post', post.id, 'approve')
  }
  expect(told).toBe(10)
})

test('a pause whose answer got lost is laid once, and its person reads the corrected reason', async () => {
  const admin = await staff('admin')
  const _pause = crypto.randomUUID()
  const pause = (who: Person, _reason: string, more: Args = {}) =>
    call(who, 'admin_resolve', { _type: 'user', _id: bob.id, _action: 'timeout', _hours: 24, _reason, ...more })
  expect(await pause(admin, 'Links', { _pause })).toEqual({ ok: true })
  expect(await pause(admin, 'Links to a casino', { _pause })).toEqual({ ok: true })
  const laid = () =>
    operate('select id, reason from user_restrictions where user_id = $1 order by created_at', [bob.id])
  expect(await laid()).toEqual([{ id: _pause, reason: 'Links to a casino' }])
  const notices = await bob.client.from('notifications').select('summary').eq('type', 'restriction_notice')
  expect(notices.data).toEqual([{ summary: expect.stringContaining('Links to a casino.') }])
  // Nobody changes what somebody else has decided, and an older app gives no id.
  for (const more of [{ _pause }, {}, {}]) expect(await pause(owner, 'Spam', more)).toEqual({ ok: true })
  expect(await laid()).toMatchObject([{ id: _pause, reason: 'Links to a casino' }, { reason: 'Spam' }])
})

test('of a community that all owners among the staff own together, nobody is said to decide', async () => {
  const [second, admin] = [await staff('owner'), await staff('admin')]
  const topic = crypto.randomUUID()
  await operate(`insert into communities (id, slug, name) values ($1, $2, 'One')`, [topic, `m_${topic.slice(0, 8)}`])
  await operate(
    `insert into community_members (community_id, user_id, role) values ($1, $2, 'owner'), ($1, $3, 'owner')`,
    [topic, owner.id, second.id],
  )
  await report('community', topic, 'spam')
  const turns = async () => Promise.all([owner, second, admin].map(async (who) => (await rowOf(who, topic))?.left_to))
  expect(await turns()).toEqual(['nobody', 'nobody', 'nobody'])
  await staff('owner')
  expect(await turns()).toEqual(['another owner', 'another owner', 'another owner'])
})

test('asking for a second look doesn’t tell that something was hidden for a child’s sake', async () => {
  const thought = async () =>
    (await bob.client.from('thoughts').insert({ content: 'Harm' }).select('id').single()).data?.id
  const appeal = (_target_type: string, _target_id: unknown) =>
    call(bob, 'file_appeal', { _target_type, _target_id, _body: 'Why?' })
  const hide = (_type: string, _id: unknown) => call(owner, 'admin_child_safety_hide', { _type, _id })

  const [unknown, removed] = [await thought(), await thought()]
  for (const id of [unknown, removed]) await report('thought', `${id}`, 'spam')
  expect(await decide(owner, 'thought', `${removed}`, 'remove')).toEqual({ ok: true })
  const topic = crypto.randomUUID()
  await operate(`insert into communities (id, slug, name) values ($1, $2, 'One')`, [topic, `m_${topic.slice(0, 8)}`])
  await operate('insert into community_members (community_id, user_id) values ($1, $2)', [topic, bob.id])
  const post = async (status: string) => {
    const id = crypto.randomUUID()
    await operate(`insert into community_posts (id, community_id, author_id, title) values ($1, $2, $3, 'Harm')`, [
      id,
      topic,
      bob.id,
    ])
    await operate('update community_posts set status = $2 where id = $1', [id, status])
    return id
  }
  const items = [
    ['thought', unknown, false],
    ['thought', removed, true],
    ['community_post', await post('visible'), false],
    // They see by themselves that it waits.
    ['community_post', await post('held'), true],
  ] as const
  for (const [type, id, isKnown] of items) {
    await report(type, `${id}`, 'child_safety')
    const before = await appeal(type, id)
    expect([await hide(type, id), await appeal(type, id)]).toEqual([{ ok: true }, before])
    expect(before).toBe(isKnown ? null : 'not yours')
  }
})
