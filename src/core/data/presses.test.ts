import { newPerson } from '../../../backend/testing'
import { backend } from './backend'
import { pressEach } from './presses'
import { addOnce } from './writes'

const realFetch = globalThis.fetch
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})
afterEach(() => {
  globalThis.fetch = realFetch
})
afterAll(() => backend.auth.stopAutoRefresh())

/** The next insert arrives, and its answer doesn't. */
function loseAnswer() {
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    if (init?.method !== 'POST') return answer
    globalThis.fetch = realFetch
    throw new TypeError('fetch failed')
  }
}

const glasses = async () => (await backend.from('water_logs').select('id, ml')).data ?? []
const drink = (goOn?: () => unknown) =>
  pressEach(
    `water ${uid}`,
    'water_logs',
    (id) => addOnce('water_logs', { id, ml: 250, local_date: '2026-05-01' }, { back: ['id'] }),
    goOn,
  )

test('a press whose answer got lost is the same one when it is tried again, and the next is one more', async () => {
  loseAnswer()
  expect(await drink()).toMatchObject({ why: 'offline' })
  expect(await drink()).toMatchObject({ state: 'ready' })
  expect(await glasses()).toHaveLength(1)
  await Promise.all([drink(), drink()])
  expect(await glasses()).toHaveLength(3)
})

test('once its row shows, the press goes on by itself, and the next is one more', async () => {
  loseAnswer()
  const done = new Promise((tell) => void drink(async () => tell(await drink())))
  while (globalThis.fetch !== realFetch) await new Promise((wait) => setTimeout(wait, 10))
  const [shown] = await glasses()
  expect(await done).toEqual({ state: 'ready', value: { id: shown?.id } })
  await drink()
  expect(await glasses()).toHaveLength(2)
})
