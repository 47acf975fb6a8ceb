import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { doorCleared } from '@/core/session/door'
import { store } from '@/platform/store'
import { newPerson, operate } from '../../../../backend/testing'
import { askToShare } from '../connect'
import { CONNECTED_KEY } from '../connected'
import { loadStored, resumeCopies, stopCopies } from '../metrics-store'
import { syncHealth } from './run'
import { owedHealthSync, startHealthSync } from './schedule'

const now = new Date()
const today = isoDay(now)
const walk = { startTime: new Date(now.getTime() - 1000).toISOString(), endTime: now.toISOString(), count: 700 }

let uid: string

const share = (...granted: string[]) =>
  store.setMany([
    ['wendlow.browser.health', JSON.stringify({ Steps: [walk] })],
    ['wendlow.browser.health.granted', JSON.stringify(granted)],
    [CONNECTED_KEY, uid],
  ])
const laid = async () => (await store.keys('wendlow.browser.work:')).length

test('the phone keeps its numbers while the app is closed, for as long as that is wanted', async () => {
  expect(await syncHealth()).toBe(true)

  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
  const kept = async () => (await loadStored(uid, today, today)).days.get(today)?.steps?.healthConnect
  const later = new Date(now.getTime() + 1000)

  // Read only while somebody is here.
  await share('Steps')
  expect([await syncHealth(later), await kept()]).toEqual([true, undefined])
  await owedHealthSync(uid)
  expect([await kept(), await laid()]).toEqual([700, 0])

  await share('Steps', 'BackgroundAccessPermission')
  await owedHealthSync(uid)
  await owedHealthSync(uid)
  expect([await syncHealth(later), await kept(), await laid()]).toEqual([true, 700, 1])

  await stopCopies(uid)
  await owedHealthSync(uid)
  expect([await syncHealth(later), await kept(), await laid()]).toEqual([true, undefined, 0])

  await resumeCopies(uid)
  await owedHealthSync(uid)
  expect(await laid()).toBe(1)
  await owedHealthSync('')
  expect(await laid()).toBe(0)

  // Without a connection nobody knows whether it is wanted: it goes on as it was laid.
  const eva = await newPerson()
  await backend.auth.signInWithPassword({ email: eva.email, password: eva.password })
  await doorCleared()
  await store.set(CONNECTED_KEY, eva.id)
  await startHealthSync()
  const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  await owedHealthSync(eva.id)
  line.mockRestore()
  expect(await laid()).toBe(1)
})

test("the phone's numbers stay with who connected it, and tick their habits also when nobody looks", async () => {
  const [ann, bob] = [await newPerson(), await newPerson()]
  const yesterday = shiftDay(today, -1)
  const noon = new Date(`${yesterday}T12:00:00`).getTime()
  const walks = [0, 1, 2].map((ago) => {
    const end = noon - ago * 86_400_000
    return { startTime: new Date(end - 1000).toISOString(), endTime: new Date(end).toISOString(), count: 8000 }
  })
  await store.setMany([
    ['wendlow.browser.health', JSON.stringify({ Steps: walks })],
    ['wendlow.browser.health.granted', JSON.stringify(['Steps'])],
    [CONNECTED_KEY, ''],
  ])
  const arrive = async ({ email, password, id }: typeof ann) => {
    await backend.auth.signInWithPassword({ email, password })
    const { data } = await backend.from('habits').insert({ name: 'Walk' }).select('id').single()
    const rule = { habit_id: data?.id ?? '', metric: 'steps', threshold: 8000, created_at: '2026-01-01' }
    await operate(
      'insert into habit_rules (user_id, habit_id, metric, threshold, created_at) values ($1, $2, $3, $4, $5)',
      [id, ...Object.values(rule)],
    )
  }
  const left = async ({ id }: typeof ann) => ({
    days: [...(await loadStored(id, shiftDay(today, -14), today)).days.keys()].length,
    ticks: (await backend.from('habit_logs').select('date')).data?.map(({ date }) => date),
  })
  await arrive(ann)
  await owedHealthSync(ann.id)
  expect(await left(ann)).toEqual({ days: 0, ticks: [] })
  expect((await askToShare(['Steps'])).granted).toEqual(new Set(['Steps']))
  await owedHealthSync(ann.id)
  expect(await left(ann)).toEqual({ days: 3, ticks: [yesterday] })

  await arrive(bob)
  await owedHealthSync(bob.id)
  expect(await left(bob)).toEqual({ days: 0, ticks: [] })
})
