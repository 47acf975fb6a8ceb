import { createClient, type RealtimeChannel } from '@supabase/supabase-js'
import { newPerson, operate, type Person } from '../testing.ts'
import { hangingUp } from './hanging-up.ts'

const people: Person[] = []

async function someone() {
  const person = await newPerson()
  people.push(person)
  return person
}

beforeAll(async () => {
  await operate('create table if not exists live_notes (id int primary key, topic text, owner uuid)')
  await operate(`create or replace function live_note_readers(_row live_notes) returns uuid[] language sql as
    $$ select array[_row.owner] $$`)
  await operate(`select make_live('live_notes', 'live_note_readers')`)
  await operate(`create or replace function may_enter_test_room(_id text, _user uuid) returns boolean language sql as
    $$ select _id = _user::text $$`)
  await operate(`select guard_rooms('room:test:', 'may_enter_test_room')`)
})

afterAll(async () => {
  await hangingUp(() => Promise.all(people.map(({ client }) => client.removeAllChannels())))
  await operate('drop table live_notes cascade')
  await operate(`delete from private.guards where prefix = 'room:test:'`)
})

/** Waits until a channel has reached one of its ends. */
const joined = (channel: RealtimeChannel) =>
  new Promise<string>((done) => channel.subscribe((status) => status !== 'CLOSED' && done(status)))

async function until(isSo: () => boolean) {
  for (let i = 0; i < 200 && !isSo(); i++) await new Promise((done) => setTimeout(done, 20))
  expect(isSo()).toBe(true)
}

/** Hears what a person is told of the table, as "INSERT 1". */
async function listen({ client }: Pick<Person, 'client'>, filter?: string) {
  const heard: string[] = []
  const channel = client
    .channel(`notes:${Math.random()}`)
    .on('postgres_changes', { event: '*', schema: 'public', table: 'live_notes', filter }, (change) =>
      heard.push(`${change.eventType} ${(change.eventType === 'DELETE' ? change.old : change.new).id}`),
    )
  expect(await joined(channel)).toBe('SUBSCRIBED')
  return heard
}

const write = (id: number, owner: string, topic = 'a') =>
  operate('insert into live_notes values ($1, $2, $3)', [id, topic, owner])

test('changed rows are told to their readers, and to nobody else', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  const [all, onlyB, others] = await Promise.all([listen(one), listen(one, 'topic=eq.b'), listen(two)])
  await write(1, one.id)
  await write(2, one.id, 'b')
  await operate(`update live_notes set topic = 'c' where id = 1`)
  await operate('delete from live_notes where id = 1')
  await write(3, two.id)
  await until(() => all.length === 4 && others.length === 1)
  expect(all).toEqual(['INSERT 1', 'INSERT 2', 'UPDATE 1', 'DELETE 1'])
  expect(onlyB).toEqual(['INSERT 2'])
  expect(others).toEqual(['INSERT 3'])
})

test('people in a room see each other and hear each other, but not themselves', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  const heard: string[] = []
  const enter = async ({ client, id }: Person) => {
    const room = client.channel('room:open:1', { config: { broadcast: { self: false }, presence: { key: id } } })
    room.on('presence', { event: 'sync' }, () => {})
    room.on('broadcast', { event: 'typing' }, ({ payload }) => heard.push(`${id} hears ${payload.userId}`))
    expect(await joined(room)).toBe('SUBSCRIBED')
    await room.track({ userId: id })
    return room
  }
  const [here, there] = [await enter(one), await enter(two)]
  await until(() => [here, there].every((room) => Object.keys(room.presenceState()).length === 2))
  await here.send({ type: 'broadcast', event: 'typing', payload: { userId: one.id } })
  await until(() => heard.length > 0)
  expect(heard).toEqual([`${two.id} hears ${one.id}`])

  await hangingUp(() => two.client.realtime.disconnect())
  await until(() => Object.keys(here.presenceState()).join() === one.id)
})

test('a guarded room lets in only whom its guard knows', async () => {
  const [one, two] = await Promise.all([someone(), someone()])
  expect(await joined(one.client.channel(`room:test:${one.id}`))).toBe('SUBSCRIBED')
  expect(await joined(two.client.channel(`room:test:${one.id}`))).toBe('CHANNEL_ERROR')
})

test('after a lost connection the client is told again', async () => {
  const sockets: WebSocket[] = []
  class Watched extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols)
      sockets.push(this)
    }
  }
  const { id, email, password } = await newPerson()
  const client = createClient(process.env.BACKEND_URL ?? '', process.env.BACKEND_KEY ?? '', {
    auth: { persistSession: false, autoRefreshToken: false },
    realtime: { transport: Watched, reconnectAfterMs: () => 50 },
  })
  await client.auth.signInWithPassword({ email, password })
  people.push({ client, id, email, password })
  const heard = await listen({ client })
  sockets[0]?.close()
  await until(() => sockets.length === 2 && client.getChannels().every((channel) => channel.state === 'joined'))
  await write(10, id)
  await until(() => heard.length === 1)
})
