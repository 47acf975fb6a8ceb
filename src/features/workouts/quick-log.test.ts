import { backend } from '@/core/data/backend'
import { flushOutbox, outboxOf, registerSender } from '@/core/data/outbox'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import { sendWalkLater } from './finished'
import { loadAgain, removeSession, repeatDone, saveTypedWorkout, setFeel } from './quick-log'
import { sendWalk } from './send-finished'
import { parseWorkoutText } from './typed-workout'
import { deleteWalk, loadWalk } from './walks/walks-store'

const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

/** The workout that was written, which must have been. */
async function written(saving: ReturnType<typeof saveTypedWorkout>) {
  const saved = await saving
  if (saved.state !== 'ready') throw new Error('not saved')
  return saved.value
}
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
  const id = uuidv4()
  const typed = await written(saveTypedWorkout(uid, exercises, 30, id))
  expect(typed.sets).toBe(3)
  expect(await written(saveTypedWorkout(uid, exercises, 30, id))).toEqual(typed)
  const stored = await setsOf(typed.id)
  expect(stored).toMatchObject([
    { name: 'Bench Press', activity_sets: [{ set_number: 1, reps: 8, weight_kg: 60 }, { set_number: 2 }] },
    { name: 'Plank', activity_sets: [{ set_number: 1, reps: null, duration_s: 45 }] },
  ])

  // A set that was emptied isn't done again, and the others keep their numbers.
  await backend.from('activity_sets').update({ reps: null }).match({ exercise_id: id, set_number: 1 })
  const again = await written(repeatDone(uid, { id: typed.id, label: 'Push day' }, 45.4, uuidv4()))
  expect(again.sets).toBe(2)
  expect((await setsOf(again.id))?.[0]?.activity_sets).toMatchObject([{ set_number: 2, reps: 8, weight_kg: 60 }])

  const offered = await loadAgain(uid)
  expect(offered?.lastKind).toBe('gym')
  expect(offered?.workouts).toMatchObject([
    { id: again.id, label: 'Push day', exercises: 2, minutes: 45 },
    // It isn't the last one any more: two without a name can be told apart.
    { id: typed.id, label: 'Bench Press and 1 more', exercises: 2, minutes: 30 },
  ])
  const last = await written(saveTypedWorkout(uid, parseWorkoutText('squat 1x5').exercises, 20, uuidv4()))
  expect((await loadAgain(uid))?.workouts.map(({ label }) => label)).toEqual([
    null,
    'Push day',
    'Bench Press and 1 more',
  ])
  await removeSession(last.id)
  const history = await backend.rpc('exercise_history', { _name: 'bench-press!', _limit: 5 })
  expect(history.data).toMatchObject([
    { local_date: today, sets: 1, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
    { local_date: today, sets: 2, total_reps: 8, volume_kg: 480, best_reps: 8, best_weight: 60 },
  ])
  for (const _ of ['once', 'twice']) expect(await removeSession(again.id)).toMatchObject({ state: 'ready' })
  expect(await setsOf(again.id)).toEqual([])
})

test('a workout is written whole or not at all', async () => {
  // The last set is more than the server takes, and only the last step finds out.
  const set = { reps: 2000, weightKg: null, durationS: null, isWarmup: false }
  const refused = saveTypedWorkout(uid, [{ name: 'Squat', sets: [set] }], 30, uuidv4())
  expect(await refused).toMatchObject({ state: 'failed', why: 'refused' })
  expect((await backend.from('activity_sessions').select('id')).data).toEqual([])
  expect(await saveTypedWorkout(uid, [], 30, uuidv4())).toMatchObject({ message: 'workout:nothing-typed' })
  const { exercises } = parseWorkoutText('squat 1x5')
  expect(await saveTypedWorkout(uid, exercises, 0.4, uuidv4())).toMatchObject({ message: 'workout:minutes' })
  const empty = { id: uuidv4(), label: null }
  expect(await repeatDone(uid, empty, 30, uuidv4())).toMatchObject({ message: 'workout:nothing-done' })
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
  const id = uuidv4()
  const save = (line: string) => saveTypedWorkout(uid, parseWorkoutText(line).exercises, 30, id)
  expect(await save('squat 3x5 100')).toMatchObject({ why: 'offline' })
  globalThis.fetch = realFetch
  const corrected = await written(save('squat 3x5 105'))
  expect((await backend.from('activity_sessions').select('id')).data).toEqual([{ id: corrected.id }])
  expect((await setsOf(corrected.id))?.[0]?.activity_sets).toMatchObject(Array(3).fill({ weight_kg: 105 }))
  // It has been seen by now: other words are another workout.
  const next = await written(save('squat 3x5 110'))
  expect([next.id === corrected.id, (await setsOf(corrected.id))?.length]).toEqual([false, 1])
})

test('how a session felt is kept, and told when there is no such session', async () => {
  const { id } = await written(saveTypedWorkout(uid, parseWorkoutText('squat 1x5').exercises, 30, uuidv4()))
  expect([await setFeel(id, 4), await setFeel(uuidv4(), 4)]).toMatchObject([{ state: 'ready' }, { why: 'gone' }])
  const { data } = await backend.from('activity_sessions').select('intensity').single()
  expect(data?.intensity).toBe(4)
})

test('a walk that was sent without an answer is gone once it was deleted', async () => {
  const walk = { id: uuidv4(), user_id: uid, local_date: today, kind: 'walk', duration_s: 600, source: 'walk' }
  await backend.from('activity_sessions').insert(walk)
  await sendWalkLater(uid, walk as never)
  expect(await deleteWalk(uid, walk.id)).toMatchObject({ state: 'ready' })
  registerSender('finished_walk', sendWalk)
  await flushOutbox(uid)
  expect([await loadWalk(uid, walk.id), await outboxOf(uid)]).toEqual([{ walk: null }, []])
})
