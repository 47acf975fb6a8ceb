import { backend } from '@/core/data/backend'
import { openDraft } from '@/core/data/form-draft'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import { answerStep } from './answer-step'
import { draftOf, elsewhereOf, settled } from './editor/draft-rules'
import { ENDS_IN } from './editor/editor-store'
import { knownOf } from './other-phone'
import type { Routine, RoutineRunRecord, RoutineStep } from './routine-rules'
import { archiveRoutine, endAway, loadAways, loadRoutine, loadRoutines, startAway } from './routines-store'
import { ensureRun, finishRun, loadRun, loadRunDays, loadRuns, usualMinutes } from './runs-store'
import { newStep, type RoutineDraft, saveRoutine, under } from './save-routine'

const today = isoDay(new Date())
let uid: string

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

const draft = (fields: Partial<RoutineDraft> = {}): RoutineDraft => ({
  id: uuidv4(),
  isNew: true,
  name: 'Morning',
  part: 'morning',
  kind: 'routine',
  emoji: null,
  anchor: '  ',
  days: [5, 1, 1],
  remindAt: '07:30',
  steps: [],
  knownSteps: [],
  ...fields,
})

async function stored(id: string): Promise<Routine> {
  const found = await loadRoutine(id)
  if (found.state !== 'ready' || !found.value) throw new Error('No such routine')
  return found.value
}

async function newHabit(): Promise<string> {
  const { data } = await backend.from('habits').insert({ name: 'Stretch', user_id: uid }).select('id').single()
  return data?.id ?? ''
}

const logsOf = async (habitId: string) =>
  (await backend.from('habit_logs').select('id, status, note, amount').eq('habit_id', habitId)).data

test('a step that was left alone keeps the title that another phone has given it', async () => {
  const [a, b] = [newStep({ title: 'Stretch' }), newStep({ title: 'Read' })]
  const first = draft({ steps: [a, b], knownSteps: [a.id, b.id] })
  await saveRoutine(uid, first)
  await backend.from('routine_steps').update({ title: 'Read ten pages' }).eq('id', b.id)
  const known = [knownOf(first)]
  const changed = { ...first, isNew: false, known, steps: [{ ...a, title: 'Stretch slowly' }, b] }
  expect(await saveRoutine(uid, changed)).toMatchObject({ ok: true })
  const { data } = await backend.from('routine_steps').select('title').in('id', [a.id, b.id]).order('sort_order')
  expect(data).toEqual([{ title: 'Stretch slowly' }, { title: 'Read ten pages' }])
})

test('a step that another phone has removed stays away, unless it was changed here', async () => {
  const [a, b, c] = [newStep({ title: 'Stretch' }), newStep({ title: 'Read' }), newStep({ title: 'Sit' })]
  const first = draft({ steps: [a, b, c], knownSteps: [a.id, b.id, c.id] })
  await saveRoutine(uid, first)
  await backend.from('routine_steps').update({ archived_at: new Date().toISOString() }).in('id', [a.id, b.id])
  const steps = [a, { ...b, title: 'Read ten pages' }, c]
  expect(await saveRoutine(uid, { ...first, isNew: false, known: [knownOf(first)], steps })).toMatchObject({ ok: true })
  expect((await stored(first.id)).steps.map(({ title }) => title)).toEqual(['Read ten pages', 'Sit'])
})

test('a step that was moved, and back again after a lost answer, stands where the form has it', async () => {
  const [a, b] = [newStep({ title: 'Stretch' }), newStep({ title: 'Read' })]
  const first = draft({ steps: [a, b], knownSteps: [a.id, b.id] })
  await saveRoutine(uid, first)
  const moved = { ...first, isNew: false, known: [knownOf(first)], steps: [b, a] }
  await saveRoutine(uid, moved)
  await saveRoutine(uid, { ...moved, known: [...moved.known, knownOf(moved)], steps: [a, b] })
  expect((await stored(first.id)).steps.map(({ title }) => title)).toEqual(['Stretch', 'Read'])
})

test('what two phones have changed of a routine is asked about, and the rest of both stays', async () => {
  const [a, b] = [newStep({ title: 'Stretch' }), newStep({ title: 'Read' })]
  const first = draft({ anchor: 'After tea', steps: [a, b], knownSteps: [a.id, b.id] })
  await saveRoutine(uid, first)
  const mine = draftOf(await stored(first.id))
  const typed = { ...mine, name: 'Early', steps: mine.steps.map((step) => ({ ...step, title: `${step.title} a bit` })) }
  await backend.from('routines').update({ name: 'Sunrise', anchor: 'After coffee' }).eq('id', first.id)
  await backend.from('routine_steps').update({ title: 'Read ten pages', minutes: 9 }).eq('id', b.id)

  const asked = await saveRoutine(uid, typed)
  if (asked.ok || !asked.newer) throw new Error('Nobody was asked')
  expect(asked.error).toMatch(/choose what to keep/)
  const other = elsewhereOf(typed, asked.newer)
  expect(other).toMatchObject({ name: 'Sunrise', steps: [{ title: 'Read ten pages' }] })
  expect(await stored(first.id)).toMatchObject({ name: 'Sunrise', steps: [{ title: 'Stretch' }, {}] })

  const { name, steps } = typed
  expect(await saveRoutine(uid, settled(typed, asked.newer, { name, steps }))).toMatchObject({ ok: true })
  expect(await stored(first.id)).toMatchObject({
    name: 'Early',
    anchor: 'After coffee',
    steps: [{ title: 'Stretch a bit' }, { title: 'Read a bit', minutes: 9 }],
  })
  expect(settled(typed, asked.newer, other)).toMatchObject({
    name: 'Sunrise',
    steps: [{ title: 'Stretch a bit' }, { title: 'Read ten pages' }],
  })
})

test('a routine is saved once, and steps that another phone has added stay', async () => {
  const [a, b] = [newStep({ title: ' Water ', minutes: 150 }), newStep({ title: 'Stretch', minutes: 2.6 })]
  const first = draft({ steps: [a, newStep({ title: '  ' }), b], knownSteps: [a.id, b.id] })
  expect(await saveRoutine(uid, first)).toEqual({ ok: true, id: first.id })
  expect(await saveRoutine(uid, { ...first, name: 'Early' })).toEqual({ ok: true, id: first.id })
  const all = await loadRoutines(uid)
  expect(all).toMatchObject({
    state: 'ready',
    value: [{ name: 'Early', days: [1, 5], anchor: null, createdOn: today }],
  })
  expect((await stored(first.id)).steps).toMatchObject([
    { title: 'Water', minutes: 120 },
    { title: 'Stretch', minutes: 3 },
  ])

  const elsewhere = newStep({ title: 'Added elsewhere' })
  await saveRoutine(uid, { ...first, isNew: false, steps: [a, b, elsewhere] })
  await saveRoutine(uid, { ...first, isNew: false, steps: [b] })
  expect((await stored(first.id)).steps.map(({ title }) => title).sort()).toEqual(['Added elsewhere', 'Stretch'])
  // A step that was removed comes back with its id.
  await saveRoutine(uid, { ...first, isNew: false, steps: [b, a] })
  expect((await stored(first.id)).steps).toHaveLength(3)

  await archiveRoutine(first.id)
  expect(await loadRoutines(uid)).toEqual({ state: 'ready', value: [] })
  expect((await stored(first.id)).archivedAt).not.toBeNull()
  expect(await saveRoutine(uid, draft({ isNew: false }))).toMatchObject({
    ok: false,
    error: /^Your routine didn't save/,
  })
})

test('a new routine stays in its form until its steps have arrived, too', async () => {
  const words = draft({ steps: [newStep({ title: 'Boil water' })] })
  const opened = async () => {
    const form = openDraft(`new routine ${uid}`, draft({ name: '' }), ENDS_IN)
    await form.open()
    await new Promise((done) => setTimeout(done, 200))
    return form
  }
  const save = (form: Awaited<ReturnType<typeof opened>>) =>
    form.save(async (now, id) => ({ ok: (await saveRoutine(uid, under(now, id))).ok }))
  const real = globalThis.fetch
  const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
    const answer = await real(...call)
    if (call[1]?.method === 'POST') throw new TypeError('Network request failed')
    return answer
  })
  const first = await opened()
  first.change(words)
  await save(first)
  watch.mockRestore()

  const again = await opened()
  expect(again.state().value.steps).toMatchObject([{ title: 'Boil water' }])
  await save(again)
  const all = await loadRoutines(uid)
  expect(all).toMatchObject({ value: [{ name: 'Morning', steps: [{ title: 'Boil water' }] }] })
})

describe('answering a step', () => {
  let run: RoutineRunRecord
  let habitId: string
  let step: RoutineStep
  const answer = async (status: 'done' | 'skipped' | null, habits = true) => {
    const answered = await answerStep(uid, run, step, status, { habits, routineName: 'Morning' })
    if (answered.ok) run = answered.run
    return answered.habit?.kind
  }

  beforeEach(async () => {
    habitId = await newHabit()
    const only = newStep({ title: 'Stretch', habitId })
    const { id } = await saveRoutine(uid, draft({ steps: [only] }))
    const [made, again] = await Promise.all([ensureRun(uid, id, today), ensureRun(uid, id, today)])
    expect(made?.id).toBe(again?.id)
    run = made as RoutineRunRecord
    step = (await stored(id)).steps[0] as RoutineStep
  })

  test('ticks its habit, keeps the tick, and takes just that back', async () => {
    expect(await answer('done')).toBe('kept')
    const link = run.steps[step.id]?.tickedHabitLogId
    expect(await logsOf(habitId)).toMatchObject([{ id: link, status: 'done', note: 'Ticked by a step in Morning' }])
    expect([await answer('done'), run.steps[step.id]?.tickedHabitLogId]).toEqual([undefined, link])
    expect(await loadRun(run.routineId, today)).toMatchObject({
      value: { steps: { [step.id]: { tickedHabitLogId: link } } },
    })
    expect(await answer('skipped')).toBe('undone')
    expect([await logsOf(habitId), run.steps[step.id]?.tickedHabitId]).toEqual([[], null])
    expect(await answer('done')).toBe('kept')
    // The person has counted by hand since.
    await backend.from('habit_logs').update({ note: null, amount: 4 }).eq('habit_id', habitId)
    expect(await answer(null)).toBe('already')
    expect([await logsOf(habitId), run.steps]).toMatchObject([[{ amount: 4 }], {}])
  })

  test('leaves alone what was said of the habit before, and other days', async () => {
    expect(await answer('done', false)).toBe('past_day')
    await backend.from('habit_logs').insert({ habit_id: habitId, user_id: uid, date: today, status: 'skipped' })
    expect(await answer('done')).toBe('set_aside')
    await backend.from('habit_logs').update({ status: 'done' }).eq('habit_id', habitId)
    expect(await answer('done')).toBe('already')
    expect(await answer(null)).toBeUndefined()
    expect(await logsOf(habitId)).toHaveLength(1)
  })

  test('a habit that was ticked elsewhere in the same moment is kept already', async () => {
    const real = globalThis.fetch
    const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
      const isAnswer = String(call[0]).includes('/routine_run_steps') && call[1]?.method === 'POST'
      if (isAnswer) {
        watch.mockRestore()
        await backend.from('habit_logs').insert({ habit_id: habitId, user_id: uid, date: today, status: 'done' })
      }
      return real(...call)
    })
    expect(await answer('done')).toBe('already')
    expect(run.steps[step.id]?.tickedHabitLogId).toBeNull()
  })

  test('a tick can be taken back on a phone that never heard of it', async () => {
    const stale = run
    const real = globalThis.fetch
    const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
      const arrived = await real(...call)
      if (!String(call[0]).includes('/habit_logs') || call[1]?.method !== 'POST') return arrived
      watch.mockRestore()
      throw new TypeError('Network request failed')
    })
    expect(await answer('done')).toBe('kept')

    run = stale
    expect(await answer('done')).toBe('already')
    expect(await answer(null)).toBe('undone')
    expect(await logsOf(habitId)).toEqual([])
    await answer('done')
    run = stale
    expect([await answer('skipped'), await logsOf(habitId)]).toEqual(['undone', []])
  })

  test('a tick that arrived while the line broke can still be taken back', async () => {
    const real = globalThis.fetch
    let broken = false
    const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
      const isTick = String(call[0]).includes('/habit_logs') && call[1]?.method === 'POST'
      if (isTick) await real(...call)
      broken ||= isTick
      // The line is back in time for what would forget the tick.
      if (broken && String(call[0]).includes('/habit_logs')) throw new TypeError('Network request failed')
      return real(...call)
    })
    expect(await answer('done')).toBe('failed')
    watch.mockRestore()
    expect([await answer(null), await logsOf(habitId)]).toEqual(['undone', []])
  })

  test('runs are told whole or by the day', async () => {
    const days = async () => {
      const found = await loadRunDays(uid, today, today)
      return found.state === 'ready' ? found.value : null
    }
    await answer('skipped')
    expect(await days()).toMatchObject([{ finished: false, didSomething: false }])
    await answer('done')
    expect(await days()).toMatchObject([{ finished: false, didSomething: true }])
    const finished = await finishRun(run, { note: ' Good. ' })
    expect(finished).toMatchObject({ value: { note: 'Good.' } })
    // Another phone, which doesn't know of the note, finishes it too.
    expect(await finishRun(run)).toMatchObject({ value: { note: 'Good.' } })
    expect(await loadRuns(uid, today, today)).toMatchObject({
      value: [{ note: 'Good.', steps: { [step.id]: { status: 'done' } } }],
    })
    expect(await usualMinutes(run.routineId)).toBeNull()
  })
})

test('a break ends with yesterday, or goes', async () => {
  const away = (startsOn: string, endsOn: string | null = null) => {
    const row = { id: uuidv4(), routineId: null, kind: 'away', reason: 'ill', startsOn, endsOn } as const
    return startAway(uid, row).then(() => row)
  }
  const [begun, fresh] = [await away(shiftDay(today, -3)), await away(today)]
  await away(shiftDay(today, -90), shiftDay(today, -61))
  await endAway(begun, today)
  await endAway(fresh, today)
  expect(await loadAways(uid, today)).toEqual({ state: 'ready', value: [{ ...begun, endsOn: shiftDay(today, -1) }] })
})
