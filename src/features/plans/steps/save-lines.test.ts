import { backend } from '@/core/data/backend'
import { openDraft } from '@/core/data/form-draft'
import { isoDay, mondayOf } from '@/core/days'
import { draftsFrom, newDraft, type StepDraft } from '@/features/week-steps/step-rules'
import { loadWeekSteps } from '@/features/week-steps/steps-store'
import { newPerson, type Person } from '../../../../backend/testing'
import { draftKey, NOTHING_TYPED, saveTyped } from './save-lines'

const today = isoDay(new Date())
const weekStart = mondayOf(today)

let me: Person
let parent: { kind: 'plan'; id: string }
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  parent = { kind: 'plan', id: crypto.randomUUID() }
  const plan = { id: parent.id, title: 'Run', duration_days: 30, start_date: today }
  expect((await backend.rpc('create_plan', { _plan: plan })).error).toBeNull()
})

const stored = async () => {
  const found = await loadWeekSteps(me.id, [weekStart], parent)
  return found.state === 'ready' ? found.value : []
}
const add = (body: string, id: string = crypto.randomUUID()) =>
  backend.from('week_steps').insert({ id, week_start: weekStart, plan_id: parent.id, body })
const type = async (lines: StepDraft[], sent?: string[]) => {
  const draft = openDraft(draftKey(me.id, weekStart, parent), NOTHING_TYPED)
  await draft.open()
  draft.change({ lines, sent })
  await draft.keep()
}
const save = () => saveTyped(me.id, weekStart, { parent, title: 'Run' }, today)

test('a line that was taken out after a lost answer stays out', async () => {
  const id = crypto.randomUUID()
  await add('Call the gym', id)
  await type([newDraft(1, { body: 'Buy shoes' })], [id])
  expect(await save()).toBeNull()
  expect((await stored()).map(({ body }) => body)).toEqual(['Buy shoes'])
})

test('only what was typed is written over what another phone says by now', async () => {
  await add('Call')
  await add('Ask')
  const [call, ask] = draftsFrom(await stored())
  if (!call || !ask) throw new Error('Two steps')
  await type([
    { ...call, day: today },
    { ...ask, body: 'Ask Ann' },
  ])
  await backend.from('week_steps').update({ body: 'Call the gym' }).eq('id', call.id)
  await backend.from('week_steps').update({ planned_day: today }).eq('id', ask.id)
  expect(await save()).toBeNull()
  expect((await stored()).map(({ body, plannedDay }) => [body, plannedDay]).sort()).toEqual([
    ['Ask Ann', today],
    ['Call the gym', today],
  ])
  // What is saved is no draft any more.
  await backend.from('week_steps').delete().eq('plan_id', parent.id)
  expect([await save(), await stored()]).toEqual([null, []])
})

test('words of another phone are written over once they were seen', async () => {
  await add('Call')
  const [call] = draftsFrom(await stored())
  if (!call) throw new Error('One step')
  await type([{ ...call, body: 'Call Ann' }])
  await backend.from('week_steps').update({ body: 'Call the gym' }).eq('id', call.id)
  for (const _again of [1, 2]) expect(await save()).toMatch(/choose what to keep/)
  expect((await stored()).map(({ body }) => body)).toEqual(['Call the gym'])
  await type([{ ...call, body: 'Call Ann', seen: { body: 'Call the gym', day: null } }])
  expect(await save()).toBeNull()
  expect((await stored()).map(({ body }) => body)).toEqual(['Call Ann'])
})
