/*
 * Drives the widgets' task handler as the home screen would, against the backend and the phone's
 * store, and checks the snapshots that it draws. Each test starts with a newly signed-in person,
 * whose id is shared through `uid`. Most tests send events through `drawn` and then look at the
 * rows or notices left behind; the last one calls `withTap` directly, without the handler.
 */
import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { setHabitTime, syncHabitReminders } from '@/features/habits/reminders'
import { applyRules, saveRule } from '@/features/habits/rule-ticks'
import { queueCheckin } from '@/features/moods/checkin-store'
import { saveQuietHours } from '@/features/notifications/nudges'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import type { WidgetDrawing } from '@/platform/widgets'
import { newPerson } from '../../backend/testing'
import { type WidgetSnapshot, withTap } from './snapshot-rules'
import { widgetTaskHandler } from './widget-tasks'

const today = isoDay(new Date())
let uid: string

/**
 * Runs before each test, and once more within the test without a connection, where a second person
 * takes over the same phone.
 */
async function signIn() {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
}
beforeEach(signIn)

/** What the home screen is given to draw, one after another. */
async function drawn(clickAction?: string, clickActionData: Record<string, unknown> = {}): Promise<WidgetSnapshot[]> {
  const snapshots: WidgetSnapshot[] = []
  await widgetTaskHandler({
    widgetInfo: { widgetName: 'Today', widgetId: 1, width: 250, height: 150 } as never,
    widgetAction: clickAction ? 'WIDGET_CLICK' : 'WIDGET_UPDATE',
    clickAction,
    clickActionData: { day: today, ...clickActionData },
    // Both looks are drawn from the same data, so the light one is enough. Drawings made by
    // `refreshWidgets` go through `redrawWidgets` and don't show up here.
    renderWidget: (drawing) => snapshots.push((drawing as WidgetDrawing).light.props.data),
  })
  return snapshots
}

const addHabits = async (...habits: object[]) => {
  // The index serves as name and order, which lets a test tell habits apart by '0', '1' and so on.
  // `habit` is spread last and can override any of it.
  const rows = habits.map((habit, sort_order) => ({ name: `${sort_order}`, user_id: uid, sort_order, ...habit }))
  // The rows don't all have the same columns. `defaultToNull: false` gives a missing one the
  // database's default instead of null.
  const { data } = await backend.from('habits').insert(rows, { defaultToNull: false }).select('id').order('sort_order')
  return (data ?? []).map(({ id }) => id)
}
const logsToday = async () => (await backend.from('habit_logs').select('status').eq('date', today)).data?.length

test('a widget shows the day and takes ticks', async () => {
  const weekly = { frequency: 'weekly' }
  const [first, ...rest] = await addHabits({}, {}, {}, {}, {}, weekly, { frequency: 'custom_days' }, {})
  // Paused for today: it is neither offered nor counted.
  await backend.from('habit_logs').insert({ habit_id: rest.at(-1) ?? '', user_id: uid, date: today, status: 'skipped' })
  // Pages for yesterday and the day before, none for today: the run still counts 2, as today's
  // missing page doesn't break it.
  await backend.from('journal_entries').insert([1, 2].map((back) => ({ user_id: uid, date: shiftDay(today, -back) })))
  const [day] = await drawn()
  expect(day).toMatchObject({ state: 'ok', pageWritten: false, streak: 2, due: 6, done: 0, mood: null, hidden: false })
  // Six are due, but the snapshot holds only the first four by `sort_order`.
  expect(day?.state === 'ok' && day.habits.map(({ name }) => name)).toEqual(['0', '1', '2', '3'])

  // Once at once, and once more when it is stored.
  expect(await drawn('TICK', { habitId: first, done: true })).toMatchObject([{ done: 1 }, { done: 1 }])
  // The skipped log from above and the new tick make two.
  expect(await logsToday()).toBe(2)
  // The drawing was of another day: nothing is written, and today is drawn.
  expect(await drawn('TICK', { habitId: first, done: false, day: shiftDay(today, -1) })).toMatchObject([{ done: 1 }])
  expect(await logsToday()).toBe(2)
  // Opening the app is no tap that writes: the handler returns before it draws anything.
  expect(await drawn('OPEN_APP')).toEqual([])
})

test('nobody is reminded of a habit that was ticked on the home screen', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  await saveQuietHours({ on: false, start: 0, end: 0 })
  const [habit = ''] = await addHabits({})
  // One minute before midnight, so that today's reminder still lies ahead at almost any hour the
  // test runs.
  await setHabitTime(uid, habit, { hour: 23, minute: 59 })
  await syncHabitReminders(uid)
  const laidToday = async () =>
    (await laidNotices()).filter(({ content }) => content.data?.habitId === habit && content.data.date === today).length
  expect(await laidToday()).toBe(1)
  await drawn('TICK', { habitId: habit, done: true })
  expect(await laidToday()).toBe(0)
})

test('what a rule ticked stays undone', async () => {
  const [habit = ''] = await addHabits({})
  await saveRule(uid, habit, 'steps', 8000)
  expect(await applyRules(uid, { [today]: { steps: 8000 } })).toBe(1)
  expect((await drawn('TICK', { habitId: habit, done: false })).at(-1)).toMatchObject({ done: 0 })
  // More steps would meet the rule again, yet it ticks nothing: the tick taken back by hand holds
  // for the day.
  expect(await applyRules(uid, { [today]: { steps: 9000 } })).toBe(0)
})

test('two taps on a mood are one check-in', async () => {
  // Both taps run at once. `setMood` takes their ids in turn, so the second finds the first one's
  // id in the store and reuses it. 'calm' is another mood and gets an id of its own, even within
  // the minute.
  await Promise.all([drawn('MOOD', { mood: 'down' }), drawn('MOOD', { mood: 'down' })])
  expect((await drawn('MOOD', { mood: 'calm' })).at(-1)).toMatchObject({ mood: 'calm' })
  const { data } = await backend.from('mood_checkins').select('mood, source').order('at')
  expect(data).toEqual([
    { mood: 'down', source: 'today' },
    { mood: 'calm', source: 'today' },
  ])
})

test('without a connection a widget shows what it knew of today, and only to whom it belongs', async () => {
  await addHabits({})
  await queueCheckin(uid, { mood: 'calm', energy: null, tags: [], note: '', source: 'today' }, uuidv4())
  // This draw, made while connected, also leaves the snapshot in the store that the next one falls
  // back on.
  expect(await drawn()).toMatchObject([{ mood: 'calm' }])
  const network = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await drawn()).toMatchObject([{ state: 'ok', due: 1 }])
  // Signing in the next person needs the network again.
  network.mockRestore()

  await signIn()
  const again = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  // The stored snapshot bears the first person's id, so the second is shown none of it.
  expect(await drawn()).toEqual([{ state: 'unavailable' }])
  again.mockRestore()
  await backend.auth.signOut()
  expect(await drawn()).toEqual([{ state: 'signedOut' }])
})

test('a tap shows ahead of its write, and never more than is due', () => {
  const day = { state: 'ok', day: today, pageWritten: false, streak: 0, mood: null, hidden: false } as const
  const full = { ...day, habits: [{ id: 'a', name: 'A', done: false }], due: 2, done: 2 }
  // 2 + 1 would be 3 and is held at the 2 that are due.
  expect(withTap(full, { day: today, habitId: 'a', done: true })).toMatchObject({ done: 2, habits: [{ done: true }] })
  // 0 - 1 is held at 0, and an id that isn't among the shown habits leaves them as they are.
  expect(withTap({ ...full, done: 0 }, { day: today, habitId: 'other', done: false })).toMatchObject({ done: 0 })
  // The habit is already undone, so the very same object comes back and the count isn't lowered a
  // second time.
  expect(withTap(full, { day: today, habitId: 'a', done: false })).toBe(full)
  expect(withTap(full, { day: today, mood: 'calm' })).toMatchObject({ mood: 'calm', done: 2 })
})
