/** @jest-environment ./scripts/jest/changing-clocks.ts */
import type { Faith, FaithSettings } from '../faith-store'

// A build with faith tells it before anything of the app runs.
let app: Awaited<ReturnType<typeof loadApp>>
async function loadApp() {
  Object.assign(globalThis, { WENDLOW: { faith: '1' } })
  return {
    ...(await import('@/core/data/backend')),
    ...(await import('@/platform/notifications')),
    ...(await import('@/platform/store')),
    ...(await import('@/features/notifications/nudges')),
    ...(await import('@/features/notifications/quiet-mode')),
    ...(await import('../faith-store')),
    ...(await import('./prayer-reminders')),
    ...(await import('../../../../backend/testing')),
  }
}
beforeAll(async () => {
  app = await loadApp()
})

const faith = (change: Partial<FaithSettings>): Faith => ({
  settings: { ...app.DEFAULT_FAITH, prayerOn: true, cityKey: 'pk-karachi', ...change },
  years: [],
})
const awake = { on: false, start: 22, end: 8 }

/** The first ones, by the phone's clock in Cairo. */
const first = (of: Faith, quiet: typeof awake, now: string, count = 3) =>
  app
    .remindersOf(of, quiet, new Date(now))
    .slice(0, count)
    .map(({ at, content }) => `${at.toString().slice(0, 21)} ${content.body}`)

test('a prayer is told at its moment in its city, wherever the phone is', () => {
  const all = faith({ remind: ['fajr', 'dhuhr', 'isha'] })
  expect(first(all, awake, '2027-01-07T12:00')).toEqual([
    'Thu Jan 07 2027 16:19 Isha is at 7:19',
    'Fri Jan 08 2027 02:57 Fajr is at 5:57',
    "Fri Jan 08 2027 09:40 Jumu'ah is at 12:40",
  ])
  expect(app.remindersOf(all, awake, new Date('2027-01-07T12:00'))).toHaveLength(19)
  // In New York it is still the evening before.
  expect(first(faith({ cityKey: 'us-new-york', remind: ['isha'] }), awake, '2027-01-07T00:30', 1)).toEqual([
    'Thu Jan 07 2027 01:16 Isha is at 6:16',
  ])
})

test('quiet hours are those of the phone, and Fajr may pass them', () => {
  const quiet = { on: true, start: 22, end: 8 }
  const told = (change: Partial<FaithSettings>) =>
    app.remindersOf(faith({ remind: ['fajr', 'isha'], ...change }), quiet, new Date('2027-01-07T12:00')).length
  expect([told({}), told({ fajrInQuiet: true })]).toEqual([7, 13])
})

test('they outlast quiet mode and a sign-out, take no place from others, and go when prayers are switched off', async () => {
  const me = await app.newPerson()
  await app.backend.auth.signInWithPassword(me)
  await app.store.set('wendlow.browser.notices', 'granted')
  await app.saveQuietHours(awake)
  const lay = async (change: Partial<FaithSettings> = {}) => {
    await app.saveFaith(me.id, change)
    await app.layPrayerReminders(me.id)
    return (await app.laidNotices()).map(({ identifier, content: { body } }) => `${identifier} ${body}`).sort()
  }
  const remind = ['fajr', 'dhuhr', 'asr'] as const
  const laid = await lay({ prayerOn: true, cityKey: 'pk-karachi', remind: [...remind] })
  expect(laid.length).toBeGreaterThan(17)

  await app.setQuiet(true)
  await app.setQuiet(false)
  expect(await lay()).toEqual(laid)
  await app.forgetNudgesOnThisPhone()
  expect(await app.laidNotices()).toEqual([])
  expect(await lay()).toEqual(laid)

  const tomorrow = new Date(Date.now() + 86_400_000)
  tomorrow.setHours(20, 0)
  expect(await app.scheduleNudge('writing', tomorrow, { title: 'Today', body: 'One line' })).not.toBeNull()
  const moved = await lay({ cityKey: 'gb-london' })
  expect(moved).not.toEqual(expect.arrayContaining(laid.slice(0, 3)))
  expect(moved.length).toBeGreaterThan(17)
  expect(await lay({ prayerOn: false })).toHaveLength(1)
})
