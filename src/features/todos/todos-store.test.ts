import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, mondayOf, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../backend/testing'
import daySource from './day-source'
import { syncTodoReminders } from './reminders'
import type { TodoDue } from './todo-rules'
import { COPY } from './todo-texts'
import {
  addTodo,
  deleteTodo,
  heavyToday,
  letGo,
  loadOpenTodos,
  loadTodos,
  moveToToday,
  saveTodo,
  setTodoDone,
  type TodoInput,
  type TodoWriteResult,
  undoLetGo,
} from './todos-store'

const today = isoDay(new Date())
let me: Person

beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
})

const add = (title: string, more: Partial<TodoInput> = {}) => addTodo(me.id, { id: uuidv4(), title, ...more })
const done = (result: TodoWriteResult) => {
  if (!result.ok) throw new Error(result.message)
  return result.todo
}
const titles = async () => {
  const list = await loadTodos(me.id, today)
  return list.state === 'ready' ? list.value.map(({ title, status }) => `${title} ${status}`) : list.state
}

test('an add that is sent again makes no second one: other words correct it, and are another once the list was read', async () => {
  const id = uuidv4()
  const first = done(await add(' Call  Ammi ', { id, dueOn: today, dueTime: '9:30', note: 'Ask for the recipe' }))
  expect(first).toMatchObject({ id, title: 'Call Ammi', dueOn: today, dueTime: '09:30', remind: false, status: 'open' })
  const later = { id, dueOn: today, dueTime: '10:00' }
  expect(done(await add('Call Ammi', later))).toMatchObject({ id, dueTime: '10:00', note: 'Ask for the recipe' })
  expect(await titles()).toEqual(['Call Ammi open'])
  expect(done(await add('Buy milk', { id })).id).not.toBe(id)
  expect(done(await add('Buy milk', { id })).note).toBeNull()
  expect(await titles()).toEqual(['Call Ammi open', 'Buy milk open'])
  expect(await add('  ')).toEqual({ ok: false, message: COPY.typeFirst })

  // A reminder of one thing is one, whatever it says by now.
  const link = { kind: 'week_step', id: 'step' } as const
  const reminder = { id: uuidv4(), dueOn: today, remind: true, link }
  done(await add('Read', { ...reminder, dueTime: '19:00' }))
  expect(done(await add('Read', { ...reminder, dueTime: '20:00' }))).toMatchObject({
    id: reminder.id,
    dueTime: '20:00',
  })
})

test('a to-do is ticked, moved, edited, let go and deleted, and what was refused is said', async () => {
  const { id } = done(await add('Letters', { dueOn: shiftDay(today, -2), dueTime: '08:00', remind: true }))
  expect(done(await setTodoDone(id, true))).toMatchObject({ status: 'done', doneOn: today })
  expect(done(await setTodoDone(id, false))).toMatchObject({ status: 'open', doneOn: null, doneAt: null })
  await operate('update todos set moved_count = 32000 where id = $1', [id])
  const open = await loadOpenTodos(me.id)
  const [late] = open.state === 'ready' ? open.value : []
  if (!late) throw new Error('It is gone')
  expect(done(await moveToToday(late, today))).toMatchObject({
    dueOn: today,
    dueTime: null,
    remind: false,
    movedCount: 32000,
  })
  const due: TodoDue = { dueOn: null, dueTime: '10:00', remind: true }
  const moved = { ...late, dueOn: today, dueTime: null, remind: false }
  expect(await saveTodo(id, { title: 'Letter', note: ' ', ...due }, [moved])).toMatchObject({
    value: { title: 'Letter', note: null, dueTime: null, remind: false },
  })
  expect(done(await letGo(id, today)).letGoOn).toBe(today)
  expect(await titles()).toEqual([])
  expect(done(await undoLetGo(id)).status).toBe('open')

  // Somebody else who knows its id.
  const eve = await newPerson()
  await backend.auth.signInWithPassword({ email: eve.email, password: eve.password })
  expect(await setTodoDone(id, true)).toMatchObject({ ok: false, message: expect.stringContaining('any more') })
  expect(await letGo(id, today)).toMatchObject({ ok: false })
  await deleteTodo(id)
  expect(await titles()).toEqual([])
  expect((await me.client.from('todos').select('status')).data).toEqual([{ status: 'open' }])
  expect((await me.client.from('todos').delete().eq('id', id)).error).toBeNull()
  expect(await deleteTodo(id)).toBe(true)
})

test('what was done stays on the list for a week', async () => {
  for (const [title, ago] of [
    ['new', 6],
    ['old', 7],
  ] as const) {
    const { id } = done(await add(title))
    await setTodoDone(id, true)
    await operate('update todos set done_on = $1 where id = $2', [shiftDay(today, -ago), id])
  }
  expect(await titles()).toEqual(['new done'])
})

test('a list holds 200 open ones, and the last one may be sent again', async () => {
  const rows = Array.from({ length: 199 }, (_, n) => ({ title: `${n}` }))
  expect((await me.client.from('todos').insert(rows)).error).toBeNull()
  const last = uuidv4()
  done(await add('last', { id: last }))
  expect(await add('one more')).toEqual({ ok: false, message: COPY.full })
  expect(done(await add('last', { id: last })).id).toBe(last)
  done(await add('a step', { link: { kind: 'week_step', id: 'step' } }))
  done(await setTodoDone(last, true))
  done(await add('one more'))
  done(await setTodoDone(last, false))
})

test("a week step's reminders end and come back with it", async () => {
  const step = uuidv4()
  const kept = { id: step, week_start: mondayOf(today), body: 'Read' }
  expect((await me.client.from('week_steps').insert(kept)).error).toBeNull()
  done(await add('Read', { link: { kind: 'week_step', id: step } }))
  const statuses = async () => (await me.client.from('todos').select('status')).data?.map(({ status }) => status)
  const after = async (words: object) => {
    await me.client.from('week_steps').update(words).eq('id', step)
    return statuses()
  }
  expect(await after({ done_on: today })).toEqual(['let_go'])
  expect(await after({ done_on: null })).toEqual(['open'])
  await me.client.from('week_steps').delete().eq('id', step)
  expect(await statuses()).toEqual([])
})

test("a week step's reminder waits for the day to which it is put off", async () => {
  const step = uuidv4()
  await me.client.from('week_steps').insert({ id: step, week_start: mondayOf(today), body: 'Read' })
  const [tomorrow, later] = [shiftDay(today, 1), shiftDay(today, 3)]
  done(await add('Read', { dueOn: today, dueTime: '18:00', remind: true, link: { kind: 'week_step', id: step } }))
  for (const [planned_day, due_date] of [
    [tomorrow, tomorrow],
    [later, later],
    [tomorrow, later],
    [null, later],
  ]) {
    await me.client.from('week_steps').update({ planned_day }).eq('id', step)
    expect((await me.client.from('todos').select('due_date')).data).toEqual([{ due_date }])
  }
})

test('reminders are laid by what is stored, and gone with a tick', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const tomorrow = shiftDay(today, 1)
  const at = { dueOn: tomorrow, dueTime: '18:00', remind: true }
  const { id } = done(await add('Call Ammi', at))
  done(await add('Read', { ...at, link: { kind: 'week_step', id: 'step' } }))
  done(await add('Silent', { ...at, remind: false }))
  const laid = async () => {
    await syncTodoReminders(me.id)
    return (await laidNotices()).map(({ content }) => [content.body, content.data?.url]).sort()
  }
  expect(await laid()).toEqual([
    ['Call Ammi', '/todo'],
    ['Read', '/'],
  ])
  await setTodoDone(id, true)
  expect(await laid()).toEqual([['Read', '/']])
  await setTodoDone(id, false)
  expect(await laid()).toHaveLength(2)
  await syncTodoReminders('')
  expect(await laidNotices()).toEqual([])
})

test('a day tells of what was done on it', async () => {
  const { id } = done(await add('Call Ammi', { dueOn: shiftDay(today, 3), dueTime: '09:00' }))
  done(await add('Still open', { dueOn: today }))
  await setTodoDone(id, true)
  const lines = (day: string) => readDay(me.id, day, [daySource])(daySource)
  expect(await lines(today)).toMatchObject([
    { id: `todo:${id}`, text: 'Did: Call Ammi', detail: '9 am', uncounted: true },
  ])
  expect(await lines(shiftDay(today, 3))).toEqual([])
})

test("a day is heavy by its page's mood", async () => {
  expect(await heavyToday(me.id, today)).toBe(false)
  await me.client.from('journal_entries').insert({ user_id: me.id, date: today, content: 'Long day', mood: 'tired' })
  expect(await heavyToday(me.id, today)).toBe(true)
})
