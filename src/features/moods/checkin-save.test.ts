import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../backend/testing'
import type { CheckinInput } from './checkin-store'

// A build that keeps writes for later.
process.env.EXPO_PUBLIC_OFFLINE_WRITES = '1'
const { backend } = require('@/core/data/backend') as typeof import('@/core/data/backend')
const outbox = require('@/core/data/outbox') as typeof import('@/core/data/outbox')
const { saveCheckin } = require('./checkin-save') as typeof import('./checkin-save')
const store = require('./checkin-store') as typeof import('./checkin-store')

const calm: CheckinInput = { mood: 'calm', energy: null, tags: [], note: '', source: 'today' }
const realFetch = globalThis.fetch

let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  outbox.registerSender('checkin', store.sendCheckin)
  outbox.registerSender('checkin_unsend', store.sendTakenBack)
})
afterEach(() => {
  globalThis.fetch = realFetch
})

const moment = () => new Promise((done) => setTimeout(done, 20))
const told = async () => (await outbox.outboxOf(me.id)).filter(outbox.isToldOf).length
async function sync() {
  for (let n = 0; n < 100 && (await outbox.outboxOf(me.id)).length > 0; n += 1) {
    await outbox.flushOutbox(me.id)
    await moment()
  }
}
const stored = async () => (await me.client.from('mood_checkins').select('id, mood')).data

/** Requests go out, and are held wherever this says. */
function hold(where: 'before' | 'after') {
  let release = () => {}
  const held = new Promise<void>((done) => {
    release = done
  })
  const went = new Promise<void>((began) => {
    globalThis.fetch = async (input, init) => {
      if (where === 'before') began()
      if (where === 'before') await held
      const answer = await realFetch(input, init)
      began()
      await held
      return answer
    }
  })
  return { went, release }
}

test('on a line on which requests hang a mood is kept at once, and nothing says that it waits', async () => {
  const line = hold('before')
  const id = uuidv4()
  expect(await saveCheckin(me.id, calm, id)).toMatchObject({ state: 'ready', value: { id, mood: 'calm' } })
  await line.went
  expect([(await outbox.outboxOf(me.id)).map(({ key }) => key), await told()]).toEqual([[id], 0])
  line.release()
  await sync()
  expect(await stored()).toEqual([{ id, mood: 'calm' }])
})

test.each(['before', 'after'] as const)(
  'one that is taken back while it is on its way, %s it arrives, stays away',
  async (where) => {
    const line = hold(where)
    const id = uuidv4()
    await saveCheckin(me.id, calm, id)
    await line.went
    expect(await store.takeBackCheckin(me.id, id)).toMatchObject({ state: 'ready' })
    await moment()
    line.release()
    await sync()
    expect(await stored()).toEqual([])
  },
)

test('one that arrived without an answer is taken back without a connection, and shows on no list until it is gone', async () => {
  globalThis.fetch = async (input, init) => {
    await realFetch(input, init)
    throw new TypeError('fetch failed')
  }
  const [id, other] = [uuidv4(), uuidv4()]
  await saveCheckin(me.id, calm, id)
  while ((await told()) === 0) await moment()
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
  await store.takeBackCheckin(me.id, id)
  expect(await told()).toBe(0)
  await moment()
  globalThis.fetch = realFetch
  expect(await stored()).toEqual([{ id, mood: 'calm' }])
  await store.addCheckin(me.id, { ...calm, mood: 'happy' }, other)
  const day = (await store.checkinsSince(me.id, store.aDayAgo())).rows
  expect(day.map(({ mood }) => mood)).toEqual(['happy'])
  await sync()
  expect(await stored()).toEqual([{ id: other, mood: 'happy' }])
})
