import { backend } from '@/core/data/backend'
import { dropWrite, flushOutbox, outboxOf, registerSender } from '@/core/data/outbox'
import { shiftDay } from '@/core/days'
import { loadLogs, localToday } from '@/features/habit-rows/habits-store'
import { longestStreak, scheduleFrom, streak } from '@/features/habit-rows/streak-rules'
import { type Growth, loadGrowth, mergeGrowth } from '@/features/plan-rows/habits-and-plans'
import { laidNotices, layNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, operate } from '../../../backend/testing'
import { draftOf, fieldsOf } from './form/draft-rules'
import {
  countsOver,
  keepCount,
  keepSmall,
  loadCounts,
  loadHabitExtras,
  loadKeptSmall,
  pauseHabit,
  saveSmallVersion,
  sendCount,
  writeCount,
} from './kinds-store'
import { loadBests, saveHabit, setArchived } from './list/page-store'
import { clearHabitTime, loadHabitTime, setHabitTime, syncHabitReminders } from './reminders'
import { applyRules, loadRules, saveRule, setPastStatus, undoRuleTick, untick } from './rule-ticks'
import { clearDay, skipToday, tickToday } from './ticks-store'

const today = localToday()
const yesterday = shiftDay(today, -1)
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

async function newHabit(fields: object = {}): Promise<string> {
  const { data } = await backend
    .from('habits')
    .insert({ name: 'Walk', user_id: uid, ...fields })
    .select('id')
    .single()
  return data?.id ?? ''
}

async function dayOf(habitId: string, date = today) {
  const { data } = await backend.from('habit_logs').select('*').eq('habit_id', habitId).eq('date', date).maybeSingle()
  return data
}

test('the growth record has the habits in order with their days, and not the archived ones', async () => {
  const second = await newHabit({ name: 'B', sort_order: 2 })
  await newHabit({ name: 'A', sort_order: 1 })
  await newHabit({ archived_at: new Date().toISOString() })
  await tickToday(uid, second, today)
  await tickToday(uid, second, shiftDay(today, -61))
  await skipToday(uid, second, yesterday)
  const growth = await loadGrowth(uid)
  expect(growth).toMatchObject({ habitsLoaded: true, planLinkReady: true, cueReady: true })
  expect(growth?.habits.map(({ name }) => name)).toEqual(['A', 'B'])
  expect(growth?.habits[1]?.logs.slice(-2)).toEqual([
    { date: yesterday, status: 'skipped' },
    { date: today, status: 'done' },
  ])
  expect(await loadGrowth('')).toBeNull()
})

test('a run is told whole, however long it is', async () => {
  const [daily, weekly, broken] = [await newHabit(), await newHabit({ frequency: 'weekly' }), await newHabit()]
  await operate(
    `insert into habit_logs (user_id, habit_id, date)
     select $1, habit, $2::date - n from unnest($3::uuid[]) habit, generate_series(0, 299) n
     where habit = $4 or (habit = $5 and n % 7 = 0) or (habit = $6 and n <> 40)`,
    [uid, today, [daily, weekly, broken], daily, weekly, broken],
  )
  const growth = await loadGrowth(uid)
  const runOf = (id: string) => {
    const habit = growth?.habits.find((habit) => habit.id === id)
    return habit && streak(habit.logs, today, scheduleFrom(habit.frequency, habit.customDays))
  }
  expect([daily, weekly, broken].map(runOf)).toEqual([300, 43, 40])
})

test('the best run is never forgotten, and the server counts runs as the phone does', async () => {
  const habits = [
    {},
    { frequency: 'weekly' },
    { frequency: 'custom_days', custom_days: [1, 3, 5] },
    { frequency: 'custom_days' },
  ]
  const ids = await Promise.all([...habits, {}].map((fields) => newHabit(fields)))
  await operate(
    `insert into habit_logs (user_id, habit_id, date, status)
     select $1, habit, $2::date - n, (array['done', 'done', 'done', 'skipped', 'missed'])[1 + (n * n + n / 3) % 5]
     from unnest($3::uuid[]) habit, generate_series(0, 50) n where n % 7 <> 4`,
    [uid, today, ids.slice(0, 4)],
  )
  await operate(
    'insert into habit_logs (user_id, habit_id, date) select $1, $3, $2::date - n from generate_series(200, 299) n',
    [uid, today, ids[4]],
  )
  const [bests, logs] = [await loadBests(), await loadLogs(uid, '1970-01-01')]
  const counted = ids.map((id, at) => {
    const { frequency = 'daily', custom_days = [] } = habits[at] ?? {}
    return longestStreak(logs?.get(id) ?? [], scheduleFrom(frequency, custom_days))
  })
  expect(ids.map((id) => bests?.get(id))).toEqual(counted)
  expect(counted[4]).toBe(100)
})

test('a half that failed keeps what was there', () => {
  const record = (name: string, habitsLoaded: boolean, plansLoaded: boolean) =>
    ({ habits: [name], plans: [name], habitsLoaded, plansLoaded }) as unknown as Growth
  const merged = mergeGrowth(record('old', true, true), record('new', false, true))
  expect(merged).toMatchObject({ habits: ['old'], plans: ['new'], habitsLoaded: true, plansLoaded: true })
})

test('a hundred habits with their days take two waves of requests', async () => {
  const habits = Array.from({ length: 100 }, (_, n) => ({ name: `${n}`, user_id: uid, sort_order: n }))
  await backend.from('habits').insert(habits)
  await operate(
    `insert into habit_logs (user_id, habit_id, date)
     select user_id, id, $2::date - n from habits, generate_series(0, 59) n where user_id = $1`,
    [uid, today],
  )
  // With slow answers, a request that leaves after one of them belongs to the next wave.
  let [answered, waves] = [false, 0]
  const real = globalThis.fetch
  const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
    if (answered || waves === 0) waves += 1
    answered = false
    const [answer] = await Promise.all([real(...call), new Promise((done) => setTimeout(done, 200))])
    answered = true
    return answer
  })
  const logs = await loadLogs(uid, shiftDay(today, -60))
  watch.mockRestore()
  expect(logs?.size).toBe(100)
  expect([...(logs?.values() ?? [])].every((days) => days.length === 60)).toBe(true)
  expect(waves).toBe(2)
})

test('a day is ticked, skipped and cleared, and never twice', async () => {
  const habit = await newHabit()
  const twice = await Promise.all([tickToday(uid, habit, today), tickToday(uid, habit, today)])
  expect(twice.map(({ state }) => state)).toEqual(['ready', 'ready'])
  expect(await skipToday(uid, habit, today)).toMatchObject({ state: 'ready' })
  expect(await dayOf(habit)).toMatchObject({ status: 'skipped' })
  expect(await clearDay(uid, habit, today)).toMatchObject({ state: 'ready' })
  expect(await dayOf(habit)).toBeNull()

  const past = async (date: string) => (await setPastStatus({ uid, habitId: habit, date, status: 'done', today })).state
  const days = [yesterday, shiftDay(today, -3), today]
  expect(await Promise.all(days.map(past))).toEqual(['ready', 'failed', 'failed'])
  expect(await tickToday('', habit, today)).toMatchObject({ why: 'refused' })
})

test('a habit that was made private elsewhere stays private when it is renamed here', async () => {
  const id = await newHabit({ is_public: true, cue: 'After lunch' })
  const [habit] = (await loadGrowth(uid))?.habits ?? []
  if (!habit) throw new Error('The habit was not loaded')
  const offered = { plans: true, cues: true, kinds: true }
  const opened = draftOf(habit, undefined)
  await backend.from('habits').update({ is_public: false, kind: 'avoid' }).eq('id', id)

  const save = (draft: typeof opened) =>
    saveHabit({ id, fields: fieldsOf(draft, offered), seen: [fieldsOf(opened, offered)] })
  expect([await save(opened), await save({ ...opened, name: 'Stroll' })]).toMatchObject([
    { value: { id, isPlain: false } },
    { value: { id, isPlain: false } },
  ])
  const { data } = await backend.from('habits').select('name, is_public, kind, cue').eq('id', id).single()
  expect(data).toEqual({ name: 'Stroll', is_public: false, kind: 'avoid', cue: 'After lunch' })
})

test('what was counted of a day is there on another phone, and what is newer here is not lost', async () => {
  const habit = await newHabit({ kind: 'count', target_count: 3 })
  const counted = async () => (await loadCounts(uid, today))(habit)
  await writeCount(uid, habit, today, 1)
  expect(await counted()).toBe(1)
  registerSender('habit_count', sendCount)
  await writeCount(uid, habit, today, 2)
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  for (const key of await store.keys('wendlow:habit-count:')) await store.remove(key)
  expect(await counted()).toBe(2)
  // Counted hours ago, and sent only now.
  await writeCount(uid, habit, today, 1)
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  expect(await counted()).toBe(2)
})

test('without a network what was counted here goes on from where it was, and a full phone says so', async () => {
  const [water = '', tea = ''] = [await newHabit({ kind: 'count', target_count: 8 }), await newHabit()]
  const over = (copy: [string, number][]) => countsOver(uid, today, new Map(copy), [water, tea])
  await writeCount(uid, water, today, 5)
  expect(await over([[water, 2]])).toEqual(
    new Map([
      [water, 5],
      [tea, 0],
    ]),
  )
  // It was sent since, and the page still isn't loaded anew.
  await dropWrite(uid, 'habit_count', `${water} ${today}`)
  expect((await over([[water, 2]])).get(water)).toBe(5)
  expect((await over([[water, 7]])).get(water)).toBe(7)

  const full = jest.spyOn(store, 'set').mockRejectedValue(new Error('disk full'))
  expect(await writeCount(uid, water, today, 6)).toBe(false)
  full.mockRestore()
})

test('a count waits until it is signed in again where the session was ended elsewhere, and for no deleted habit', async () => {
  const habit = await newHabit({ kind: 'count', target_count: 8 })
  const send = (habitId: string) => sendCount(uid, { data: { habitId, day: today, count: 5 } } as never)
  expect(await send(crypto.randomUUID())).toEqual({ status: 'sent' })
  await operate('delete from auth.sessions where user_id = $1', [uid])
  expect(await send(habit)).toEqual({ status: 'retry' })
})

test('extras, counts and small versions', async () => {
  const habit = await newHabit({ kind: 'count', target_count: 8 })
  expect(await saveSmallVersion(habit, { small: '  one   glass ' }, [])).toMatchObject({ state: 'ready' })
  expect(await saveSmallVersion(uid, { small: 'not a habit' }, [])).toMatchObject({ why: 'gone' })
  expect(await pauseHabit(habit, today, 2.6)).toMatchObject({ state: 'ready' })
  const extras = await loadHabitExtras(uid)
  expect(extras.state === 'ready' && extras.value.get(habit)).toEqual({
    smallVersion: 'one glass',
    pausedFrom: today,
    pausedUntil: shiftDay(today, 2),
    kind: 'count',
    targetCount: 8,
  })
  await keepCount(uid, habit, today, 1200)
  expect(await dayOf(habit)).toMatchObject({ status: 'done', amount: 999, paused: false })
  await keepSmall(uid, habit, today)
  expect([...(await loadKeptSmall(uid, today))]).toEqual([habit])
})

test('a rule ticks once, and not again after its tick was taken back', async () => {
  const habit = await newHabit()
  await saveRule(uid, habit, 'steps', 9000)
  await saveRule(uid, habit, 'steps', 8000)
  const numbers = { [today]: { steps: 8000 } }
  expect(await applyRules(uid, { [today]: { steps: 7999 } })).toBe(0)
  const both = await Promise.all([applyRules(uid, numbers), applyRules(uid, numbers)])
  expect(both.sort()).toEqual([0, 1])

  const [rule, ...others] = (await loadRules(uid, habit)).rules
  expect(others).toEqual([])
  const tick = await dayOf(habit)
  expect(tick).toMatchObject({ ticked_by_rule: true, rule_id: rule?.id })
  expect(await untick(uid, habit, today)).toMatchObject({ state: 'ready' })
  expect(await applyRules(uid, { [today]: { steps: 20_000 } })).toBe(0)
  expect(await dayOf(habit)).toBeNull()

  // Yesterday's steps come in today as well, and its tick is cleared on the habit's page.
  await operate("update habit_rules set created_at = now() - interval '9 days' where user_id = $1", [uid])
  const late = { [yesterday]: { steps: 20_000 } }
  expect([await applyRules(uid, late), await applyRules(uid, late)]).toEqual([1, 0])
  expect(await setPastStatus({ uid, habitId: habit, date: yesterday, status: null, today })).toMatchObject({
    state: 'ready',
  })
  expect([await applyRules(uid, late), await dayOf(habit, yesterday)]).toEqual([0, null])

  await tickToday(uid, habit, today)
  const own = await dayOf(habit)
  expect(await undoRuleTick(own?.id ?? '', rule?.id ?? '', today)).toMatchObject({ message: 'tick:yours' })
  expect(await dayOf(habit)).toMatchObject({ status: 'done' })
  expect(await untick(uid, habit, today)).toMatchObject({ state: 'ready' })
  expect(await dayOf(habit)).toBeNull()

  await tickToday(uid, habit, today)
  await Promise.all([untick(uid, habit, today), tickToday(uid, habit, today)])
  expect(await dayOf(habit)).toMatchObject({ status: 'done' })
})

/** What this asks is answered as it is now, but only once the answer of this is called. */
async function answeredLate(begin: () => Promise<unknown>): Promise<() => Promise<unknown>> {
  const { fetch } = globalThis
  let answer = () => {}
  const held = new Promise<void>((resolve) => {
    answer = resolve
  })
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answered = await fetch(input, init)
    await held
    return answered
  })
  const done = begin()
  await new Promise((resolve) => setTimeout(resolve, 300))
  line.mockRestore()
  return () => {
    answer()
    return done
  }
}

test('a reminder that the phone kept back past its time is taken back by the tick', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const habit = await newHabit()
  await setHabitTime(uid, habit, { hour: 0, minute: 0 })
  const identifier = `habit:${habit}:${today}`
  // By what was laid its time has passed.
  const date = new Date(Date.now() + 60_000)
  await layNotice({ identifier, content: { title: 'Walk', body: '' }, trigger: { date } })
  const isThere = async () => {
    await syncHabitReminders(uid)
    return (await laidNotices()).some((notice) => notice.identifier === identifier)
  }
  expect(await isThere()).toBe(true)
  await tickToday(uid, habit, today)
  expect(await isThere()).toBe(false)
  await clearHabitTime(uid, habit)
})

test('a habit that is back from the archive keeps its reminder, though it was away when the habits were read', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const habit = await newHabit()
  const time = { hour: 8, minute: 0 }
  await setHabitTime(uid, habit, time)
  await syncHabitReminders(uid)
  await setArchived(habit, true)
  const answer = await answeredLate(() => syncHabitReminders(uid))
  await setArchived(habit, false)
  await setHabitTime(uid, habit, time)
  await answer()
  expect(await loadHabitTime(habit)).toEqual(time)
})

test('reminders follow ticks, and go with the habit', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  // Late enough to be ahead today as well, whenever this runs but in the last minute of a day.
  const time = { hour: 23, minute: 59 }
  const habit = await newHabit({ cue: ' After lunch ' })
  expect(await setHabitTime(uid, habit, time)).toBe('ok')
  await syncHabitReminders(uid)
  const days = async () => (await laidNotices()).map(({ identifier }) => identifier.slice(-10)).sort()
  expect(await days()).toHaveLength(7)
  expect((await laidNotices())[0]?.content).toMatchObject({ title: 'Walk', body: 'After lunch' })

  await tickToday(uid, habit, today)
  const answer = await answeredLate(() => syncHabitReminders(uid))
  await untick(uid, habit, today)
  await syncHabitReminders(uid)
  await answer()
  expect((await days())[0]).toBe(today)
  await tickToday(uid, habit, today)
  await syncHabitReminders(uid)
  expect((await days())[0]).toBe(shiftDay(today, 1))

  // Another time holds without a connection, too.
  const hours = async () => (await laidNotices()).map(({ trigger }) => (trigger as { date: Date }).date.getHours())
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await setHabitTime(uid, habit, { hour: 18, minute: 0 })).toBe('ok')
  expect(await hours()).toEqual(Array(6).fill(18))
  await setHabitTime(uid, habit, time)
  await syncHabitReminders(uid)
  offline.mockRestore()
  expect(await hours()).toEqual(Array(6).fill(23))

  // The phone can't read what it keeps: that mustn't look as if nobody wanted a reminder.
  const before = await days()
  const unread = jest.spyOn(store, 'get').mockRejectedValue(new Error('damaged'))
  await syncHabitReminders(uid)
  expect(await setHabitTime(uid, 'another', time)).not.toBe('ok')
  unread.mockRestore()
  expect(await days()).toEqual(before)

  // A pause holds also while nobody can read it.
  await pauseHabit(habit, today, 14)
  await syncHabitReminders(uid)
  const { fetch } = globalThis
  const line = jest
    .spyOn(globalThis, 'fetch')
    .mockImplementation((input, init) =>
      String(input).includes('paused_until') ? Promise.reject(new TypeError('Failed to fetch')) : fetch(input, init),
    )
  await syncHabitReminders(uid)
  line.mockRestore()
  expect(await days()).toEqual([])

  // Somebody else has signed in meanwhile: nothing of this person's is taken for gone.
  const { email, password } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  await syncHabitReminders(uid)
  expect(await loadHabitTime(habit)).toEqual(time)
})
