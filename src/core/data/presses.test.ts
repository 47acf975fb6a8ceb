import { newPerson } from '../../../backend/testing'
import { failed } from './answer'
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

test.each([[[1]], [[2]], [[3]], [[1, 2]], [[2, 3]], [[1, 2, 3]]])(
  'of three quick taps, on two pages, each is one glass, though the answers to %j get lost',
  async (lost) => {
    let sent = 0
    globalThis.fetch = async (input, init) => {
      const turn = init?.method === 'POST' ? ++sent : 0
      const answer = await realFetch(input, init)
      if (lost.includes(turn)) throw new TypeError('fetch failed')
      return answer
    }
    const onToday = (): Promise<unknown> => drink(onToday)
    const onWater = (): Promise<unknown> => drink(onWater)
    await Promise.all([onToday(), onWater(), onWater()])
    // A page that shows them reads them again whenever one was written.
    let counted = 0
    for (let reads = 0; reads < 10; reads += 1) {
      counted = (await glasses()).length
      await new Promise((done) => setTimeout(done, 50))
    }
    expect(counted).toBe(3)
    await onToday()
    expect(await glasses()).toHaveLength(4)
  },
)

test('once its row shows, the press goes on by itself, and the next is one more', async () => {
  loseAnswer()
  const done = new Promise((tell) => void drink(async () => tell(await drink())))
  while (globalThis.fetch !== realFetch) await new Promise((wait) => setTimeout(wait, 10))
  const [shown] = await glasses()
  expect(await done).toEqual({ state: 'ready', value: { id: shown?.id } })
  await drink()
  expect(await glasses()).toHaveLength(2)
})

test('what is pressed goes out as nothing else whose name begins like its own', async () => {
  const sent: string[] = []
  const eat = (food: string) =>
    pressEach(`${uid} ${food}`, 'food_logs', async (id) => {
      sent.push(id)
      return failed('offline')
    })
  for (const food of ['Rice 2', 'Rice cake', 'Rice', 'Rice']) await eat(food)
  expect(sent.map((id) => sent.indexOf(id))).toEqual([0, 1, 2, 2])
})
