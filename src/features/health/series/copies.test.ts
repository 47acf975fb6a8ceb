import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { CONNECTED_KEY } from '../connected'
import { loadStored, saveMetric } from '../metrics-store'
import { copyLately } from './copies'
import { loadHub } from './load-hub'

const now = new Date()
now.setHours(20, 0, 0, 0)
const today = isoDay(now)
const yesterday = shiftDay(today, -1)
const at = (hour: number) => new Date(`${yesterday}T${String(hour).padStart(2, '0')}:00:00`).toISOString()

let uid: string

type Says = { steps: number; slept: number; kg: number; weighed: number }

const recordsOf = ({ steps, slept, kg, weighed }: Says) => ({
  Steps: [{ startTime: at(9), endTime: at(10), count: steps }],
  SleepSession: [{ startTime: at(4), endTime: at(4 + slept) }],
  Weight: [{ time: at(weighed), weight: { inKilograms: kg } }],
})

/** The browser as one of somebody's phones. */
async function take(phone: string, says: Says) {
  const records = recordsOf(says)
  await store.setMany([
    ['wendlow.browser.health', JSON.stringify(records)],
    ['wendlow.browser.health.granted', JSON.stringify(Object.keys(records))],
    [CONNECTED_KEY, uid],
    [`wendlow:health:phone:${uid}`, phone],
  ])
}

/** What the health page shows of yesterday, what is stored, and what it would still copy. */
async function shown() {
  const hub = await loadHub(uid, now)
  const stored = (await loadStored(uid, yesterday, yesterday)).days.get(yesterday)
  const page = [hub.steps, hub.sleep, hub.weight].map((series) => series.at(-2)?.value)
  const kept = [stored?.steps, stored?.sleep, stored?.weight].map((number) => number?.healthConnect)
  return { page, kept, due: hub.copies.map(({ metric }) => metric) }
}
const same = (...numbers: number[]) => ({ page: numbers, kept: numbers, due: [] })

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

const POCKET = { steps: 9200, slept: 7, kg: 71, weighed: 8 }
const DRAWER = { steps: 40, slept: 2, kg: 70, weighed: 7 }

test('a second phone takes nothing from what the first has counted, and each corrects its own', async () => {
  const [pocket, drawer] = [uuidv4(), uuidv4()]
  await take(pocket, POCKET)
  await copyLately(uid, now)
  await take(drawer, DRAWER)
  await copyLately(uid, now)
  expect(await shown()).toEqual(same(9200, 420, 71))

  await take(drawer, { steps: 9300, slept: 2, kg: 70.5, weighed: 9 })
  await copyLately(uid, now)
  expect(await shown()).toEqual(same(9300, 420, 70.5))
  // Another app there had counted twice, and the scales were set.
  await take(drawer, { steps: 300, slept: 2, kg: 70.4, weighed: 9 })
  await copyLately(uid, now)
  expect(await shown()).toEqual(same(9200, 420, 70.4))

  // As new as its correction, also on the phone that only knows when it was weighed.
  await take(pocket, { ...POCKET, slept: 6, kg: 71.2 })
  await copyLately(uid, now)
  expect(await shown()).toEqual(same(9200, 360, 71.2))
  // And once more.
  await take(pocket, { ...POCKET, slept: 6, kg: 71.3 })
  await copyLately(uid, now)
  expect(await shown()).toEqual(same(9200, 360, 71.3))
})

test('the same weight again is as new as it was measured', async () => {
  const [one, other] = [uuidv4(), uuidv4()]
  for (const [phone, kg, weighed] of [
    [one, 71, 8],
    [other, 72, 9],
    [one, 71, 10],
  ] as const) {
    await take(phone, { ...POCKET, kg, weighed })
    await copyLately(uid, now)
  }
  await take(other, { ...POCKET, kg: 72, weighed: 9 })
  expect(await shown()).toEqual(same(9200, 420, 71))
})

test('a phone with an older app shows what it counts, and neither writes over the other for ever', async () => {
  const pocket = uuidv4()
  await take(pocket, POCKET)
  await copyLately(uid, now)
  const newest = async () => {
    const copies = backend.from('health_metrics').select('id, value').eq('metric_type', 'steps')
    return (await copies.order('created_at', { ascending: false })).data?.[0]
  }
  // It corrects the newest copy by its id; the one after it sent the whole row.
  expect(await saveMetric(uid, yesterday, 'steps', 40, 'health_connect')).toBeNull()
  expect([(await newest())?.value, await shown()]).toEqual([40, same(9200, 420, 71)])
  await backend.from('health_metrics').delete().is('phone_id', null)
  const row = {
    user_id: uid,
    date: yesterday,
    metric_type: 'steps',
    value: 50,
    unit: 'steps',
    source: 'health_connect',
  }
  expect((await backend.from('health_metrics').upsert([{ id: (await newest())?.id, ...row }])).error).toBeNull()
  expect([(await newest())?.value, await shown()]).toEqual([50, same(9200, 420, 71)])
})

test('a server that knows no phones keeps the greater count all the same', async () => {
  const send = globalThis.fetch
  const older = jest.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    const unknown = { code: 'PGRST204', message: "Could not find the 'phone_id' column in the schema cache" }
    return String(init?.body).includes('phone_id')
      ? Promise.resolve(new Response(JSON.stringify(unknown), { status: 400 }))
      : send(url, init)
  })
  try {
    await take(uuidv4(), POCKET)
    await copyLately(uid, now)
    await take(uuidv4(), DRAWER)
    await copyLately(uid, now)
    expect(await shown()).toEqual(same(9200, 420, 71))
    await take(uuidv4(), { ...DRAWER, steps: 9300 })
    await copyLately(uid, now)
    expect(await shown()).toEqual(same(9300, 420, 71))
  } finally {
    older.mockRestore()
  }
})
