import { backend } from '@/core/data/backend'
import { tellNow } from '@/core/data/changed'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { ensureRun } from '@/features/routines/runs-store'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson } from '../../../backend/testing'
import { loadRoutineTimes } from './routine-times'
import { cleanTime, setReminder } from './set-reminder'
import { COPY } from './todo-texts'

test.each([
  ['7:30', '07:30'],
  [' 19.01 ', '19:01'],
  ['۷:۳۰', '07:30'],
  ['8:30 pm', '20:30'],
  ['8 p.m.', '20:00'],
  ['8', null],
  ['٨', null],
  ['7:5', null],
  ['24:00', null],
  ['7:305', null],
])('a typed "%s" is %s', (text, time) => {
  expect(cleanTime(text)).toBe(time)
})

test('a reminder is set only where it will come, and else leaves nothing behind', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
  const today = isoDay(new Date())
  const tomorrow = shiftDay(today, 1)
  const id = uuidv4()
  const set = (dueOn: string, dueTime: string) =>
    setReminder(me.id, { id, title: 'Stretch', link: { kind: 'habit', id: 'habit' }, dueOn, dueTime })
  const stored = async () => (await me.client.from('todos').select('id, due_time').eq('title', 'Stretch')).data

  expect(await set(today, '00:00')).toBe(COPY.passedToday)
  await store.set('wendlow.browser.notices', 'denied')
  expect(await set(tomorrow, '07:30')).toBe(COPY.notifOff)
  await store.set('wendlow.browser.notices', 'granted')

  const { data: routine } = await me.client
    .from('routines')
    .insert({ name: 'Morning', remind_at: '07:00' })
    .select('id')
    .single()
  await me.client.from('routine_steps').insert({ routine_id: routine?.id ?? '', title: 'Tea' })
  expect(await set(tomorrow, '07:30')).toMatch(/^Your routine already reminds you at 7 am\. Pick/)

  const others = Array.from({ length: 20 }, () => ({
    title: 'Other',
    due_date: tomorrow,
    due_time: '12:00',
    remind: true,
  }))
  await me.client.from('todos').insert(others)
  expect(await set(tomorrow, '18:00')).toBe(COPY.twentyWaiting)
  expect(await stored()).toEqual([])

  await me.client.from('todos').delete().eq('title', 'Other')
  expect(await set(tomorrow, '18:00')).toBeNull()
  // After a lost answer it is the same one, at the time that was chosen last.
  expect(await set(tomorrow, '19:00')).toBeNull()
  expect(await stored()).toEqual([{ id, due_time: '19:00:00' }])
  expect((await laidNotices()).map(({ content }) => content.body)).toEqual(['Stretch'])
})

test('a routine whose steps are all answered reminds no more today, and holds no reminder back', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
  const today = isoDay(new Date())
  const days = async () => (await loadRoutineTimes(me.id, today))?.map(({ at }) => isoDay(new Date(at)))
  const routine = backend.from('routines').insert({ name: 'Morning', remind_at: '07:00' }).select('id')
  const routine_id = (await routine.single()).data?.id ?? ''
  const step = backend.from('routine_steps').insert({ routine_id, title: 'Tea' }).select('id')
  const step_id = (await step.single()).data?.id ?? ''
  const run_id = (await ensureRun(me.id, routine_id, today))?.id ?? ''
  expect(await days()).toContain(today)
  const { error } = await backend.from('routine_run_steps').insert({ run_id, step_id, status: 'done' })
  expect(error).toBeNull()
  tellNow()
  expect(await days()).not.toContain(today)
  expect(await days()).toContain(shiftDay(today, 1))
})
