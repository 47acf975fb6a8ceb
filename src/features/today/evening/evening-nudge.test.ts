import { isoDay, shiftDay } from '@/core/days'
import { type Backend, newPerson, operate, type Person, startBackend } from '../../../../backend/testing'
import type { GrowthPulse } from './line-rules'

const today = isoDay(new Date())

type App = typeof import('./evening-nudge') &
  typeof import('./line-rules') &
  typeof import('./pulse-store') &
  typeof import('@/features/notifications/nudges') &
  typeof import('@/platform/notifications')

let server: Backend
let me: Person
let app: App

beforeAll(async () => {
  server = await startBackend()
  me = await newPerson(server.url)
  process.env.EXPO_PUBLIC_BACKEND_URL = server.url
  jest.resetModules()
  const { backend } = require('@/core/data/backend')
  await backend.auth.signInWithPassword(me)
  await require('@/platform/store').store.set('wendlow.browser.notices', 'granted')
  app = {
    ...require('./evening-nudge'),
    ...require('./line-rules'),
    ...require('./pulse-store'),
    ...require('@/features/notifications/nudges'),
    ...require('@/platform/notifications'),
  }
  await app.saveQuietHours({ on: false, start: 0, end: 0 })
})
afterAll(() => server?.stop())

const laidTitles = async () => (await app.laidNotices()).map(({ content }) => content.title)

test('the pulse tells how long the diary was left alone, and which circle waits for somebody', async () => {
  expect(await app.buildPulse(me.id, today)).toEqual({
    daysSinceLastEntry: null,
    recentMood: null,
    moodLoggedAt: null,
    circleAtRisk: null,
  })
  const other = await newPerson(server.url)
  const made = await me.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await other.client.rpc('join_circle', { code: made.data?.join_code })
  // Nobody owes a day before they joined.
  await operate(
    `update circle_members set joined_at = now() - interval '9 days' where circle_id = $1`,
    [made.data?.id],
    server.url,
  )
  const habit = { circle_id: made.data?.id, name: 'Evening walk' }
  const habit_id = (await me.client.from('circle_habits').insert(habit).select('id').single()).data?.id
  const tick = (who: Person, days: number[]) =>
    who.client.from('circle_habit_checkins').insert(days.map((n) => ({ habit_id, local_date: shiftDay(today, -n) })))
  await me.client.from('journal_entries').insert({ date: shiftDay(today, -4), content: '<p>x</p>', mood: 'calm' })
  await Promise.all([tick(me, [0, 1, 2, 3]), tick(other, [1, 2, 3, 5])])

  // They have done their part, and only somebody else may still end it.
  expect(await app.buildPulse(me.id, today)).toMatchObject({ circleAtRisk: null })
  await me.client.from('circle_habit_checkins').delete().eq('local_date', today).eq('user_id', me.id)
  await tick(other, [0])
  const circleAtRisk = { title: 'Evening walk', count: 3, someTicked: true }
  expect(await app.buildPulse(me.id, today)).toMatchObject({ daysSinceLastEntry: 4, recentMood: 'calm', circleAtRisk })
  await tick(me, [0])
  expect(await app.buildGrowthPulse(me.id, today)).toMatchObject({ circleAtRisk: null, plans: [] })
  // Tomorrow it is open again, and a day longer.
  const tomorrow = await app.buildPulse(me.id, shiftDay(today, 1))
  expect(tomorrow).toMatchObject({ daysSinceLastEntry: 5, circleAtRisk: { count: 4, someTicked: false } })
  // Nobody is nudged about a circle that they are away from.
  const away = { _circle: made.data?.id, _until: null, _note: null, _today: today }
  await me.client.rpc('set_circle_away', away)
  expect(await app.buildPulse(me.id, shiftDay(today, 1))).toMatchObject({ circleAtRisk: null })
})

test('the next evening has the line that will be true then, and none without one', async () => {
  const choose = async (on: boolean, hour: number) => {
    await app.saveAccountabilityState(on, hour)
    await app.rearmEveningNudge(me.id)
  }
  const write = (days: number) =>
    me.client.from('journal_entries').insert({ date: shiftDay(today, -days), content: '<p>x</p>' })
  await me.client.from('journal_entries').delete().eq('user_id', me.id)
  // Midnight is tomorrow at any time of day: three days after this page, though today it is two.
  await write(2)
  await Promise.all([choose(true, 5), choose(true, 0)])
  expect(await laidTitles()).toEqual(['Still here'])
  expect(await app.laidNotices()).toMatchObject([{ trigger: { date: app.nextEvening(0, new Date()) } }])

  // Without a connection the line that is laid keeps to the hour and to the quiet ones.
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  const hours = async () =>
    (await app.laidNotices()).map(({ trigger }) => String((trigger as { date: Date }).date).slice(16, 21))
  await choose(true, 23)
  expect(await hours()).toEqual(['23:00'])
  await app.saveQuietHours({ on: true, start: 19, end: 8 })
  expect(await hours()).toEqual(['18:30'])
  await app.saveQuietHours({ on: false, start: 0, end: 0 })
  await app.rearmEveningNudge(me.id)
  expect(await hours()).toEqual(['23:00'])
  offline.mockRestore()

  await choose(false, 0)
  expect(await laidTitles()).toEqual([])
  await choose(true, 0)
  expect(await laidTitles()).toEqual(['Still here'])
  await app.rearmEveningNudge('')
  expect(await laidTitles()).toEqual([])
  await choose(true, 0)
  await write(0)
  await app.rearmEveningNudge(me.id)
  expect(await laidTitles()).toEqual([])
})

test("the evening asks for nothing more of a plan once the day's task is ticked", async () => {
  const plan_id = crypto.randomUUID()
  const _plan = { id: plan_id, title: 'Spanish', duration_days: 20, start_date: shiftDay(today, -9) }
  const _tasks = Array.from({ length: 20 }, (_, at) => ({ day_number: at + 1, task_text: 'Ten words' }))
  const { error } = await me.client.rpc('create_plan', { _plan, _tasks, _habits: [] })
  expect(error).toBeNull()
  const line = async () => app.accountabilityLine((await app.buildGrowthPulse(me.id, today)) as GrowthPulse)
  expect(await line()).toMatchObject({ title: 'Spanish', body: expect.stringContaining('One task tonight') })
  await me.client.from('plan_tasks').update({ is_done: true }).match({ plan_id, day_number: 10 })
  expect(await line()).toBeNull()
})

test('an hour that has passed is tomorrow, also over a change of the clocks', () => {
  for (let day = 1; day <= 365; day++) {
    const now = new Date(2026, 0, day, 21, 30)
    expect(app.nextEvening(21, now)).toEqual(new Date(2026, 0, day + 1, 21))
    expect(app.nextEvening(22, now)).toEqual(new Date(2026, 0, day, 22))
  }
})
