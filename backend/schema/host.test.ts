import { newPerson, operate, type Person, runDue, whileHeld } from '../testing'

let ann: Person
let bob: Person
let eve: Person
let circle: string
let code: string
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(), newPerson(), newPerson()])
  await operate(
    `update accounts set display_name = initcap(who) from (values ($1::uuid, 'ann'), ($2, 'bob'), ($3, 'eve')) named (id, who) where named.id = accounts.id`,
    [ann.id, bob.id, eve.id],
  )
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  ;[circle, code] = [made.data?.id ?? '', made.data?.join_code ?? '']
  await bob.client.rpc('join_circle', { code })
})

test('the owner and admins set up the host, with what it can follow', async () => {
  const set = (who: Person, bot_slug: string, config: object) =>
    who.client
      .from('circle_bot_settings')
      .upsert(
        { circle_id: circle, bot_slug, enabled: true, config, updated_by: who.id },
        { onConflict: 'circle_id,bot_slug' },
      )
  const checkin = { time: '20:00', days: ['1', '3'], source: 'habit' }
  expect([(await set(ann, 'checkin', checkin)).error, (await set(ann, 'checkin', checkin)).error]).toEqual([null, null])
  expect([(await set(bob, 'checkin', checkin)).error?.code, (await set(bob, 'gym', {})).error?.code]).toEqual([
    '42501',
    '42501',
  ])
  await ann.client.rpc('set_circle_member_role', { _circle: circle, _user: bob.id, _role: 'admin' })
  expect((await set(bob, 'bookclub', { time: '18:00', day: '0' })).error).toBeNull()
  for (const [slug, config] of [
    ['checkin', { ...checkin, days: [] }],
    ['checkin', { ...checkin, days: '1' }],
    ['checkin', { ...checkin, source: 'x' }],
    ['gym', { time: '24:00' }],
    ['gym', { time: '08:00', day: '1' }],
    ['bookclub', { time: '18:00' }],
    ['spam', {}],
  ] as const) {
    expect([slug, config, (await set(ann, slug, config)).error?.code]).toEqual([slug, config, '23514'])
  }
  expect((await eve.client.from('circle_bot_settings').select()).data).toEqual([])
})

/** Lets the host do what is set for this moment, as if it had been set long ago. */
const post = async (slug: string, config: object = {}) => {
  await operate(
    `insert into circle_bot_settings (circle_id, bot_slug, enabled, config, updated_at)
     values ($1, $2, true, $3::jsonb || case when $3 = '{}' then '{}' else
       jsonb_build_object('time', to_char(now() at time zone 'UTC', 'HH24:MI')) end, now() - interval '1 day')
     on conflict (circle_id, bot_slug) do nothing`,
    [circle, slug, JSON.stringify(config)],
  )
  await operate(`delete from private.last_done where work = 'host posts'`)
  await runDue()
  return (await ann.client.from('circle_messages').select('content, bot_payload').order('created_at')).data ?? []
}
const today = async () =>
  (await operate<{ day: string }>(`select (now() at time zone 'UTC')::date::text as day`))[0]?.day
const days = ['0', '1', '2', '3', '4', '5', '6']

test('the daily check in names who is in, once, and is quiet once everybody is or nobody comes any more', async () => {
  const { data: habit } = await ann.client
    .from('circle_habits')
    .insert({ circle_id: circle, name: 'Walk' })
    .select('id')
    .single()
  const tick = async (who: Person) =>
    who.client.from('circle_habit_checkins').insert({ habit_id: habit?.id, user_id: who.id, local_date: await today() })
  const checkin = { source: 'habit', days }
  await tick(bob)
  const said = [
    {
      content: "Walk: who's in today? Already in: Bob.",
      bot_payload: { source: 'habit', date: await today(), habit_id: habit?.id, named: [bob.id] },
    },
  ]
  expect(await post('checkin', checkin)).toEqual(said)
  expect(await post('checkin', checkin)).toEqual(said)

  const again = () => operate('delete from host_posts where circle_id = $1', [circle])
  await again()
  await tick(ann)
  expect(await post('checkin', checkin)).toEqual(said)
  await operate('delete from circle_habit_checkins where habit_id = $1', [habit?.id])
  await operate(`update circles set created_at = now() - interval '4 days' where id = $1`, [circle])
  await again()
  expect(await post('checkin', checkin)).toEqual(said)
  await again()
  await ann.client.rpc('mark_circle_read', { _circle: circle })
  expect((await post('checkin', checkin)).at(-1)?.content).toBe("Walk: who's in today?")
})

test('whoever deletes their account is named in no post any more', async () => {
  const [cleo, dan] = [await newPerson(undefined, 'Cleo'), await newPerson(undefined, 'Dan')]
  const post = (...named: string[]) =>
    operate<{ id: string }>(
      `select private.say_in_circle($1, null, null, 'Walk: who''s in today? Already in: ' || private.names_of($2) || '.',
        jsonb_build_object('source', 'habit', 'named', $2::uuid[])) as id`,
      [circle, named],
    )
  const ids = [...(await post(cleo.id, dan.id)), ...(await post(cleo.id))].map(({ id }) => id)
  await operate('delete from auth.users where id = $1', [cleo.id])
  expect(
    await operate('select content, bot_payload from circle_messages where id = any ($1) order by created_at', [ids]),
  ).toEqual([
    { content: "Walk: who's in today? Already in: Dan.", bot_payload: { source: 'habit', named: [dan.id] } },
    { content: "Walk: who's in today?", bot_payload: { source: 'habit', named: [] } },
  ])
})

test('whoever takes their name off is called by the new one in all that the host has said', async () => {
  const says = (content: string, payload: object) =>
    operate(`select private.say_in_circle($1, null, null, $2, $3)`, [circle, content, JSON.stringify(payload)])
  await says('Welcome, Bob! Good to have you here.', { about: bob.id })
  await says('Bob shared a page of their diary.', { about: bob.id })
  await says('Reminder from Bob: call Bob', { about: bob.id, by: bob.id })
  await says("Walk: who's in today? Already in: Bob and Ann.", { source: 'habit', named: [bob.id, ann.id] })
  // Where he is only counted nothing changes, and nobody's phone hears of it.
  const counted = "Walk: who's in today? Already in: Ann and 4 others."
  await says(counted, { source: 'habit', named: [ann.id, bob.id] })
  expect((await bob.client.from('users').update({ display_name: 'R' }).eq('id', bob.id)).error).toBeNull()
  const said = await ann.client.from('circle_messages').select('content').order('created_at')
  expect(said.data?.map(({ content }) => content)).toEqual([
    'Welcome, R! Good to have you here.',
    'R shared a page of their diary.',
    'Reminder from R: call Bob',
    "Walk: who's in today? Already in: R and Ann.",
    counted,
  ])
  // One letter begins other words, too.
  await bob.client.from('users').update({ display_name: 'Rob' }).eq('id', bob.id)
  const reminder = await ann.client.from('circle_messages').select('content').like('content', 'Reminder%').single()
  expect(reminder.data?.content).toBe('Reminder from Rob: call Bob')
})

test('two who take other names at one moment are both called by them', async () => {
  const [{ id }] = (await operate<{ id: string }>(
    `select private.say_in_circle($1, null, null, 'Walk: who''s in today? Already in: Ann and Bob.',
      jsonb_build_object('source', 'habit', 'named', $2::uuid[])) as id`,
    [circle, [ann.id, bob.id]],
  )) as [{ id: string }]
  const rename = (who: Person, display_name: string) =>
    who.client.from('users').update({ display_name }).eq('id', who.id)
  await whileHeld('select id from circle_messages where id = $1 for update', [id], () =>
    Promise.all([rename(ann, 'Anna'), rename(bob, 'Rob')]),
  )
  const said = await ann.client.from('circle_messages').select('content').eq('id', id).single()
  expect(said.data?.content).toBe("Walk: who's in today? Already in: Anna and Rob.")
})

test('a template posts its line at its time, and not on the day on which it was set too late', async () => {
  await operate(
    `insert into circle_bot_settings (circle_id, bot_slug, enabled, config)
     values ($1, 'study', true, jsonb_build_object('time', to_char(now() at time zone 'UTC' - interval '5 minutes', 'HH24:MI')))`,
    [circle],
  )
  expect(await post('study')).toEqual([])
  expect(await post('gym', { time: '' })).toHaveLength(1)
})

test('who joins is welcomed by name, once, and their post goes with their account', async () => {
  await operate(`insert into circle_bot_settings (circle_id, bot_slug, enabled) values ($1, 'welcome', true)`, [circle])
  const words = async () => (await ann.client.from('circle_messages').select('content')).data?.map((row) => row.content)
  for (const _ of [1, 2]) {
    await eve.client.rpc('join_circle', { code })
    expect(await words()).toEqual(['Welcome, Eve! Good to have you here.'])
    await eve.client.from('circle_members').delete().match({ circle_id: circle, user_id: eve.id })
  }
  await operate('delete from auth.users where id = $1', [eve.id])
  expect(await words()).toEqual([])
  expect(await operate('select from host_posts where circle_id = $1', [circle])).toEqual([])
})

test('a shared page is told of once, where and while the circle may read it', async () => {
  const said = async () => (await ann.client.from('circle_messages').select('content, deleted_at')).data ?? []
  const told = async () => (await said()).filter(({ deleted_at }) => !deleted_at).length
  const share = async (date: string, is_published = true) => {
    const page = { user_id: bob.id, date, content: '<p>Hi</p>', is_published }
    await bob.client.from('journal_entries').upsert(page, { onConflict: 'user_id,date' })
    return told()
  }
  const setPrivate = (is_private: boolean) => bob.client.from('users').update({ is_private }).eq('id', bob.id)
  // A private account's pages are for the people whom it lets in.
  expect(await share('2026-03-01')).toBe(0)
  await bob.client.from('circle_diary_shares').insert({ circle_id: circle, user_id: bob.id })
  expect([await share('2026-03-02'), await share('2026-03-02')]).toEqual([1, 1])
  // Shared by a slip, taken back, and shared once more.
  expect([await share('2026-03-02', false), await share('2026-03-02')]).toEqual([0, 1])
  await bob.client.from('circle_diary_shares').delete().eq('circle_id', circle)
  expect(await told()).toBe(0)
  await setPrivate(false)
  expect(await share('2026-03-03')).toBe(1)
  await setPrivate(true)
  expect(await told()).toBe(0)
  await setPrivate(false)
  await ann.client.rpc('set_circle_size', { _circle: circle, _mode: 'group' })
  expect(await share('2026-03-04')).toBe(0)
  await ann.client.rpc('set_circle_size', { _circle: circle, _mode: 'close' })
  expect(await share('2026-03-05')).toBe(1)
  await bob.client.from('journal_entries').delete().eq('date', '2026-03-05')
  expect(await told()).toBe(0)
  // One who shares page after page is told of five times a day, with what they took back.
  expect([await share('2026-03-06'), await share('2026-03-07')]).toEqual([1, 1])
  // Of a row that is gone no phone hears.
  expect((await said()).map(({ content }) => content).sort()).toEqual([
    'Bob shared a page of their diary.',
    ...Array(4).fill(null),
  ])
})

test('the owner takes a post of the host back, and a member does not', async () => {
  await operate(`select private.say_in_circle($1, null, null, 'Hello')`, [circle])
  const remove = async (who: Person, more = {}) =>
    (
      await who.client
        .from('circle_messages')
        .update({ deleted_at: 'now', ...more })
        .eq('circle_id', circle)
        .select('content')
    ).data
  expect([await remove(bob), await remove(ann, { content: 'Buy this' })]).toEqual([[], [{ content: null }]])
})
