import { newPerson, operate, type Person, runDue, whileHeld, writeLately } from '../testing'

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
  // Not by a mark of long ago either.
  const past = { _circle: circle, _channel: await channel('general'), _until: '1970-01-01' }
  await eve.client.rpc('mark_circle_read', past)
  expect(await counts(eve)).toEqual([])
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

const talk = async (by: Person, to: Person): Promise<string> => {
  await writeLately(by, to)
  const { data, error } = await by.client.rpc('start_dm', { _peer: to.id })
  if (error) throw new Error(error.message)
  return data
}
const write = (who: Person, chat: string, content: string | null, more: object = {}) =>
  who.client
    .from('messages')
    .insert({ conversation_id: chat, user_id: who.id, content, ...more })
    .select('id, created_at')
    .single()
const read = async (who: Person, table = 'messages') =>
  (await who.client.from(table).select('content').order('created_at')).data?.map((row) => row.content)

test('who writes to somebody in the moment in which they delete their account holds up neither', async () => {
  const [chat] = await operate<{ id: string }>('select private.open_chat($1, $2) as id', [ann.id, bob.id])
  // Their leaving holds the account first, and then the chat.
  const leaving = operate(`do $$ begin
    perform from accounts where id = '${bob.id}' for update;
    perform pg_sleep(0.5);
    perform from conversations where id = '${chat?.id}' for update;
  end $$`)
  await new Promise((done) => setTimeout(done, 150))
  const { error } = await ann.client
    .from('messages')
    .insert({ conversation_id: chat?.id, user_id: ann.id, content: 'Still there?' })
  expect(error).toBeNull()
  await leaving
})

test('a direct chat begins between two who write regularly, and stays open to them', async () => {
  const start = async (by: Person, to: Person) => {
    const { data, error } = await by.client.rpc('start_dm', { _peer: to.id })
    return error?.message ?? (data ? 'open' : 'none')
  }
  expect([await start(ann, ann), await start(ann, bob)]).toEqual(['dm:self', 'dm:not_allowed'])
  const chat = await talk(ann, bob)
  await operate('delete from journal_entries where user_id = $1', [ann.id])
  expect([await start(bob, ann), await start(ann, eve)]).toEqual(['open', 'dm:not_allowed'])

  await write(ann, chat, 'Hello')
  // A stranger doesn't even learn that it is there.
  const strange = [await write(eve, chat, 'Me too'), await write(eve, eve.id, 'Me too')]
  expect(strange.map(({ error }) => error?.code)).toEqual(['42501', '42501'])
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  expect([await start(bob, ann), (await write(bob, chat, 'Hey?')).error?.message]).toEqual(['dm:blocked', 'dm:blocked'])
  // Neither learns any more what the other reads.
  await bob.client.rpc('mark_conversation_read', { c_id: chat })
  const marks = await ann.client.from('conversation_members').select('user_id')
  const opening = await ann.client.rpc('chat_opening', { _kind: 'dm', _id: chat }).single<Record<string, unknown>>()
  expect(marks.data).toEqual([{ user_id: ann.id }])
  expect(opening.data).toMatchObject({ peer: { id: bob.id }, is_blocked: true, peer_read_at: null })
  expect(await operate('select may_enter_direct_chat($1, $2) as yes', [chat, bob.id])).toEqual([{ yes: false }])
})

test('words that are taken back are gone for everybody, and staff find them for 30 days', async () => {
  const chat = await talk(ann, bob)
  const { data: said } = await write(ann, chat, 'Something cruel')
  const reply = await write(bob, chat, 'What?', { reply_to_message_id: said?.id })
  const own = ann.client.from('messages')
  await own.update({ content: 'Something crueller' }).eq('id', said?.id)
  expect(
    (await bob.client.from('messages').update({ deleted_at: 'now' }).eq('id', said?.id).select('id')).data,
  ).toEqual([])
  const { data: before } = await bob.client.from('messages').select('edited_at, changed_at').eq('id', said?.id).single()
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  expect((await own.update({ content: 'And this' }).eq('id', said?.id)).error?.message).toBe('restricted:ban:forever')
  expect((await own.update({ deleted_at: 'now' }).eq('id', said?.id).select('content')).data).toEqual([
    { content: null },
  ])

  const { data: after } = await bob.client.from('messages').select('content, changed_at').eq('id', said?.id).single()
  expect(before?.edited_at).toBeTruthy()
  expect([after?.content, after && after.changed_at > before?.changed_at]).toEqual([null, true])
  expect(reply.error).toBeNull()
  const item = () => operate('select author, words, state from private.item_message($1)', [said?.id])
  expect(await item()).toEqual([{ author: ann.id, words: 'Something crueller', state: 'removed' }])
  await operate(`update taken_back_words set taken_back_at = now() - interval '31 days' where message_id = $1`, [
    said?.id,
  ])
  await operate(`delete from private.last_done where work = 'old chat words'`)
  await runDue()
  expect(await item()).toEqual([])
})

test('staff take a message down for everybody but its writer, and put it back', async () => {
  const id = await say(ann, 'Buy this')
  await bob.client.rpc('save_to_day', { _message: id, _local_date: '2026-03-01' })
  const kept = async () => (await bob.client.from('saved_items').select('snapshot')).data?.length
  expect(await kept()).toBe(1)
  await operate(`select private.take_down_circle_message($1, null)`, [id])
  expect(await kept()).toBe(0)
  expect([await read(ann, 'circle_messages'), await read(bob, 'circle_messages')]).toEqual([['Buy this'], []])
  expect([await counts(bob), (await inbox(bob))[0].last_body]).toEqual([[], null])
  const opening = await bob.client.rpc('chat_opening', { _kind: 'circle', _id: circle }).single<{ removed: string[] }>()
  expect(opening.data?.removed).toEqual([id])
  // Its readers hear of it, and its writer doesn't.
  const told = (who: Person) => who.client.from('taken_down').select('item_id').eq('item_id', id)
  expect([(await told(bob)).data, (await told(ann)).data, (await told(eve)).data]).toEqual([[{ item_id: id }], [], []])
  expect(
    await operate(
      `select readers from realtime.changes where table_name = 'taken_down' and new_row ->> 'item_id' = $1`,
      [id],
    ),
  ).toEqual([{ readers: [bob.id] }])
  await operate(`select private.put_back_circle_message($1)`, [id])
  expect(await read(bob, 'circle_messages')).toEqual(['Buy this'])
})

test('others in a chat hear that messages went with an account, and each opening tells when', async () => {
  const chat = await talk(ann, bob)
  await write(bob, chat, 'Hello')
  await say(bob, 'Hello all')
  const thinned = async (_kind: string, _id: string) =>
    typeof (await ann.client.rpc('chat_opening', { _kind, _id })).data?.[0]?.thinned_at
  const both = () => Promise.all([thinned('dm', chat), thinned('circle', circle)])
  const told = `select from realtime.changes where table_name = 'taken_down' and $1 = any (readers)`
  expect([await both(), (await operate(told, [ann.id])).length]).toEqual([['object', 'object'], 0])
  await operate('delete from auth.users where id = $1', [bob.id])
  expect([await both(), (await operate(told, [ann.id])).length]).toEqual([['string', 'string'], 2])
  const heard = (who: Person) => who.client.from('taken_down').select('item_id').in('item_id', [chat, circle])
  expect([(await heard(ann)).data?.length, (await heard(eve)).data?.length]).toEqual([2, 0])
})

test("a circle's words can be changed for a day, and their writer alone sees what they were", async () => {
  const id = await say(ann, 'At fvie')
  const change = async (content: string) =>
    (await ann.client.from('circle_messages').update({ content }).eq('id', id)).error?.message
  expect(await change('At five')).toBeUndefined()
  const edits = (who: Person) => who.client.from('circle_message_edits').select('old_content')
  expect([(await edits(ann)).data, (await edits(bob)).data]).toEqual([[{ old_content: 'At fvie' }], []])
  await operate(`update circle_messages set created_at = now() - interval '25 hours' where id = $1`, [id])
  expect(await change('At six')).toBe('edit:window')
})

test('a message shows a file of its writer, a sticker or a GIF, and nothing from elsewhere', async () => {
  const gif = (url: string) => `gif:klipy:cat:200x100:${url}`
  const post = async (media_url: string) =>
    (await ann.client.from('circle_messages').insert({ circle_id: circle, user_id: ann.id, media_url })).error?.code
  for (const [media, refusal] of [
    [`${ann.id}/1-2.jpg`, undefined],
    ['sticker:noto:1f600', undefined],
    [gif('https://static.klipy.com/a/b.webp'), undefined],
    [`${bob.id}/1-2.jpg`, '23514'],
    ['https://example.com/spy.gif', '23514'],
    [gif('https://example.com/spy.gif'), '23514'],
    [gif('https://static.klipy.com.example.com/a'), '23514'],
  ] as const) {
    expect([media, await post(media)]).toEqual([media, refusal])
  }
})

test('files follow who reads the message, and a photo for one look opens once for each', async () => {
  const chat = await talk(ann, bob)
  const bucket = (who: Person) => who.client.storage.from('chat-media')
  const opens = async (who: Person, path: string) => !(await bucket(who).download(path)).error
  const [open, once] = [`${ann.id}/1.txt`, `${ann.id}/2.txt`]
  for (const path of [open, once]) await bucket(ann).upload(path, new Blob(['x']), { contentType: 'text/plain' })
  expect(await opens(bob, open)).toBe(false)
  const { data: shown } = await write(ann, chat, null, { media_url: open })
  const { data: hidden } = await write(ann, chat, null, { media_url: once, view_once: true })
  expect([await opens(bob, open), await opens(eve, open), await opens(bob, once), await opens(ann, once)]).toEqual([
    true,
    false,
    false,
    false,
  ])

  const look = async (who: Person) => {
    const { data, error } = await who.client.rpc('open_view_once', { _kind: 'dm', _id: hidden?.id })
    return error?.code ?? data
  }
  expect([await look(eve), await look(ann), await look(bob), await opens(bob, once)]).toEqual([
    '42501',
    '42501',
    true,
    true,
  ])
  await operate(`update view_once_looks set opened_at = now() - interval '6 minutes' where user_id = $1`, [bob.id])
  expect([await look(bob), await opens(bob, once)]).toEqual([false, false])

  await ann.client.from('messages').update({ deleted_at: 'now' }).eq('id', shown?.id)
  expect([await opens(bob, open), await opens(ann, open)]).toEqual([false, false])
  await bucket(ann).remove([open, once])
  expect((await operate(`select from storage.objects where name = any ($1)`, [[open, once]])).length).toBe(2)
  const other = (path: string) => bucket(ann).upload(path, new Blob(['y']), { contentType: 'text/plain', upsert: true })
  expect((await other(once)).error).not.toBeNull()
  // In a thought everybody would see the new picture.
  const cat = `${ann.id}/cat.txt`
  expect((await other(cat)).error).toBeNull()
  await ann.client.from('thoughts').insert({ content: 'My cat', photo_url: cat })
  expect((await other(cat)).error).not.toBeNull()
})

test('whoever only opens a chat with somebody is told to nobody, and later how far they read', async () => {
  await writeLately(ann, bob)
  const told = async (who: Person) =>
    (
      await operate<{ id: string }>(
        `select new_row ->> 'user_id' as id from realtime.changes where table_name = 'conversation_members' and $1 = any (readers) order by changes.id`,
        [who.id],
      )
    ).map(({ id }) => id)
  const chat = (await ann.client.rpc('start_dm', { _peer: bob.id })).data
  await ann.client.from('conversation_members').update({ title: 'That bore' }).eq('conversation_id', chat)
  await ann.client.rpc('mark_conversation_read', { c_id: chat })
  expect([await told(bob), await told(ann)]).toEqual([[], [ann.id]])
  await write(ann, chat, 'Hello')
  await bob.client.rpc('mark_conversation_read', { c_id: chat })
  expect([await told(bob), await told(ann)]).toEqual([[bob.id], [ann.id, bob.id]])
})

test('a direct chat that one deletes comes back with the new words alone, told of once', async () => {
  const chat = await talk(ann, bob)
  expect(await inbox(bob)).toMatchObject([{ id: circle }])
  await write(ann, chat, 'One')
  await write(ann, chat, 'Two')
  const notices = async () => {
    const { data } = await bob.client.from('notifications').select('is_read').eq('type', 'message_received')
    return data?.map((row) => row.is_read)
  }
  const dm = async (who: Person) => (await inbox(who)).find((row: { id: string }) => row.id === chat)
  expect([await dm(bob), await notices()]).toMatchObject([{ last_body: 'Two', unread: 2, peer_id: ann.id }, [false]])
  await bob.client.rpc('mark_conversation_read', { c_id: chat })
  expect([(await dm(bob)).unread, await notices()]).toEqual([0, [true]])

  await bob.client.from('conversation_members').delete().match({ conversation_id: chat, user_id: bob.id })
  expect([await dm(bob), await read(bob)]).toEqual([undefined, []])
  await write(ann, chat, 'Three')
  expect([await read(bob), await read(ann)]).toEqual([['Three'], ['One', 'Two', 'Three']])
  const { data: hidden } = await bob.client.from('messages').select('id').single()
  await bob.client.from('message_hidden').insert({ scope: 'dm', message_id: hidden?.id })
  expect(await dm(bob)).toMatchObject({ last_body: null, unread: 0 })
})

test('nobody is told of words that were taken back before they read them', async () => {
  const [cat, dan] = [await newPerson(undefined, 'Cat'), await newPerson(undefined, 'Dan')]
  const chat = await talk(cat, dan)
  const notices = async () => {
    const { data } = await dan.client.from('notifications').select('is_read').eq('type', 'message_received')
    return data?.length
  }
  const say = async (content: string) => {
    const row = { conversation_id: chat, user_id: cat.id, content }
    return (await cat.client.from('messages').insert(row).select('id').single()).data?.id
  }
  const takeBack = (id: string) => cat.client.from('messages').update({ deleted_at: 'now' }).eq('id', id)
  const [one, two] = [await say('One'), await say('Two')]
  await takeBack(one)
  expect(await notices()).toBe(1)
  await takeBack(two)
  expect(await notices()).toBe(0)
})

test('only they themselves know when somebody has read in a circle', async () => {
  await ann.client.rpc('mark_circle_read', { _circle: circle })
  const seen = async (who: Person) =>
    (
      await who.client
        .from('circle_members')
        .select('joined_at, last_read_at')
        .match({ circle_id: circle, user_id: ann.id })
    ).data
  expect(await seen(ann)).toEqual([{ joined_at: expect.any(String), last_read_at: expect.any(String) }])
  expect(await seen(bob)).toEqual([{ joined_at: expect.any(String), last_read_at: null }])
})

test('a mark goes as far as the phone had read, and never back', async () => {
  const chat = await talk(ann, bob)
  const first = await write(ann, chat, 'One')
  await write(ann, chat, 'Two')
  const mark = (_until: string) => bob.client.rpc('mark_conversation_read', { c_id: chat, _until })
  const unread = async () => (await inbox(bob)).find((row: { id: string }) => row.id === chat).unread
  await mark(first.data?.created_at)
  expect(await unread()).toBe(1)
  await mark('2999-01-01')
  await mark(first.data?.created_at)
  expect(await unread()).toBe(0)
  await write(ann, chat, 'Three')
  expect(await unread()).toBe(1)
})

test('five chats stand at the top, and one that was left takes no place', async () => {
  const made = await Promise.all(
    [1, 2, 3, 4, 5].map((n) => ann.client.rpc('create_circle_v2', { circle_name: `C${n}` }).single<{ id: string }>()),
  )
  const ids = made.map(({ data }) => data?.id ?? '')
  const pin = async (target_id: string) =>
    (
      await ann.client
        .from('chat_list_prefs')
        .upsert(
          { user_id: ann.id, kind: 'circle', target_id, pinned_at: 'now' },
          { onConflict: 'user_id,kind,target_id' },
        )
    ).error?.message
  await Promise.all(ids.map(pin))
  expect([await pin(circle), await pin(ids[0] ?? '')]).toEqual(['too_many_pins', undefined])
  await ann.client.from('circle_members').delete().match({ circle_id: ids[0], user_id: ann.id })
  expect(await pin(circle)).toBeUndefined()
})

test('the owner adds channels and pins, and a member keeps words on their day', async () => {
  const add = async (who: Person, _name: string) => {
    const { data, error } = await who.client.rpc('create_circle_channel', { _circle: circle, _name })
    return error?.message ?? data
  }
  const id = await add(ann, ' Our Plans! ')
  expect([await add(ann, 'our plans'), await add(ann, '--'), await add(bob, 'x')]).toEqual([
    id,
    'give the channel a name',
    'only the circle owner',
  ])
  const said = await say(ann, 'Bring soup', { channel_id: id })
  const pin = async (who: Person) =>
    (await who.client.rpc('set_circle_message_pin', { _message: said, _pinned: true })).error?.message
  expect([await pin(bob), await pin(ann)]).toEqual(['only the circle owner or an admin', undefined])
  const opening = await bob.client.rpc('chat_opening', { _kind: 'circle', _id: circle }).single()
  expect(opening.data).toMatchObject({
    title: 'Crew',
    role: 'member',
    members: [{ id: ann.id, role: 'owner' }, { id: bob.id }],
    channels: [
      { name: 'general', unread: 0 },
      { name: 'our-plans', unread: 1 },
    ],
    pins: [{ id: said, content: 'Bring soup', author: { id: ann.id } }],
  })
  expect((await eve.client.rpc('chat_opening', { _kind: 'circle', _id: circle })).data).toEqual([])

  const keep = async (who: Person) =>
    (await who.client.rpc('save_to_day', { _message: said, _local_date: '2026-03-01' })).error?.message
  expect([await keep(eve), await keep(bob), await keep(bob)]).toEqual(['save:not_found', undefined, undefined])
  const kept = await bob.client.rpc('my_saved_items', { _date: '2026-03-01' })
  expect(kept.data).toMatchObject([{ snapshot: 'Bring soup', circle_name: 'Crew', channel_id: id }])
})

test('somebody changes their words in the moment in which the other one likes them', async () => {
  const chat = await talk(ann, bob)
  const { data: said } = await write(ann, chat, 'Tea?')
  const answers = await whileHeld('select id from messages where id = $1 for update', [said?.id], async () => {
    const editing = ann.client.from('messages').update({ content: 'Tea at five?' }).eq('id', said?.id).then()
    await new Promise((done) => setTimeout(done, 100))
    return Promise.all([
      editing,
      bob.client.from('message_emoji_reactions').insert({ message_id: said?.id, emoji: '👍' }),
    ])
  })
  expect(answers.map(({ error }) => error)).toEqual([null, null])
})

test('whoever was removed or blocked, or never came, reaches nobody and hears of nothing', async () => {
  const chat = await talk(ann, bob)
  const { data: direct } = await write(bob, chat, 'Hello')
  const [mine, hers] = [await say(bob, 'My words'), await say(ann, 'Hers')]
  await ann.client.from('circle_members').delete().match({ circle_id: circle, user_id: bob.id })
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  const later = await say(ann, 'Between us')

  const tries = async (who: Person) => {
    const from = (table: string) => who.client.from(table)
    const answers = await Promise.all([
      from('circle_messages').insert({ circle_id: circle, user_id: who.id, content: 'Hey' }),
      from('circle_message_reactions').insert({ message_id: mine, emoji: '👍' }),
      from('circle_message_reactions').insert({ message_id: hers, emoji: '👍' }),
      from('messages').insert({ conversation_id: chat, user_id: who.id, content: 'Hey' }),
      from('message_emoji_reactions').insert({ message_id: direct?.id, emoji: '👍' }),
      from('circle_messages').update({ content: 'Hey' }).eq('id', mine).select('id').single(),
      from('messages').update({ content: 'Hey' }).eq('id', direct?.id).select('id').single(),
    ])
    return answers.filter(({ error }) => !error)
  }
  expect([await tries(bob), await tries(eve)]).toEqual([[], []])
  expect(await read(eve, 'circle_messages')).toEqual([])
  expect(await read(bob, 'circle_messages')).toEqual(['My words'])
  const heard = (who: Person) =>
    operate(
      `select new_row ->> 'id' as id from realtime.changes where $1 = any (readers) and new_row ->> 'id' = any ($2)`,
      [who.id, [later, direct?.id]],
    )
  expect([await heard(eve), await heard(bob)]).toEqual([[], [{ id: direct?.id }]])
  const back = bob.client.from('messages').update({ deleted_at: 'now' }).eq('id', direct?.id)
  expect((await back.select('content')).data).toEqual([{ content: null }])
  for (const room of [`room:circle_messages:${circle}`, `room:messages:${chat}`]) {
    expect(await operate('select private.may_enter($1, $2) as yes', [room, bob.id])).toEqual([{ yes: false }])
  }
})
