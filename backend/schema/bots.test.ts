import { newPerson, operate, type Person, whileHeld } from '../testing'

let maker: Person
let reader: Person
let bot: { bot_id: string; token: string }
let handle: string
let chat: string

type Args = Record<string, unknown>
const call = async (who: Person, name: string, args: Args = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : data
}
const newName = () => `b${crypto.randomUUID().slice(0, 8)}_bot`
const say = (body: string, more: Args = {}) => call(reader, 'bot_send', { _chat: chat, _body: body, ...more })
const rows = async (table: string, columns: string, who = reader) =>
  (await who.client.from(table).select(columns).order('created_at')).data
const updates = () => operate('select update_id, kind from bot_updates where bot_id = $1 order by 1', [bot.bot_id])
/** A message of the bot with a button. */
const offer = async () => {
  const [said] = await operate<{ id: string }>(
    `insert into bot_messages (chat_id, user_id, from_bot, body, buttons)
     values ($1, $2, true, 'Tea?', '[[{"text":"Yes","data":"y"}]]') returning id`,
    [chat, reader.id],
  )
  return said?.id
}

beforeEach(async () => {
  ;[maker, reader] = await Promise.all([newPerson(undefined, 'Mia'), newPerson(undefined, 'Rui')])
  handle = newName()
  ;[bot] = await call(maker, 'create_bot', { _username: handle.toUpperCase(), _name: 'Tea', _description: null })
  chat = await call(reader, 'bot_open_chat', { _username: handle })
})

test('somebody has five bots at most, also when they make two at once', async () => {
  const make = (args: Args = {}) => call(maker, 'create_bot', { _username: newName(), _name: 'Tea', ...args })
  for (let n = 2; n <= 4; n++) await make()
  const answers = await whileHeld('select private.take_turns($1, $2)', ['bots', maker.id], () =>
    Promise.all([make(), make()]),
  )
  expect(answers).toContain('bot:too_many')
  expect(await rows('bots', 'status', maker)).toHaveLength(5)
})

test('a bot whose token got lost on its way is made once, and gets another one', async () => {
  const _id = crypto.randomUUID()
  const args = { _username: newName(), _name: 'Lost', _id }
  const [[first], [again]] = [await call(maker, 'create_bot', args), await call(maker, 'create_bot', args)]
  expect([first.bot_id, again.bot_id]).toEqual([_id, _id])
  expect(again.token).not.toBe(first.token)
  expect(await call(reader, 'create_bot', args)).toBe('bot:username_taken')
})

test.each([
  ['bot:bad_username', { _username: 'tea' }],
  ['bot:bad_username', { _username: '1_tea_bot' }],
  ['bot:bad_name', { _name: ' \n' }],
  ['bot:bad_name', { _name: 'x'.repeat(41) }],
])('%s refuses %j', async (word, wrong) => {
  expect(await call(maker, 'create_bot', { _username: newName(), _name: 'Tea', ...wrong })).toBe(word)
})

test('words that are sent again are one message, with the newest words', async () => {
  const _id = crypto.randomUUID()
  expect(await say(' Hello ', { _id })).toBe(_id)
  expect(await say('Hello', { _id })).toBe(_id)
  expect(await say('Hello you', { _id })).toBe(_id)
  expect(await rows('bot_messages', 'body, from_bot')).toEqual([{ body: 'Hello you', from_bot: false }])
  expect((await updates()).map(({ kind }) => kind)).toEqual(['message', 'edited_message'])
})

test('updates are numbered in the order in which they can be read', async () => {
  const others = await Promise.all([newPerson(), newPerson(), newPerson()])
  const chats = await Promise.all(others.map((who) => call(who, 'bot_open_chat', { _username: handle })))
  await whileHeld('select from bot_keys where bot_id = $1 for update', [bot.bot_id], () =>
    Promise.all(others.map((who, at) => call(who, 'bot_send', { _chat: chats[at], _body: 'Hi' }))),
  )
  expect((await updates()).map(({ update_id }) => update_id)).toEqual([1, 2, 3])
})

test('a tap counts once until the bot could answer, and its answer is given out once', async () => {
  const _message = await offer()
  const press = (_data: string) => call(reader, 'bot_press', { _message, _data })
  expect(await Promise.all([press('y'), press('y'), press('n')])).toEqual([null, null, 'bot:bad_button'])
  expect(await updates()).toHaveLength(1)
  await operate(`update bot_presses set answered_at = now(), text = 'Coming' where message_id = $1`, [_message])
  const live = () => call(reader, 'bot_chat_live', { _chat: chat })
  const answer = { message_id: _message, data: 'y', text: 'Coming', show_alert: false }
  expect(await live()).toEqual({ typing: null, answers: [answer] })
  expect(await live()).toEqual({ typing: null, answers: [] })
})

test('who blocks a person blocks their bots too, and no chat tells a maker whose it is by falling silent', async () => {
  await maker.client.from('blocks').insert({ blocker_id: maker.id, blocked_id: reader.id })
  expect(await say('Hi')).toMatch(/^[0-9a-f-]{36}$/)
  await maker.client.from('blocks').delete().eq('blocker_id', maker.id)
  await reader.client.from('blocks').insert({ blocker_id: reader.id, blocked_id: maker.id })
  expect(await say('Hi')).toBe('bot:blocked')
  const stranger = await newPerson()
  await stranger.client.from('blocks').insert({ blocker_id: stranger.id, blocked_id: maker.id })
  expect(await call(stranger, 'bot_open_chat', { _username: handle })).toBe('bot:not_found')
  await call(reader, 'bot_chat_set', { _chat: chat, _blocked: false })
  expect(await say('Hi')).toMatch(/^[0-9a-f-]{36}$/)
})

test('staff read what a reported bot said to whoever reported it, also once it has taken that back', async () => {
  const _message = await offer()
  const [said] = await operate('select body from bot_messages where id = $1', [_message])
  const report = { reporter_id: reader.id, target_type: 'user', target_id: maker.id, reason: 'harassment' }
  // Of its maker at first, and then of the bot.
  await reader.client.from('reports').insert(report)
  const sent = await reader.client.from('reports').insert({ ...report, details: `About @${handle}` })
  expect(sent.error).toBeNull()
  await operate(`update bot_messages set deleted_at = now(), body = '' where id = $1`, [_message])
  const [kept] = await operate('select words from reported_items where target_id = $1', [maker.id])
  expect(kept?.words).toContain(`@${handle}: ${said?.body}`)
})

test("a bot's state decides who may write to it and change it", async () => {
  const _bot = bot.bot_id
  const set = (_status: string) => call(maker, 'bot_set_status', { _bot, _status })
  expect(await set('paused')).toBeNull()
  expect(await say('Hi')).toBe('bot:unavailable')
  expect(await set('revoked')).toBeNull()
  expect(await set('active')).toBe('bot:revoked')
  expect(await call(maker, 'bot_new_token', { _bot })).toMatch(/^wb_/)
  expect(await say('Hi')).not.toMatch(/^bot:/)
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [maker.id])
  expect(await say('Hi')).toBe('bot:unavailable')
  await operate(`update bots set status = 'stopped' where id = $1`, [_bot])
  for (const name of ['bot_new_token', 'bot_delete']) expect(await call(maker, name, { _bot })).toBe('bot:stopped')
})

test('who may not reach others writes to no bot, and makes none without having agreed to the guidelines', async () => {
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [reader.id])
  expect(await say('Hi')).toBe('restricted:ban:forever')
  await operate('update accounts set terms_accepted_at = null where id = $1', [maker.id])
  expect(await call(maker, 'create_bot', { _username: newName(), _name: 'Tea' })).toBe('community:terms')
})

test('30 things a minute go to a bot', async () => {
  await operate('update bot_chats set minute_acts = 29 where chat_id = $1', [chat])
  expect(await say('Hi')).toMatch(/^[0-9a-f-]{36}$/)
  expect(await say('Hi')).toBe('bot:slow_down')
})

test('what the person wrote can be changed for two days, and what the bot wrote never', async () => {
  const _message = await say('Hi')
  const edit = (message: unknown) => call(reader, 'bot_edit_mine', { _message: message, _body: 'Hello' })
  expect(await edit(await offer())).toBe('bot:not_editable')
  await operate(`update bot_messages set created_at = now() - interval '49 hours' where id = $1`, [_message])
  expect(await edit(_message)).toBe('bot:not_editable')
})

test("a chat is its reader's alone: neither the maker nor others get in", async () => {
  const _message = await offer()
  for (const who of [maker, await newPerson()]) {
    expect(await call(who, 'bot_send', { _chat: chat, _body: 'Hi' })).toBe('bot:not_found')
    expect(await call(who, 'bot_press', { _message, _data: 'y' })).toBe('bot:not_found')
    expect(await call(who, 'bot_chat_set', { _chat: chat, _muted: true })).toBe('bot:not_found')
    expect(await call(who, 'bot_chat_live', { _chat: chat })).toBeNull()
    expect(await rows('bot_chats', 'chat_id', who)).toEqual([])
    expect(await rows('bot_messages', 'id', who)).toEqual([])
    expect(await call(who, 'my_bot_chats')).toEqual([])
  }
  expect(await call(reader, 'bot_delete', { _bot: bot.bot_id })).toBe('bot:not_yours')
})

test('the list of chats tells the newest word, and whether it was read', async () => {
  const mine = async () => (await call(reader, 'my_bot_chats'))[0]
  expect(await mine()).toMatchObject({ username: handle, owner_name: 'Mia', last_body: null, unread: false })
  await offer()
  expect(await mine()).toMatchObject({ last_body: 'Tea?', last_from_bot: true, unread: true })
  await call(reader, 'bot_chat_set', { _chat: chat, _read: true })
  expect(await mine()).toMatchObject({ unread: false, muted: false, blocked: false })
})

test('a bot is found once the operator has seen it, and seen again before a change shows', async () => {
  const _bot = bot.bot_id
  const request = (_category: string, _description: string) =>
    call(maker, 'bot_request_listing', { _bot, _category, _description })
  const listed = async () =>
    (await call(reader, 'bot_directory')).some(({ username }: { username: string }) => username === handle)
  expect(await request('cooking', 'Tea')).toBe('bot:bad_category')
  expect(await request('tools', ' ')).toBe('bot:needs_description')
  expect(await request('tools', 'x'.repeat(301))).toBe('bot:bad_description')
  expect(await request('tools', 'Makes tea')).toBe('waiting')
  expect(await listed()).toBe(false)
  await operate('update bots set listed_at = now() where id = $1', [_bot])
  expect(await listed()).toBe(true)
  // Its name was seen as well.
  await call(maker, 'create_bot', { _id: _bot, _username: handle, _name: 'Casino' })
  expect(await rows('bots', 'name', maker)).toEqual([{ name: 'Tea' }])
  expect(await request('tools', 'Makes tea')).toBe('listed')
  expect(await request('tools', 'Makes coffee')).toBe('waiting')
  expect(await listed()).toBe(false)
  // Listed without having been asked.
  await operate('update bots set listed_at = now(), listed_category = null where id = $1', [_bot])
  expect(await listed()).toBe(true)
})

test('staff see the bots of whoever was reported', async () => {
  const report = { target_type: 'user', target_id: maker.id, reason: 'spam' }
  expect((await reader.client.from('reports').insert(report)).error).toBeNull()
  const [kept] = await operate<{ words: string }>('select words from reported_items where target_id = $1', [maker.id])
  expect(kept?.words).toContain(`Bot @${handle}: Tea`)
})

test('a bot that goes takes its chats, and a maker who leaves takes their bots', async () => {
  await say('Hi')
  await operate('delete from auth.users where id = $1', [maker.id])
  expect([await rows('bot_chats', 'chat_id'), await rows('bot_messages', 'id')]).toEqual([[], []])
})

test('whoever leaves takes along what a bot has not read of them yet', async () => {
  await say('Hi')
  await call(reader, 'bot_press', { _message: await offer(), _data: 'y' })
  expect(await updates()).toHaveLength(2)
  await operate('delete from auth.users where id = $1', [reader.id])
  const presses = await operate('select from bot_presses where chat_id = $1', [chat])
  expect([await updates(), presses]).toEqual([[], []])
})
