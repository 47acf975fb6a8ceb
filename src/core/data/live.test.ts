import { hangingUp } from '../../../backend/realtime/hanging-up'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { backend } from './backend'
import type { TableName } from './changed'
import { enterRoom, listenToRows } from './live'

let mockComeBack = () => {}
jest.mock('@/platform/app-state', () => ({
  isInFront: () => true,
  onAppState: (listener: (state: string) => void) => {
    mockComeBack = () => listener('active')
    return () => {}
  },
}))

const sent = jest.spyOn(WebSocket.prototype, 'send')
let me: Person
let other: Person

beforeAll(async () => {
  await operate('create table if not exists told_notes (id int primary key, owner uuid)')
  await operate('grant select on told_notes to authenticated')
  await operate(`create or replace function told_note_readers(_row told_notes) returns uuid[] language sql as
    $$ select array[_row.owner] $$`)
  await operate(`select make_live('told_notes', 'told_note_readers')`)
  await operate(`create or replace function may_enter_told(_id text, _user uuid) returns boolean language sql as
    $$ select _id = 'ours' $$`)
  await operate(`select guard_rooms('room:told:', 'may_enter_told')`)
  ;[me, other] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
})

afterAll(async () => {
  await hangingUp(() => Promise.all([backend.removeAllChannels(), other.client.removeAllChannels()]))
  await backend.auth.stopAutoRefresh()
  await operate('drop table told_notes cascade')
  await operate(`delete from private.guards where prefix = 'room:told:'`)
})

async function until(isSo: () => boolean, ms = 10_000) {
  for (const end = Date.now() + ms; !isSo() && Date.now() < end; ) await new Promise((done) => setTimeout(done, 20))
  expect(isSo()).toBe(true)
}

test('a line that died while the phone slept is replaced soon after the return, and what was missed is asked for', async () => {
  const heard: unknown[] = []
  let asked = 0
  const stop = listenToRows([{ table: 'told_notes' as TableName }], {
    change: ({ event, row }) => heard.push(`${event} ${row.id}`),
    catchUp: () => {
      asked += 1
    },
  })
  await until(() => asked === 1)
  await operate('insert into told_notes values (1, $1)', [me.id])
  await until(() => heard.length === 1)

  const dead = sent.mock.contexts.at(-1)
  if (!dead) throw new Error('There was no line')
  dead.send = () => {}
  dead.onmessage = null
  await operate('insert into told_notes values (2, $1)', [me.id])
  mockComeBack()
  expect(asked).toBe(2)
  await until(() => asked === 3)
  await operate('delete from told_notes where id = 1')
  await until(() => heard.length === 2)
  expect(heard).toEqual(['INSERT 1', 'DELETE 1'])
  await hangingUp(async () => stop())
})

test('who leaves a room and comes back at once is heard and seen there', async () => {
  const heard: unknown[] = []
  let here: ReadonlySet<string> = new Set()
  const theirs = other.client.channel('room:told:ours', {
    config: { private: true, presence: { key: other.id }, broadcast: { self: false } },
  })
  theirs.on('presence', { event: 'sync' }, () => {})
  theirs.on('broadcast', { event: 'typing' }, ({ payload }) => heard.push(payload))
  await new Promise((done) => theirs.subscribe((status) => status === 'SUBSCRIBED' && done(null)))
  await theirs.track({})

  const enter = () =>
    enterRoom('room:told:ours', me.id, {
      hear: { typing: (payload) => heard.push(payload) },
      here: (ids) => {
        here = ids
      },
    })
  const first = enter()
  await until(() => here.size === 2)
  await hangingUp(async () => first.leave())
  here = new Set()
  const again = enter()
  await until(() => here.has(other.id) && here.has(me.id))
  again.send('typing', { from: 'me' })
  await until(() => heard.length === 1)
  await theirs.send({ type: 'broadcast', event: 'typing', payload: { from: 'them' } })
  await until(() => heard.length === 2)
  expect(heard).toEqual([{ from: 'me' }, { from: 'them' }])
  await hangingUp(async () => again.leave())
})

test('whoever may not enter a room is told once that it is closed', async () => {
  let told = 0
  const room = enterRoom(`room:circle_messages:${crypto.randomUUID()}`, me.id, {
    closed: () => {
      told += 1
    },
  })
  await until(() => told > 0)
  // The client asks again after a second.
  await new Promise((done) => setTimeout(done, 1500))
  expect(told).toBe(1)
  await hangingUp(async () => room.leave())
})
