/*
 * Exercises the realtime server from outside, through real clients and bare sockets, while
 * `operate` changes rows straight in the database. The table live_notes serves two ends: its rows
 * are the changes that listeners hear, and a row with a room's name as its topic is what lets its
 * owner into that room. Rows mostly stay until the table is dropped, so the tests use different
 * ids and room names. News arrives at its own pace: a test first waits until it has joined, then
 * writes, then polls with `until`, and compares whole lists so that anything heard too much fails
 * as well.
 */
import { createClient, type RealtimeChannel } from '@supabase/supabase-js'
import { newPerson, operate, type Person } from '../testing.ts'
import { hangingUp } from './hanging-up.ts'

/**
 * Whoever is in here has their channels removed at the end. A test that makes its person without
 * `someone` has to add them itself.
 */
const people: Person[] = []

async function someone() {
  const person = await newPerson()
  people.push(person)
  return person
}

// The order matters: the functions name the table, and `make_live` and `guard_rooms` are given the
// names of functions that exist by then.
beforeAll(async () => {
  await operate('create table if not exists live_notes (id int primary key, topic text, owner uuid, hidden text)')
  // `owner` and `hidden` are left out of the grant, which is why a listener gets only `id` and
  // `topic` of a row.
  await operate('grant select (id, topic) on live_notes to authenticated')
  await operate(`create or replace function live_note_readers(_row live_notes) returns uuid[] language sql as
    $$ select array[_row.owner] $$`)
  await operate(`select make_live('live_notes', 'live_note_readers')`)
  // Whoever has written a note with a room's name in it is a member.
  await operate(`create or replace function may_enter_test_room(_id text, _user uuid) returns boolean language sql security definer as
    $$ select exists (select from live_notes where topic = _id and owner = _user) $$`)
  // The guard is asked with what follows the prefix: for `room:test:both` it looks for a note
  // whose topic is `both`.
  await operate(`select guard_rooms('room:test:', 'may_enter_test_room')`)
})

// Channels go first, while the table they listen to still stands. `cascade` takes along what
// depends on the table, such as the function with its row type as argument, but the guard is a row
// in another table and has to be deleted by itself.
afterAll(async () => {
  await hangingUp(() => Promise.all(people.map(({ client }) => client.removeAllChannels())))
  await operate('drop table live_notes cascade')
  await operate(`delete from private.guards where prefix = 'room:test:'`)
})

/** Waits until a channel has reached one of its ends. */
const joined = (channel: RealtimeChannel) =>
  new Promise<string>((done) => channel.subscribe((status) => status !== 'CLOSED' && done(status)))

/**
 * Looks every 20 ms, up to 200 times, so it gives up after about four seconds. The last `expect`
 * then fails the test instead of letting it go on with a condition that never came true.
 */
async function until(isSo: () => boolean) {
  for (let i = 0; i < 200 && !isSo(); i++) await new Promise((done) => setTimeout(done, 20))
  expect(isSo()).toBe(true)
}

/** Hears what a person is told of the table, as "INSERT 1". */
async function listen({ client }: Pick<Person, 'client'>, filter?: string) {
  // This same array is returned and goes on filling afterwards, so callers can watch its length.
  const heard: string[] = []
  // The random topic lets one client listen several times over separate channels, as the first
  // test does with and without a filter. A deleted row has no new version, so its id is taken from
  // `old`.
  const channel = client
    .channel(`notes:${Math.random()}`)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'live_notes', filter }, (change) =>
      heard.push(`${change.eventType} ${(change.eventType === 'DELETE' ? change.old : change.new).id}`),
    )
  // Without this wait a row could be written before the server knows of the listener, and would
  // never be heard.
  expect(await joined(channel)).toBe('SUBSCRIBED')
  return heard
}

const write = (id: number, owner: string, topic = 'a') =>
  operate('insert into live_notes values ($1, $2, $3)', [id, topic, owner])

test('changed rows are told to their readers, and to nobody else', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  // `onlyB` belongs to the same person as `all`, so what it misses is due to its filter and not to
  // the right to read.
  const [all, onlyB, others] = await Promise.all([listen(one), listen(one, 'topic=eq.b'), listen(two)])
  await write(1, one.id)
  await write(2, one.id, 'b')
  await operate(`update live_notes set topic = 'c' where id = 1`)
  await operate('delete from live_notes where id = 1')
  // The last row belongs to the other person. Once `others` has heard it, the earlier changes have
  // been told too, and `all` would show it if it had gone to the wrong reader.
  await write(3, two.id)
  await until(() => all.length === 4 && others.length === 1)
  expect(all).toEqual(['INSERT 1', 'INSERT 2', 'UPDATE 1', 'DELETE 1'])
  expect(onlyB).toEqual(['INSERT 2'])
  expect(others).toEqual(['INSERT 3'])
})

test('nobody listens for so much that each change would take long', async () => {
  // Ten thousand times `a,` makes a list of 20,000 characters, which would have to be compared
  // with every change. The refusal is expected at the join, before any row is written.
  const filter = `topic=in.(${'a,'.repeat(10_000)})`
  // `as const` keeps the literal types that the overloads of `on` choose by; as plain strings they
  // wouldn't fit.
  const changes = { event: '*', schema: 'public', table: 'live_notes', filter } as const
  const channel = (await someone()).client.channel('notes').on('postgres_changes', changes, () => {})
  expect(await joined(channel)).toBe('CHANNEL_ERROR')
})

test('rows that were written at once are told in their order', async () => {
  const one = await someone()
  const heard = await listen(one)
  // One statement writes all hundred rows, so they are committed together and only their order
  // within it tells them apart.
  await operate(`insert into live_notes select n, 'a', $1 from generate_series(100, 199) n`, [one.id])
  await until(() => heard.length === 100)
  expect(heard).toEqual(Array.from({ length: 100 }, (_, at) => `INSERT ${100 + at}`))
})

test('people in a room see each other and hear each other, but not themselves', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  const heard: string[] = []
  // The notes come before anybody enters, since the guard looks for them at the join.
  await Promise.all([write(20, one.id, 'both'), write(21, two.id, 'both')])
  const enter = async ({ client, id }: Person) => {
    // The person's id is the presence key, so the keys of `presenceState()` are the ids of those
    // present.
    const room = client.channel('room:test:both', { config: { broadcast: { self: false }, presence: { key: id } } })
    room.on('presence', { event: 'sync' }, () => {})
    room.on('broadcast', { event: 'typing' }, ({ payload }) => heard.push(`${id} hears ${payload.userId}`))
    expect(await joined(room)).toBe('SUBSCRIBED')
    await room.track({ userId: id })
    return room
  }
  // The awaits run one after the other. `one` is already tracked when `two` joins: `two` learns of
  // `one` from the state sent on entering, `one` of `two` from the diff that follows.
  const [here, there] = [await enter(one), await enter(two)]
  await until(() => [here, there].every((room) => Object.keys(room.presenceState()).length === 2))
  await here.send({ type: 'broadcast', event: 'typing', payload: { userId: one.id } })
  await until(() => heard.length > 0)
  // A single entry also shows that the speaker didn't hear their own words.
  expect(heard).toEqual([`${two.id} hears ${one.id}`])

  // The socket closes without an `untrack`, so the server itself has to notice that this person
  // has left and tell the others.
  await hangingUp(() => two.client.realtime.disconnect())
  await until(() => Object.keys(here.presenceState()).join() === one.id)
})

test('a room lets in only whom its guard knows, and only for as long as that is so', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  await write(30, one.id, 'mine')
  expect(await joined(two.client.channel('room:test:mine'))).toBe('CHANNEL_ERROR')
  // A room whose name no guard's prefix covers is closed to everybody, not open.
  expect(await joined(two.client.channel('room:without a guard'))).toBe('CHANNEL_ERROR')

  // Whether or not they ever show a sign of life.
  const said: string[] = []
  // `joined` settles with the first status, but here the second one counts too, so all of them are
  // gathered.
  one.client.channel('room:test:mine').subscribe((status) => said.push(status))
  await until(() => said.length === 1)
  // This takes the membership away behind the client's back. The client sends nothing, so the
  // server has to ask again of its own accord, as `endClosed` does.
  await operate('delete from live_notes where id = 30')
  await until(() => said.length > 1)
  // Only the first two are compared, because a client that tries to join again may add more.
  expect(said.slice(0, 2)).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR'])
})

test('a phone whose session was ended from elsewhere hears nothing that is written from then on', async () => {
  const [one, witness] = await Promise.all([someone(), someone()])
  const [heard, later] = await Promise.all([listen(one), listen(witness)])
  await write(60, one.id)
  await until(() => heard.length > 0)
  // Only the session's row goes. The token that the channel joined with keeps its expiry, so
  // looking at that alone wouldn't silence the listener.
  await operate('delete from auth.sessions where user_id = $1', [one.id])
  await write(61, one.id)
  // Rows are told in their order: whoever hears this one would have heard the last.
  await write(62, witness.id)
  await until(() => later.length > 0)
  expect(heard).toEqual(['INSERT 60'])
})

test('nobody floods a room', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  await Promise.all([write(70, one.id, 'loud'), write(71, two.id, 'loud')])
  const heard: string[] = []
  const enter = async ({ client }: Person) => {
    // By default a client doesn't hear its own broadcasts, so `heard` holds only what reaches the
    // second person.
    const room = client.channel('room:test:loud')
    room.on('broadcast', { event: '*' }, ({ event }) => heard.push(event))
    expect(await joined(room)).toBe('SUBSCRIBED')
    return room
  }
  const [speaker] = [await enter(one), await enter(two)]
  await speaker.send({ type: 'broadcast', event: 'long', payload: { words: 'x'.repeat(3_000) } })
  for (let n = 0; n < 200; n++) await speaker.send({ type: 'broadcast', event: 'typing', payload: {} })
  // `Rooms` lets a person say 50 things within ten seconds and then starts counting anew for
  // everybody. If that happens during the loop, 50 + 50 = 100 get through, hence the bound of 110
  // and not of 51.
  await until(() => heard.length >= 50)
  // Leaves time for surplus messages to arrive; otherwise the upper bound would be checked too
  // early.
  await new Promise((done) => setTimeout(done, 200))
  expect([heard.includes('long'), heard.length < 110]).toEqual([false, true])
})

test('where only rows are listened to, nobody can speak or be seen', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  const heard: unknown[] = []
  const enter = async ({ client, id }: Person) => {
    // Both join the same topic, so they would meet here if it were a room.
    const channel = client.channel('notes:of all', { config: { presence: { key: id } } })
    channel.on('postgres_changes', { event: '*', schema: 'public', table: 'live_notes' }, (row) => heard.push(row.new))
    channel.on('broadcast', { event: 'typing' }, (message) => heard.push(message))
    channel.on('presence', { event: 'join' }, (message) => heard.push(message))
    expect(await joined(channel)).toBe('SUBSCRIBED')
    return channel
  }
  const [here] = [await enter(one), await enter(two)]
  // Neither call is awaited, as the test doesn't count on an answer. Had either got through, it
  // would stand in `heard` ahead of the row.
  void here.track({ userId: one.id })
  void here.send({ type: 'broadcast', event: 'typing', payload: {} })
  await new Promise((done) => setTimeout(done, 200))
  // The row belongs to `two`, so of the two channels that share `heard` only one adds it.
  await operate(`insert into live_notes values (40, 'a', $1, 'not for the app')`, [two.id])
  await until(() => heard.length > 0)
  // Of a row only those columns come that the app may read.
  expect(heard).toEqual([{ id: 40, topic: 'a' }])
})

async function openSocket() {
  const address = `${process.env.BACKEND_URL?.replace('http', 'ws')}/realtime/v1/websocket`
  const socket = new WebSocket(`${address}?apikey=${process.env.BACKEND_KEY}&vsn=2.0.0`)
  // Sending on a socket that is still connecting throws, so callers get it only once it is open.
  await new Promise((done) => socket.addEventListener('open', done))
  return socket
}

async function joinText({ client }: Person, topic: string) {
  const { data } = await client.auth.getSession()
  // The array holds join ref, ref, topic, event and payload, in this order. The topic needs its
  // `realtime:` in front, which the client library otherwise adds.
  return JSON.stringify(['1', '1', topic, 'phx_join', { access_token: data.session?.access_token }])
}

test('no more is taken from a socket than is worked off', async () => {
  // The guard sleeps for two seconds, so the join is still being decided while the frames below
  // pile up.
  await operate(`create or replace function may_enter_slowly(_id text, _user uuid) returns boolean language sql as
    $$ select pg_sleep(2) is null $$`)
  await operate(`select guard_rooms('room:slow:', 'may_enter_slowly')`)
  const socket = await openSocket()
  socket.send(await joinText(await someone(), 'realtime:room:slow:1'))
  // That is 400 × 100,000 bytes, 40 MB in all. More than half of it must still wait on this side
  // after a second.
  for (let n = 0; n < 400; n++) socket.send('x'.repeat(100_000))
  await new Promise((done) => setTimeout(done, 1000))
  // What the system itself holds between the two is a few megabytes.
  expect(socket.bufferedAmount).toBeGreaterThan(20_000_000)
  // Once the guard has answered, the rest has to flow again: the server may pause its reading but
  // not stop it.
  await until(() => socket.bufferedAmount === 0)
  socket.close()
  // The guard goes before its function, so that at no time a guard names a function that is gone.
  await operate(`delete from private.guards where prefix = 'room:slow:'`)
  await operate('drop function may_enter_slowly')
})

test('a broken message reaches nobody', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  await Promise.all([write(50, one.id, 'fragile'), write(51, two.id, 'fragile')])
  const topic = 'realtime:room:test:fragile'
  const heard: string[] = []
  const enter = async (person: Person) => {
    const socket = await openSocket()
    // Listening starts before the join is sent, so the answer can't be missed. The first message
    // is taken for it.
    const entered = new Promise((done) => socket.addEventListener('message', done, { once: true }))
    socket.send(await joinText(person, topic))
    await entered
    return socket
  }
  const [speaker, listener] = [await enter(one), await enter(two)]
  listener.addEventListener('message', async ({ data }) => heard.push(await (data as Blob).text()))
  // The header states the lengths of the fields that follow without separators: two refs of one
  // character, the topic and the event. `length` can be set apart from the event, so that a frame
  // can claim more than it holds.
  const frame = (event: Buffer, content: string, length = event.length) =>
    Buffer.concat([
      Buffer.from([3, 1, 1, topic.length, length, 0, 1]),
      Buffer.from(`11${topic}`),
      event,
      Buffer.from(content),
    ])
  // Four broken frames follow: JSON that breaks off, JSON nested 50,000 deep, an event name that
  // isn't UTF-8, and one that claims 255 bytes but has a single one.
  speaker.send(frame(Buffer.from('a'), '{"open":'))
  speaker.send(frame(Buffer.from('b'), '['.repeat(50_000) + ']'.repeat(50_000)))
  speaker.send(frame(Buffer.alloc(200, 0xff), '{}'))
  speaker.send(frame(Buffer.from('c'), '', 255))
  // The whole frame comes last on the same socket. That it arrives shows that the connection
  // outlived the others, and that it arrives alone shows that they were dropped.
  speaker.send(frame(Buffer.from('whole'), '{}'))
  await until(() => heard.length > 0)
  expect(heard).toEqual([expect.stringMatching(/whole\{\}$/)])
  speaker.close()
  listener.close()
})

test('after a lost connection the client is told again', async () => {
  // Gathers the client's connections in the order they are opened: the second entry is the
  // reconnection.
  const sockets: WebSocket[] = []
  class Watched extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols)
      sockets.push(this)
    }
  }
  // `someone` won't do here, because the client has to be built with a transport of its own.
  const { id, email, password } = await newPerson()
  const client = createClient(process.env.BACKEND_URL ?? '', process.env.BACKEND_KEY ?? '', {
    auth: { persistSession: false, autoRefreshToken: false },
    realtime: { transport: Watched, reconnectAfterMs: () => 50 },
  })
  await client.auth.signInWithPassword({ email, password })
  people.push({ client, id, email, password })
  const heard = await listen({ client })
  // Closing the socket underneath the client looks to it like a lost connection, so it connects
  // again; leaving through its own methods would not.
  sockets[0]?.close()
  // Both conditions are needed: just after the close a channel may still call itself joined, on
  // the connection that is gone.
  await until(() => sockets.length === 2 && client.getChannels().every((channel) => channel.state === 'joined'))
  await write(10, id)
  await until(() => heard.length === 1)
})
