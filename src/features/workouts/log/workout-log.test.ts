import { backend } from '@/core/data/backend'
import { withJustSent } from '@/core/data/just-sent'
import { flushOutbox, outboxOf, registerSender } from '@/core/data/outbox'
import { isoDay } from '@/core/days'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { sendDiscarded } from '../discarded'
import type { Program } from '../program-rules'
import { saveTypedWorkout } from '../quick-log'
import { sendWorkout } from '../send-finished'
import { describeSets } from '../set-rules'
import { parseWorkoutText } from '../typed-workout'
import { doubtfulLength, draftKey, type WorkoutDraft } from './workout-draft'
import { openWorkout, type WorkoutLog, workoutOf } from './workout-log'

const realFetch = globalThis.fetch
const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const me = await newPerson()
  uid = me.id
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  globalThis.fetch = realFetch
  jest.restoreAllMocks()
})

afterAll(() => backend.auth.stopAutoRefresh())

type Request = { url: string; method: string }

/** Requests that match arrive, and their answers don't; or they don't even arrive. */
function cutOff(matches: (request: Request) => boolean, arrives = true) {
  globalThis.fetch = async (input, init) => {
    const cut = matches({ url: String(input), method: init?.method ?? 'GET' })
    if (!cut) return realFetch(input, init)
    if (arrives) await realFetch(input, init)
    throw new TypeError('fetch failed')
  }
}
const until = async (holds: () => boolean) => {
  while (!holds()) await new Promise((done) => setTimeout(done, 10))
}
/** The app is opened: what was left unfinished is there, with all that is known of earlier times. */
async function reopened(): Promise<WorkoutLog> {
  const log = openWorkout(uid)
  await log.open()
  await settled(log)
  return log
}
const settled = (log: WorkoutLog) => until(() => log.state().entries.every(({ loadingHistory }) => !loadingHistory))

async function logged(typed: string, daysAgo = 0) {
  const at = new Date(Date.now() - daysAgo * 86_400_000)
  const saved = await saveTypedWorkout(uid, parseWorkoutText(typed).exercises, 30, crypto.randomUUID(), at)
  return saved.state === 'ready' ? saved.value.id : ''
}

const stored = async () => {
  const { data } = await backend
    .from('activity_sessions')
    .select('label, local_date, duration_s, activity_exercises(name, activity_sets(reps, weight_kg))')
    .order('created_at')
    .order('sort_order', { referencedTable: 'activity_exercises' })
    .order('set_number', { referencedTable: 'activity_exercises.activity_sets' })
  return (data ?? []).map(({ activity_exercises, ...session }) => ({
    ...session,
    lifts: activity_exercises.map(({ name, activity_sets }) =>
      [name, ...activity_sets.map(({ reps, weight_kg }) => `${reps}×${weight_kg}`)].join(' '),
    ),
  }))
}

test('a workout that is finished without a connection is sent by itself, once, and the next one can begin', async () => {
  registerSender('finished_workout', sendWorkout)
  const log = await reopened()
  log.addExercise('Bench Press')
  log.addExercise('Жим лёжа')
  await settled(log)
  const [bench = '', other = ''] = log.state().entries.map(({ key }) => key)
  log.updateSet(bench, 0, { reps: 8, weightKg: 60 })
  log.addSet(bench)
  log.updateSet(other, 0, { reps: 5 })

  // The session arrives, its answer doesn't. Later the same becomes of the exercises.
  cutOff(({ url, method }) => method === 'POST' && /activity_(sessions|sets)/.test(url))
  expect(await log.finish(45)).toBe('later')
  expect((await reopened()).state().entries).toEqual([])
  await flushOutbox(uid)
  expect(await outboxOf(uid)).toMatchObject([{ kind: 'finished_workout' }])

  globalThis.fetch = realFetch
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  expect(await stored()).toEqual([
    {
      label: 'Bench Press and 1 more',
      local_date: today,
      duration_s: 2700,
      lifts: ['Bench Press 8×60 8×60', 'Жим лёжа 5×null'],
    },
  ])
  // It stays on the screen until that has read it anew.
  expect(withJustSent(uid, await outboxOf(uid), 0).map(({ kind }) => kind)).toEqual(['finished_workout'])
})

test('a save that was cut short with the app goes on by itself, and leaves nothing behind to be discarded', async () => {
  registerSender('finished_workout', sendWorkout)
  const log = await reopened()
  log.addExercise('Dip')
  await settled(log)
  log.updateSet(log.state().entries[0]?.key ?? '', 0, { reps: 7 })
  let isSending = false
  globalThis.fetch = async (input, init) => {
    if (init?.method !== 'POST' || !String(input).includes('activity_sets')) return realFetch(input, init)
    isSending = true
    return new Promise(() => {})
  }
  void log.finish(45)
  await until(() => isSending)

  globalThis.fetch = realFetch
  expect((await reopened()).state()).toMatchObject({ entries: [], restoredAt: null })
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  expect(await stored()).toMatchObject([{ duration_s: 2700, lifts: ['Dip 7×null'] }])
})

test('of two tabs the one that comes to the front goes on with what the other has made of the workout', async () => {
  const [older, newer] = [await reopened(), await reopened()]
  older.addExercise('Squat')
  await settled(older)
  const squat = older.state().entries[0]?.key ?? ''
  older.updateSet(squat, 0, { reps: 5 })
  await newer.catchUp()
  await settled(newer)
  newer.updateSet(squat, 0, { reps: 6 })
  newer.addExercise('Row')
  await settled(newer)

  await older.catchUp()
  expect(older.state().entries.map(({ name, sets }) => [name, sets[0]?.reps])).toEqual([
    ['Squat', 6],
    ['Row', null],
  ])
  // Nobody else has touched it since: what stands there stays as it is.
  const shown = older.state()
  await older.catchUp()
  expect(older.state()).toBe(shown)

  expect(await older.finish(30)).toBe('stored')
  await newer.catchUp()
  expect(newer.state().entries).toEqual([])
  expect(await stored()).toMatchObject([{ lifts: ['Squat 6×null'] }])
})

test('a full phone says that it kept no workout, and has it until Finish is pressed again', async () => {
  const log = await reopened()
  log.addExercise('Squat')
  await settled(log)
  log.updateSet(log.state().entries[0]?.key ?? '', 0, { reps: 5 })
  cutOff(() => true, false)
  const full = jest.spyOn(store, 'set').mockRejectedValue(new Error('disk full'))
  const leave = log.subscribe(() => {})
  expect([await log.finish(30), log.state().notice]).toEqual([
    'unkept',
    expect.stringMatching(/this phone can't keep it/),
  ])
  leave()
  full.mockRestore()
  globalThis.fetch = realFetch
  expect(await workoutOf(uid).finish(30)).toBe('stored')
  expect(await stored()).toMatchObject([{ lifts: ['Squat 5×null'] }])
})

test('what the server refuses of a workout that was sent later comes back to be changed, once no other is open', async () => {
  registerSender('finished_workout', sendWorkout)
  const log = await reopened()
  for (const name of ['Squat', 'Row']) log.addExercise(name)
  await settled(log)
  const [squat = '', row = ''] = log.state().entries.map(({ key }) => key)
  log.updateSet(squat, 0, { reps: 5 })
  log.updateSet(row, 0, { reps: 5000 })
  cutOff(() => true, false)
  expect(await log.finish(30)).toBe('later')
  const next = await reopened()
  next.addExercise('Curl')
  globalThis.fetch = realFetch
  await settled(next)
  for (const _ of [1, 2]) await flushOutbox(uid)
  expect([(await outboxOf(uid)).length, (await reopened()).state().entries[0]?.name]).toEqual([1, 'Curl'])
  // It tells when it was done, not when there was a network again.
  const { data } = await backend.from('activity_sessions').select('started_at, ended_at').single()
  expect(Date.parse(data?.ended_at ?? '') - Date.parse(data?.started_at ?? '')).toBe(30 * 60_000)

  next.discardDraft()
  await until(() => next.state().entries.length === 0)
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  const back = await reopened()
  expect(back.state()).toMatchObject({
    savedKeys: [squat],
    notice: expect.stringContaining('one exercise did not: Row'),
  })
  back.updateSet(row, 0, { reps: 50 })
  expect(await back.finish(null)).toBe('stored')
  expect(await stored()).toMatchObject([{ duration_s: 1800, lifts: ['Squat 5×null', 'Row 50×null'] }])
})

test('a workout whose Finish was forgotten ended with its last set', async () => {
  const began = Date.now() - 220 * 60_000
  const clock = jest.spyOn(Date, 'now').mockReturnValue(began)
  const log = await reopened()
  log.addExercise('Row')
  await settled(log)
  const [{ key } = { key: '' }] = log.state().entries
  log.updateSet(key, 0, { reps: 5 })
  clock.mockReturnValue(began + 40 * 60_000)
  log.tick(key, 0)
  // A correction hours later is no set.
  clock.mockReturnValue(began + 220 * 60_000)
  log.updateSet(key, 0, { reps: 6 })
  expect(await log.finish(null)).toBe('stored')
  expect(await stored()).toMatchObject([
    { local_date: isoDay(new Date(began + 40 * 60_000)), duration_s: 2400, lifts: ['Row 6×null'] },
  ])
})

test('an exercise that is refused holds back no other, and the next try sends what has changed', async () => {
  const log = await reopened()
  for (const name of ['Squat', 'Row', 'Curl']) log.addExercise(name)
  await settled(log)
  const [squat = '', row = '', curl = ''] = log.state().entries.map(({ key }) => key)
  for (const key of [squat, curl]) log.updateSet(key, 0, { reps: 5 })
  log.updateSet(row, 0, { reps: 5000 })
  expect(await log.finish(30)).toBe('failed')
  expect(log.state()).toMatchObject({
    savedKeys: [squat, curl],
    notice: expect.stringContaining('one exercise did not: Row'),
  })
  expect((await stored())[0]?.lifts).toEqual(['Squat 5×null', 'Curl 5×null'])

  log.updateSet(row, 0, { reps: 50 })
  log.updateSet(squat, 0, { reps: 6 })
  log.removeEntry(curl)
  expect(await log.finish(null)).toBe('stored')
  expect((await stored()).map(({ lifts }) => lifts)).toEqual([['Squat 6×null', 'Row 50×null']])
})

test('a workout of which a part was stored is whole again after that part was removed elsewhere', async () => {
  const log = await reopened()
  for (const name of ['Squat', 'Row']) log.addExercise(name)
  await settled(log)
  const [squat = '', row = ''] = log.state().entries.map(({ key }) => key)
  log.updateSet(squat, 0, { reps: 5 })
  log.updateSet(row, 0, { reps: 5000 })
  expect(await log.finish(30)).toBe('failed')
  await backend.from('activity_sessions').delete().eq('id', log.state().sessionId)

  log.updateSet(row, 0, { reps: 50 })
  expect(await log.finish(null)).toBe('stored')
  expect(await stored()).toMatchObject([{ duration_s: 1800, lifts: ['Squat 5×null', 'Row 50×null'] }])
})

test('what a screen that was left still hears of earlier times takes nothing from the workout', async () => {
  await logged('squat 2x5 100', 1)
  const answers: (() => void)[] = []
  globalThis.fetch = async (input, init) => {
    await new Promise<void>((answer) => answers.push(answer))
    return realFetch(input, init)
  }
  const left = openWorkout(uid)
  await left.open()
  const leave = left.subscribe(() => {})
  left.addExercise('Back Squat')
  leave()
  await until(() => answers.length === 2)

  globalThis.fetch = realFetch
  const log = await reopened()
  await until(() => log.state().entries[0]?.ghost?.length === 2)
  log.tick(log.state().entries[0]?.key ?? '', 0)
  for (const answer of answers) answer()
  await settled(left)
  expect((await reopened()).state().entries[0]?.sets[0]).toMatchObject({ reps: 5, weightKg: 100, done: true })
})

test('a workout that was discarded comes back, also when its screen was left meanwhile', async () => {
  const log = await reopened()
  const leave = log.subscribe(() => {})
  log.addExercise('Squat')
  await settled(log)
  const putBack = log.discardDraft()
  leave()
  expect((await reopened()).state().entries).toEqual([])
  await putBack?.()
  expect((await reopened()).state().entries).toMatchObject([{ name: 'Squat' }])
})

test('a set that was removed comes back to its place, also when the screen was left meanwhile', async () => {
  const log = openWorkout(uid)
  const leave = log.subscribe(() => {})
  await log.open()
  log.addExercise('Squat')
  const { key = '' } = log.state().entries[0] ?? {}
  for (const _ of [2, 3]) log.addSet(key)
  for (const place of [0, 1, 2]) log.updateSet(key, place, { reps: place + 1 })
  const second = log.state().entries[0]?.sets[1]
  const putBack = second && log.removeSet(key, 1, second)
  await settled(log)
  leave()
  expect(await putBack?.()).toMatchObject({ state: 'ready' })
  expect((await reopened()).state().entries[0]?.sets.map(({ reps }) => reps)).toEqual([1, 2, 3])
})

test('a discarded workout whose answer got lost goes from the server too, and put back it is stored once', async () => {
  registerSender('discarded_workout', sendDiscarded)
  const log = await reopened()
  const leave = log.subscribe(() => {})
  log.addExercise('Squat')
  await settled(log)
  log.updateSet(log.state().entries[0]?.key ?? '', 0, { reps: 5 })
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    return String(input).includes('activity_sessions') ? new Response('{}', { status: 500 }) : answer
  }
  expect(await log.finish(30)).toBe('failed')
  cutOff(() => true, false)
  const putBack = log.discardDraft()
  while ((await outboxOf(uid)).length === 0) await new Promise((done) => setTimeout(done, 10))
  globalThis.fetch = realFetch
  while ((await outboxOf(uid)).length > 0) await flushOutbox(uid)
  expect(await stored()).toEqual([])
  await putBack?.()
  expect(await log.finish(null)).toBe('stored')
  leave()
  expect(await stored()).toMatchObject([{ duration_s: 1800, lifts: ['Squat 5×null'] }])
})

test('what is typed while a workout is being saved is stored too', async () => {
  const log = await reopened()
  log.addExercise('Squat')
  await settled(log)
  const [{ key } = { key: '' }] = log.state().entries
  log.updateSet(key, 0, { reps: 5 })
  const saving = log.finish(30)
  log.updateSet(key, 0, { reps: 7 })
  expect([await saving, (await stored()).map(({ lifts }) => lifts)]).toEqual(['stored', [['Squat 7×null']]])
})

test('an earlier workout that is asked for while one is being saved takes its place', async () => {
  const id = await logged('row 3x8 40')
  const log = await reopened()
  log.addExercise('Squat')
  await settled(log)
  log.updateSet(log.state().entries[0]?.key ?? '', 0, { reps: 5 })
  const saving = log.finish(30)
  await log.repeatWorkout(id)
  expect([await saving, log.goesOn()]).toEqual(['stored', true])
  log.visit()
  await until(() => log.state().entries.length > 0)
  expect(log.state()).toMatchObject({ busy: false, finishing: false, entries: [{ name: 'Barbell Row' }] })
})

test("an exercise comes with last time's sets, unless something was typed already", async () => {
  await logged('squat 2x5 100', 2)
  const session_id = await logged('row 3x8 40; squat 3x5 102.5', 1)
  await backend.from('activity_exercises').insert({ session_id, name: 'Back Squat' })
  const log = await reopened()
  log.addExercise('back-squat')
  log.addExercise('Barbell Row')
  log.updateSet(log.state().entries[1]?.key ?? '', 0, { weightKg: 50 })
  await until(() => log.state().entries.every(({ ghost }) => ghost))
  await settled(log)
  const [squat, row] = log.state().entries
  expect([squat?.sets.length, row?.sets.length]).toEqual([3, 1])
  expect(squat).toMatchObject({
    aim: 'Every rep last time, so a little more: 105 kg.',
    history: [{ sets: 3 }, { sets: 2 }],
  })
  expect(describeSets(squat?.ghost ?? [])).toBe('3 × 5 at 102.5kg')
  log.tick(squat?.key ?? '', 0)
  expect(log.state().entries[0]?.sets[0]).toMatchObject({ reps: 5, weightKg: 102.5, done: true })
})

test("a first plank asks for seconds, and an exercise of one's own can", async () => {
  const log = await reopened()
  log.addExercise('Plank')
  log.addExercise('Hollow body')
  await settled(log)
  const [plank = '', own = ''] = log.state().entries.map(({ key }) => key)
  log.addSet(plank)
  log.updateSet(own, 0, { reps: 30 })
  log.countIn(own, true)
  expect(log.state().entries.map(({ sets }) => sets)).toMatchObject([
    [{ timed: true }, { timed: true }],
    [{ reps: null, durationS: 30 }],
  ])
})

test('an earlier workout fills an empty one, and never one that has begun', async () => {
  const id = await logged('squat 2x5 100, plank 45s')
  const log = await reopened()
  await backend.from('activity_sessions').update({ label: ' Leg day ' }).eq('id', id)
  const other = await logged('row 3x8 40')
  // Of two choices the last one counts, and pressed twice it is one.
  await Promise.all([log.repeatWorkout(other), log.repeatWorkout(id), log.repeatWorkout(id)])
  expect(log.state()).toMatchObject({
    name: 'Leg day',
    busy: false,
    entries: [{ name: 'Back Squat' }, { name: 'Plank' }],
  })
  expect(log.state().entries.map(({ sets }) => sets.length)).toEqual([2, 1])
  await log.repeatWorkout(id)
  expect(log.state()).toMatchObject({ busy: true, entries: { length: 2 } })
  for (const { key } of log.state().entries) log.removeEntry(key)
  expect(log.state()).toMatchObject({ busy: false, name: '', hint: null })

  await log.repeatWorkout(crypto.randomUUID())
  expect(log.state().hint).toBe('That workout has no sets to repeat.')
  cutOff(() => true, false)
  await log.repeatWorkout(id)
  expect(log.state().hint).toMatch(/^Could not load that workout/)
  log.addExercise('Squat')
  expect(log.state().hint).toBeNull()
  await settled(log)
})

test('an earlier workout asks for no less than was lifted since', async () => {
  const id = await logged('squat 3x5 100, row 3x8 40', 2)
  await logged('squat 3x5 120', 1)
  const log = await reopened()
  await log.repeatWorkout(id)
  await settled(log)
  const aims = log.state().entries.map(({ aim }) => aim)
  expect(aims).toEqual([null, 'Every rep last time, so a little more: 42.5 kg.'])
})

const program = {
  id: 'legs',
  title: 'Legs',
  line: '',
  picture: 'Back Squat',
  days: [
    {
      label: 'Leg day',
      short: 'Legs',
      exercises: [
        { name: 'Back Squat', sets: 3, reps: 5 },
        { name: 'Plank', sets: 2, seconds: 30 },
      ],
    },
  ],
} satisfies Program

test("a program's day begins where last time ended, warmed up", async () => {
  await logged('squat 3x5 100, plank 2x45s')
  const log = await reopened()
  cutOff(({ url }) => url.includes('plank'))
  void log.repeatWorkout(crypto.randomUUID())
  log.startProgram(program, 0)
  expect(log.state()).toMatchObject({ guided: true, asPlanned: true, name: 'Leg day', entries: { length: 2 } })
  await until(() => log.state().entries[0]?.sets.length === 5)
  await settled(log)
  const [squat, plank] = log.state().entries
  expect(log.state().busy).toBe(false)
  expect(squat?.ghost?.map(({ weightKg, isWarmup }) => [weightKg, isWarmup])).toEqual([
    [50, true],
    [75, true],
    [102.5, false],
    [102.5, false],
    [102.5, false],
  ])
  expect(describeSets(plank?.ghost ?? [])).toBe('30s, 30s')
  // What wasn't found without a connection is looked for again.
  globalThis.fetch = realFetch
  await log.retryMissed()
  expect(describeSets(log.state().entries[1]?.ghost ?? [])).toBe('50s, 50s')

  // Without its warm-ups it asks for the same work.
  const weights = () => log.state().entries[0]?.sets.map((_, at) => log.state().entries[0]?.ghost?.[at]?.weightKg)
  const [first, second] = squat?.sets ?? []
  const putBack = [first, second].map((set) => set && log.removeSet(squat?.key ?? '', 0, set)).reverse()
  expect(weights()).toEqual([102.5, 102.5, 102.5])
  for (const undo of putBack) await undo?.()
  expect(weights()).toEqual([50, 75, 102.5, 102.5, 102.5])

  log.skip(plank?.key ?? '')
  log.fillAll()
  expect(log.state().entries.map(({ sets }) => sets.filter(({ done }) => done).length)).toEqual([5, 0])
})

test('what was done several times in one workout is told, and stands in grey, as it was done first', async () => {
  await logged('bench 3x8 100, bench 1x9 60, bench 1x10 50, bench 1x12 40')
  const log = await reopened()
  log.addExercise('Bench Press')
  await settled(log)
  const [{ history, ghost } = {}] = log.state().entries
  expect(history?.map(({ best_weight }) => best_weight)).toEqual([100, 60, 50, 40])
  expect(describeSets(ghost ?? [])).toBe('3 × 8 at 100kg')
})

test("a draft that can't be read is set aside, and the workout begins anew", async () => {
  await store.set(draftKey(uid), '{"v":1,"entr')
  const log = await reopened()
  expect(log.state()).toMatchObject({ ready: true, entries: [] })
  const [aside = ''] = (await store.keys('wendlow:unreadable:')).filter((key) => key.includes(uid))
  expect([await store.get(aside), await store.get(draftKey(uid))]).toEqual(['{"v":1,"entr', null])
})

const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000

test.each<[minutes: number, known: Partial<WorkoutDraft>, doubt: ReturnType<typeof doubtfulLength>]>([
  [9, {}, 'short'],
  [45, {}, null],
  [14 * 60, {}, 'forgotten'],
  [14 * 60, { lastSetAt: minutesAgo(13 * 60) }, null],
  [14 * 60, { lastSetAt: minutesAgo(14 * 60 - 4) }, 'forgotten'],
  [9, { ended: { day: today, seconds: 2700 } }, null],
  [14 * 60, { sent: 'session' }, null],
])('a workout that has been open for %d minutes, with %j: %s', (minutes, known, doubt) => {
  const draft = { startedAt: minutesAgo(minutes), sent: 'maybe', lastSetAt: null, ended: null, ...known } as const
  expect(doubtfulLength(draft, Date.now())).toBe(doubt)
})
