import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { forgetNudgesOnThisPhone } from '@/features/notifications/nudges'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { setHabitDone } from '../circle-today'
import { createCircleInOne } from '../create-circle'
import { loadMyCircles } from '../my-circles'
import { loadHabitReminder, saveHabitReminder, syncCircleReminders } from './habit-reminder'
import { clockWord, habitInSentence, reminderMoments } from './reminder-rules'

test('moments leave out what is done and the days away', () => {
  const days = (...[done, away]: [boolean, Parameters<typeof reminderMoments>[3]]) =>
    reminderMoments({ hour: 20, minute: 5 }, '2026-03-28', done, away).map(
      (at) => `${isoDay(at).slice(8)} ${at.getHours()}`,
    )
  const all = ['28 20', '29 20', '30 20', '31 20', '01 20', '02 20', '03 20']
  expect(days(false, [])).toEqual(all)
  expect(days(true, [])).toEqual(all.slice(1))
  expect(days(false, [{ from: '2026-03-01', until: '2026-03-30' }])).toEqual(all.slice(3))
  expect(days(false, [{ from: '2026-03-30', until: null }])).toEqual(all.slice(0, 2))
})

test('words of the reminder', () => {
  expect([clockWord(0, 0), clockWord(8, 5), clockWord(12, 30), clockWord(20, 0)]).toEqual([
    '12 am',
    '8:05 am',
    '12:30 pm',
    '8 pm',
  ])
  expect([' Walk 30 minutes ', 'TV time', 'A'].map(habitInSentence)).toEqual(['walk 30 minutes', 'TV time', 'A'])
})

test('reminders follow the habit, its ticks and the membership', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  await forgetNudgesOnThisPhone()
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const made = await createCircleInOne({
    id: uuidv4(),
    name: 'Crew',
    kind: 'general',
    habit: 'Read 10 pages',
    source: null,
    visibility: 'private',
    size: 'close',
  })
  if (!made.ok) throw new Error(made.message)
  const circle = { name: 'Crew', habit: 'Read 10 pages', isDone: false }
  const today = isoDay(new Date())
  const laid = async () =>
    (await laidNotices()).map(({ identifier, content }) => `${identifier.split(':').at(-1)} ${content.body}`).sort()
  const week = (habit: string) =>
    Array.from({ length: 6 }, (_, n) => `${shiftDay(today, n + 1)} Your habit today: ${habit}.`)

  // At midnight today's is past, whenever this runs.
  expect(await saveHabitReminder(me.id, made.id, { on: true, hour: 0, minute: 0 }, circle)).toBe(true)
  expect(await laid()).toEqual(week('read 10 pages'))
  await saveHabitReminder(me.id, made.id, { on: true, hour: 23, minute: 59 }, circle)
  expect(await laid()).toHaveLength(7)
  const circles = await loadMyCircles(today)
  const habit = circles.state === 'ready' ? circles.value[0]?.habit?.id : ''
  await setHabitDone(habit ?? '', me.id, today, true)
  await syncCircleReminders(me.id)
  expect(await laid()).toEqual(week('read 10 pages'))

  // The phone can't read what it keeps: that mustn't look as if nobody wanted a reminder.
  const unread = jest.spyOn(store, 'get').mockRejectedValue(new Error('damaged'))
  await syncCircleReminders(me.id)
  expect(await saveHabitReminder(me.id, uuidv4(), { on: true, hour: 7, minute: 0 }, circle)).toBe(false)
  unread.mockRestore()
  expect(await laid()).toEqual(week('read 10 pages'))

  // On a line that brings no answer, what was chosen holds at once; another circle's choice touches none of it.
  let cut = (_: Error) => {}
  const silence = jest.spyOn(globalThis, 'fetch').mockReturnValue(
    new Promise((_, fail) => {
      cut = fail
    }),
  )
  const other = uuidv4()
  await saveHabitReminder(me.id, other, { on: true, hour: 0, minute: 0 }, { ...circle, habit: 'Run' })
  expect(await laid()).toEqual([...week('read 10 pages'), ...week('run')].sort())
  await saveHabitReminder(me.id, made.id, { on: false, hour: 23, minute: 59 }, circle)
  expect(await laid()).toEqual(week('run'))
  await saveHabitReminder(me.id, other, { on: false, hour: 7, minute: 0 }, circle)
  expect(await laid()).toEqual([])
  silence.mockRestore()
  cut(new TypeError('Failed to fetch'))
  await saveHabitReminder(me.id, made.id, { on: true, hour: 23, minute: 59 }, circle)

  await backend.from('circle_habits').insert({ circle_id: made.id, name: 'Swim', created_by: me.id })
  await syncCircleReminders(me.id)
  expect(await laid()).toEqual([`${today} Your habit today: swim.`, ...week('swim')])

  await backend.from('circle_members').delete().eq('user_id', me.id)
  await syncCircleReminders(me.id)
  expect(await laid()).toEqual([])
  expect(await loadHabitReminder(me.id, made.id)).toEqual({ on: false, hour: 23, minute: 59 })
  await store.set(`wendlow:circle:habit-reminder:${me.id}:x`, '{"on":1,"hour":25,"minute":75}')
  expect(await loadHabitReminder(me.id, 'x')).toEqual({ on: false, hour: 20, minute: 0 })
})
