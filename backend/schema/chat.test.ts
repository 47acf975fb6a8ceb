import { newPerson, operate, type Person } from '../testing'

let ann: Person
let bob: Person
let eve: Person
let circle: string
let code: string
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(), newPerson(), newPerson()])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  ;[circle, code] = [made.data?.id ?? '', made.data?.join_code ?? '']
  await bob.client.rpc('join_circle', { code })
})

const say = async (who: Person | null, content: string, more: Record<string, unknown> = {}): Promise<string> => {
  const row = { circle_id: circle, user_id: who?.id ?? null, content, ...more }
  const columns = Object.keys(row).join()
  const [added] = await operate<{ id: string }>(
    `insert into circle_messages (${columns}) select ${columns} from jsonb_populate_record(null::circle_messages, $1) returning id`,
    [JSON.stringify(row)],
  )
  return added?.id ?? ''
}
const channel = async (name: string) =>
  (
    await operate<{ id: string }>(
      `insert into circle_channels (circle_id, name) values ($1, $2)
     on conflict (circle_id, name) do update set name = excluded.name returning id`,
      [circle, name],
    )
  )[0]?.id
const nameOf = async (who: Person) =>
  (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username as string
const counts = async (who: Person) => {
  const { data } = await who.client.rpc('circle_unread_summary')
  const rows = data as { channel_id: string | null; unread: number; mentions: number }[]
  return rows.map((row) => [row.channel_id, row.unread, row.mentions]).sort()
}
const inbox = async (who: Person) => (await who.client.rpc('inbox_rows')).data

test('what others wrote counts until it is read, channel by channel, and apart what was meant for one', async () => {
  const [plans, old] = [await channel('plans'), await channel('old')]
  const mine = await say(bob, 'Shall we?')
  await say(ann, `Yes @${(await nameOf(bob)).toUpperCase()}!`)
  await say(ann, `x@${await nameOf(bob)} @${await nameOf(bob)}_2`)
  await say(null, 'Who is in?')
  await say(ann, 'At six', { channel_id: plans })
  await say(ann, 'Six it is', { channel_id: plans, reply_to_message_id: mine })
  await say(ann, 'Taken back', { deleted_at: new Date().toISOString() })
  await say(ann, 'Long ago', { channel_id: old })
  await operate('update circle_channels set archived_at = now() where id = $1', [old])
  expect(await counts(bob)).toEqual(
    [
      [null, 2, 1],
      [plans, 2, 1],
    ].sort(),
  )
  expect(await counts(eve)).toEqual([])
  expect(await inbox(bob)).toMatchObject([{ id: circle, unread: 4 }])

  // What stands in no channel is read with the general one.
  const read = (_channel: string | null | undefined, who = bob) =>
    who.client.rpc('mark_circle_read', { _circle: circle, _channel })
  await read(await channel('general'))
  expect(await counts(bob)).toEqual([[plans, 2, 1]])
  await read(null)
  expect(await counts(bob)).toEqual([])
  expect((await read(null, eve)).error?.code).toBe('42501')
  await say(ann, 'One more')
  expect(await inbox(bob)).toMatchObject([{ last_body: 'One more', last_sender_id: ann.id, unread: 1 }])
})

test('a chat is for its members, and whoever found a public circle sees it from then on', async () => {
  const early = await say(ann, 'Among friends')
  const seen = async (who: Person) =>
    (await who.client.from('circle_messages').select('content').order('created_at')).data?.map((row) => row.content)
  expect([await seen(bob), await seen(eve)]).toEqual([['Among friends'], []])
  await ann.client.rpc('set_circle_visibility', { _circle: circle, _visibility: 'public' })
  await eve.client.rpc('join_public_circle', { _circle: circle })
  expect([await seen(eve), await counts(eve)]).toEqual([[], []])
  expect(await inbox(eve)).toMatchObject([{ id: circle, last_body: null, last_message_at: null, unread: 0 }])
  await say(eve, 'Hello all', { reply_to_message_id: early })
  expect(await seen(eve)).toEqual(['Hello all'])

  const post = await eve.client.from('circle_messages').insert({ circle_id: circle, content: 'I am the host' })
  expect(post.error?.code).toBe('42501')
  // Who comes back begins anew: an old mark would count everything said in between.
  await eve.client.rpc('mark_circle_read', { _circle: circle, _channel: null })
  await eve.client.from('circle_members').delete().match({ circle_id: circle, user_id: eve.id })
  await say(ann, 'She left')
  expect([await seen(eve), await inbox(eve)]).toEqual([['Hello all'], []])
  await eve.client.rpc('join_circle', { code })
  expect(await counts(eve)).toEqual([])

  await operate('delete from auth.users where id = $1', [ann.id])
  expect(await seen(bob)).toEqual(['Hello all'])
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
  expect((await ann.client.rpc('host_live')).data).toBe(false)
})

test('a tool speaks in a circle for whoever may speak there at that moment, and the host always', async () => {
  const post = async (who: Person | null, where: string | null = null) => {
    const sent = operate<{ id: string }>('select private.say_in_circle($1, $2, $3, $4) as id', [
      circle,
      where,
      who?.id ?? null,
      'Later',
    ])
    return sent.then(
      ([row]) => !!row?.id,
      (error) => error.message,
    )
  }
  const old = (await channel('old')) ?? ''
  await operate('update circle_channels set archived_at = now() where id = $1', [old])
  expect([await post(bob), await post(eve), await post(bob, old)]).toEqual([true, 'not a member', 'channel closed'])
  await operate('update accounts set terms_accepted_at = null where id = $1', [bob.id])
  expect(await post(bob)).toBe('community:terms')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [bob.id])
  expect([await post(bob), await post(null)]).toEqual(['restricted:timeout:forever', true])
  expect(await inbox(ann)).toMatchObject([{ last_body: 'Later', last_sender_id: null }])
})

test('two people have one direct chat, and either deletes it for themselves alone', async () => {
  const open = async (by: Person, to: Person) =>
    (await operate<{ id: string }>('select private.open_chat($1, $2) as id', [by.id, to.id]))[0]?.id
  const members = (who: Person) => who.client.from('conversation_members')
  const seen = async (who: Person) => [
    (await who.client.from('conversations').select('id')).data?.length,
    (await members(who).select('user_id')).data?.length,
  ]
  const word = () => operate('update conversations set last_message_at = clock_timestamp() where id = $1', [chat])

  const [chat, ...same] = await Promise.all([open(ann, bob), open(ann, bob), open(ann, bob)])
  expect(same).toEqual([chat, chat])
  // Nobody learns that somebody thought of writing to them.
  expect([await seen(ann), await seen(bob), await seen(eve)]).toEqual([
    [1, 2],
    [0, 0],
    [0, 0],
  ])
  await word()
  expect(await seen(bob)).toEqual([1, 2])

  const name = { title: 'My dear old aunt' }
  const own = await members(ann).update(name).eq('conversation_id', chat).select('user_id')
  expect(own.data).toEqual([{ user_id: ann.id }])
  expect((await members(bob).select('title')).error?.code).toBe('42501')
  expect((await members(eve).insert({ conversation_id: chat, user_id: eve.id })).error?.code).toBe('42501')

  await members(bob).delete().eq('conversation_id', chat)
  expect([await seen(ann), await seen(bob)]).toEqual([
    [1, 2],
    [0, 0],
  ])
  await word()
  expect(await seen(bob)).toEqual([1, 2])
  await members(bob).delete().eq('conversation_id', chat)
  expect([await open(bob, ann), await seen(bob)]).toEqual([chat, [1, 2]])

  const left = () => operate('select from conversations where id = $1', [chat])
  await operate('delete from auth.users where id = $1', [bob.id])
  expect([await seen(ann), (await left()).length]).toEqual([[1, 1], 1])
  await operate('delete from auth.users where id = $1', [ann.id])
  expect(await left()).toEqual([])
})

test('somebody with thousands of chats can delete their account: there is no lock for each', async () => {
  const chats = `select private.open_chat('${ann.id}', id) from accounts where id in ('${bob.id}', '${eve.id}')`
  const locks = `select count(*) from pg_locks where locktype = 'advisory' and pid = pg_backend_pid()`
  const leaving = `delete from auth.users where id = '${ann.id}'`
  const count = async (...first: string[]) =>
    operate(`do $$ declare _n int; begin ${first.map((sql) => `${sql};`).join(' ')} ${locks} into _n;
      raise exception 'locks: %', _n; end $$`).catch((error) => error.message)
  const without = await count(leaving)
  await operate(chats)
  expect(await count(leaving)).toBe(without)
})
