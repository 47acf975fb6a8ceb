import { backend } from '@/core/data/backend'
import { QUICK_FAILED, UNDO_FAILED } from '@/core/data/quick-writes'
import { makeTries } from '@/core/data/tries'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { TOOL_FAILED } from '@/features/health/tool-writes'
import { newPerson } from '../../../backend/testing'
import { loadAgain, removeSession, repeatDone, saveMinutes, saveTypedWorkout, setFeel } from './quick-log'
import { parseWorkoutText } from './typed-workout'

const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

const { begin } = makeTries(uuidv4)
const ids = () => begin(uuidv4(), Date.now())
const setsOf = async (sessionId: string) => {
  const { data } = await backend
    .from('activity_exercises')
    .select('name, sort_order, activity_sets(set_number, reps, weight_kg, duration_s)')
    .eq('session_id', sessionId)
    .order('sort_order')
    .order('set_number', { referencedTable: 'activity_sets' })
  return data
}

test("a typed workout is stored once however often it is sent, and done again with last time's sets", async () => {
  const { exercises } = parseWorkoutText('bench 2x8 60, plank 45s')
  const idFor = ids()
  const typed = await saveTypedWorkout(uid, exercises, 30, idFor)
  expect(typed).toEqual({ error: null, sessionId: idFor('session'), sets: 3 })
  expect(await saveTypedWorkout(uid, exercises, 30, idFor)).toEqual(typed)
  const stored = await setsOf(typed.sessionId)
  expect(stored).toMatchObject([
    { name: 'Bench Press', activity_sets: [{ set_number: 1, reps: 8, weight_kg: 60 }, { set_number: 2 }] },
    { name: 'Plank', activity_sets: [{ set_number: 1, reps: null, duration_s: 45 }] },
  ])

  // A set that was emptied isn't done again, and the others keep their numbers.
  await backend.from('activity_sets').update({ reps: null }).eq('id', idFor('set:0:0'))
  const again = await repeatDone(uid, { id: typed.sessionId, label: 'Push day' }, 45.4, ids())
  expect(again).toMatchObject({ error: null, sets: 2 })
  expect((await setsOf(again.sessionId))?.[0]?.activity_sets).toMatchObject([{ set_number: 2, reps: 8, weight_kg: 60 }])

  const offered = await loadAgain(uid)
  expect(offered?.lastKind).toBe('gym')
  expect(offered?.workouts).toMatchObject([
    { id: again.sessionId, label: 'Push day', exercises: 2, minutes: 45 },
    { id: typed.sessionId, label: null, exercises: 2, minutes: 30 },
  ])
  const history = await backend.rpc('exercise_history', { _name: 'bench-press!', _limit: 5 })
  expect(history.data).toMatchObject([
    { local_date: today, sets: 1, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
    { local_date: today, sets: 2, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
  ])
  expect([await removeSession(again.sessionId)(), await removeSession(again.sessionId)()]).toEqual([null, UNDO_FAILED])
  expect(await setsOf(again.sessionId)).toEqual([])
})

test('a workout is written whole or not at all', async () => {
  // The last set is more than the server takes, and only the last step finds out.
  const set = { reps: 2000, weightKg: null, durationS: null, isWarmup: false }
  const failed = await saveTypedWorkout(uid, [{ name: 'Squat', sets: [set] }], 30, ids())
  expect(failed).toMatchObject({ error: QUICK_FAILED, sets: 0 })
  expect((await backend.from('activity_sessions').select('id')).data).toEqual([])
  expect((await saveTypedWorkout(uid, [], 30, ids())).error).toMatch(/^Nothing to save yet/)
  expect((await saveTypedWorkout(uid, [], 0.4, ids())).error).toBe('Between 1 and 600 minutes.')
  const empty = { id: uuidv4(), label: null }
  expect((await repeatDone(uid, empty, 30, ids())).error).toBe('That workout has no sets to repeat.')
})

test('a workout whose answer got lost stands there once, also when its line was corrected', async () => {
  const realFetch = globalThis.fetch
  // The sets arrive, and from then on nothing comes back or goes out.
  globalThis.fetch = async (input, init) => {
    if (init?.method === 'DELETE') throw new TypeError('fetch failed')
    const answer = await realFetch(input, init)
    if (String(input).includes('activity_sets')) throw new TypeError('fetch failed')
    return answer
  }
  const failed = await saveTypedWorkout(uid, parseWorkoutText('squat 3x5 100').exercises, 30, ids())
  globalThis.fetch = realFetch
  expect(failed.error).toBe(QUICK_FAILED)
  const { sessionId } = await saveTypedWorkout(uid, parseWorkoutText('squat 3x5 105').exercises, 30, ids())
  expect((await backend.from('activity_sessions').select('id')).data).toEqual([{ id: sessionId }])
})

test('minutes that were corrected after a lost answer are one session with the newest', async () => {
  const realFetch = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    await realFetch(input, init)
    throw new TypeError('fetch failed')
  }
  expect(await saveMinutes(uid, 30, 'gym', uuidv4())).toBe(TOOL_FAILED)
  // Another movement is no correction of the first: it stays.
  expect(await saveMinutes(uid, 20, 'run', uuidv4())).toBe(TOOL_FAILED)
  globalThis.fetch = realFetch
  // A save that worked stays when another follows.
  for (const minutes of [45, 15]) expect(await saveMinutes(uid, minutes, 'gym', uuidv4())).toBeNull()
  const { data } = await backend.from('activity_sessions').select('duration_s').order('duration_s')
  expect(data).toEqual([{ duration_s: 900 }, { duration_s: 1200 }, { duration_s: 2700 }])
})

test('how a session felt is kept, and told when there is no such session', async () => {
  const { sessionId } = await saveTypedWorkout(uid, parseWorkoutText('squat 1x5').exercises, 30, ids())
  expect([await setFeel(sessionId, 4), await setFeel(uuidv4(), 4)]).toEqual([null, QUICK_FAILED])
  const { data } = await backend.from('activity_sessions').select('intensity').single()
  expect(data?.intensity).toBe(4)
})
