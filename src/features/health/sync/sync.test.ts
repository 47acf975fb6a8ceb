import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { loadStored, resumeCopies, stopCopies } from '../metrics-store'
import { syncHealth } from './run'
import { owedHealthSync } from './schedule'

const now = new Date()
const today = isoDay(now)
const walk = { startTime: new Date(now.getTime() - 1000).toISOString(), endTime: now.toISOString(), count: 700 }

const share = (...granted: string[]) =>
  store.setMany([
    ['wendlow.browser.health', JSON.stringify({ Steps: [walk] })],
    ['wendlow.browser.health.granted', JSON.stringify(granted)],
  ])
const laid = async () => (await store.keys('wendlow.browser.work:')).length

test('the phone keeps its numbers while the app is closed, for as long as that is wanted', async () => {
  expect(await syncHealth()).toBe(true)

  const { email, password, id: uid } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  const kept = async () => (await loadStored(uid, today, today)).days.get(today)?.steps
  const later = new Date(now.getTime() + 1000)

  // Read only while somebody is here.
  await share('Steps')
  expect([await syncHealth(later), await kept()]).toEqual([true, undefined])
  await owedHealthSync(uid)
  expect([await kept(), await laid()]).toEqual([{ healthConnect: 700 }, 0])

  await share('Steps', 'BackgroundAccessPermission')
  await owedHealthSync(uid)
  await owedHealthSync(uid)
  expect([await syncHealth(later), await kept(), await laid()]).toEqual([true, { healthConnect: 700 }, 1])

  await stopCopies(uid)
  await owedHealthSync(uid)
  expect([await syncHealth(later), await kept(), await laid()]).toEqual([true, undefined, 0])

  await resumeCopies(uid)
  await owedHealthSync(uid)
  expect(await laid()).toBe(1)
  await owedHealthSync('')
  expect(await laid()).toBe(0)
})
