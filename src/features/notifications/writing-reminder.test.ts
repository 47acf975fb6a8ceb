/** @jest-environment ./scripts/jest/changing-clocks.ts */
import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson } from '../../../backend/testing'
import { cancelNudges, forgetNudgesOnThisPhone, saveQuietHours, scheduleNudge } from './nudges'
import { formatHour, loadReminderState, rollDailyReminder, saveReminderState } from './writing-reminder'
import { dailyMoments, writingLine } from './writing-rules'

beforeEach(async () => {
  await store.set('wendlow.browser.notices', 'granted')
  await forgetNudgesOnThisPhone()
  await cancelNudges('writing')
})

/** The laid notifications' days, counted from today, and their local times. */
async function laid() {
  const today = isoDay(new Date())
  const days = Array.from({ length: 8 }, (_, n) => shiftDay(today, n))
  return (await laidNotices())
    .map(({ trigger }) => (trigger && 'date' in trigger ? trigger.date : new Date(0)))
    .sort((a, b) => a.getTime() - b.getTime())
    .map((at) => `${days.indexOf(isoDay(at))} ${at.toTimeString().slice(0, 5)}`)
}

test('each day has its line, and a week later the same one', () => {
  expect(writingLine(new Date(2026, 0, 1, 23, 59))).toBe('Your page for today is open. One line is enough.')
  expect(writingLine(new Date(2026, 0, 2))).toBe('What stayed with you today?')
  expect(writingLine(new Date(2026, 0, 8))).toBe(writingLine(new Date(2026, 0, 1)))
})

test('a week of moments is a week of days, whatever the clocks do', () => {
  for (let day = 1; day <= 365; day++) {
    const now = new Date(2026, 0, day, 20, 30)
    const moments = dailyMoments(20, 0, now)
    expect(moments.map(isoDay)).toEqual([1, 2, 3, 4, 5, 6].map((n) => shiftDay(isoDay(now), n)))
    expect(new Set(moments.map((at) => at.toTimeString().slice(0, 5)))).toEqual(new Set(['20:00']))
  }
})

test('the reminder lays itself ahead, out of quiet hours, and leaves the evenings that have a line', async () => {
  await saveQuietHours({ on: true, start: 22, end: 8 })
  // Today's may have passed already, and back-off counts from what is left.
  const days = new Date() < new Date(new Date().setHours(21, 30, 0, 0)) ? [0, 1, 2, 4, 6] : [1, 2, 3, 4, 6]
  const remindAt = async (hour: number) => {
    await saveReminderState(true, hour)
    await rollDailyReminder('ann')
  }
  await remindAt(23)
  expect(await laid()).toEqual(days.map((n) => `${n} 21:30`))

  const second = days[1] ?? 0
  const evening = new Date(`${shiftDay(isoDay(new Date()), second)}T21:00`)
  await scheduleNudge('evening', evening, { title: 'Still here', body: 'One line is a whole entry.' })
  await remindAt(20)
  expect((await laid()).filter((line) => line.startsWith(`${second} `))).toEqual([`${second} 21:00`])
})

test('nobody is reminded of a page that they have written today', async () => {
  const { client, id, email, password } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  await saveReminderState(true, 23, 59)
  await saveQuietHours({ on: false, start: 0, end: 0 })
  const first = async () => {
    await rollDailyReminder(id)
    return (await laid())[0]
  }
  expect(await first()).toBe('0 23:59')
  await client.from('journal_entries').insert({ date: isoDay(new Date()), mood: 'calm' })
  expect(await first()).toBe('0 23:59')
  await client.from('journal_entries').update({ content: '<p>Rain</p>' }).eq('user_id', id)
  expect(await first()).toBe('1 23:59')
  // Opened again without a connection, the phone still knows of it.
  const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await first()).toBe('1 23:59')
  line.mockRestore()
})

test('the newest choice lasts, however fast it was made', async () => {
  const choose = async (on: boolean, hour: number) => {
    await saveReminderState(on, hour)
    await rollDailyReminder('ann')
  }
  const times = async () => [...new Set((await laid()).map((line) => line.slice(2)))]
  await Promise.all([choose(true, 9), choose(true, 10), choose(false, 10), choose(true, 11)])
  expect(await times()).toEqual(['11:00'])
  await Promise.all([choose(true, 12), choose(false, 12)])
  expect(await times()).toEqual([])

  await choose(true, 13)
  // It is the phone's choice, but nobody is reminded of a diary that they would have to sign in for.
  await rollDailyReminder('')
  expect(await times()).toEqual([])
  await rollDailyReminder('ben')
  expect(await times()).toEqual(['13:00'])
})

test.each([
  ['true', '25', '61', { on: true, hour: 20, minute: 0 }],
  ['yes', 'noon', '', { on: false, hour: 20, minute: 0 }],
  ['true', '9', '30', { on: true, hour: 9, minute: 30 }],
])('stored as %s, %s and %s it is %j', async (on, hour, minute, state) => {
  await store.setMany([
    ['wendlow:reminder:on', on],
    ['wendlow:reminder:hour', hour],
    ['wendlow:reminder:minute', minute],
  ])
  expect(await loadReminderState()).toEqual(state)
})

test('hours read as on a clock', () => {
  expect([0, 9, 12, 20].map(formatHour)).toEqual(['12 AM', '9 AM', '12 PM', '8 PM'])
})
