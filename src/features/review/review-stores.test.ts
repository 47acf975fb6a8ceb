import { backend } from '@/core/data/backend'
import { isoDay, mondayOf, shiftDay } from '@/core/days'
import { createPlan, type NewPlan } from '@/features/plan-rows/plan-writes'
import { readPlans } from '@/features/plan-rows/plans-store'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { loadQuiet } from './quiet-store'
import { layReviewReminder } from './review-reminder'
import { loadReview } from './review-store'
import { reviewedWeek } from './review-weeks'
import { changePlan, formOf, linesOver, type ReviewForm, typeLines } from './screen/form'
import { restedFrom, saveWeek, type WeekToSave } from './screen/save-week'
import { loadMyGoals, withWords } from './team-notes'

const today = isoDay(new Date())
const week = reviewedWeek(today)

let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})

async function plan(title: string, more: Partial<NewPlan> = {}): Promise<string> {
  const id = crypto.randomUUID()
  const lines = { description: '', vision_id: null, if_then: null, obstacle_plan: null, template_id: null }
  const days = { start_date: shiftDay(today, -20), duration_days: 60 }
  const made = await createPlan({ id, title, type: 'fitness', ...lines, ...days, ...more }, [], [])
  expect(made.state).toBe('ready')
  return id
}
async function goal(title: string): Promise<string> {
  const id = crypto.randomUUID()
  await backend.from('team_visions').insert({ id, owner_id: me.id, title })
  return id
}
const goals = async () => {
  const found = await loadMyGoals(me.id, week)
  return found.state === 'ready' ? found.value : []
}

test('nobody is reminded of a week that they have looked back on', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const laidOn = async () => {
    await layReviewReminder(me.id)
    const [notice] = await laidNotices()
    return isoDay(notice?.trigger && 'date' in notice.trigger ? notice.trigger.date : new Date(0))
  }
  const next = await laidOn()
  await backend.from('weekly_reviews').insert({ week_start: reviewedWeek(next), local_date: today })
  expect(await laidOn()).toBe(shiftDay(next, 7))
  await layReviewReminder('')
})

test('saved twice, a review rests a plan once, changes only what was typed, and posts its note once', async () => {
  const [run, read] = [await plan('Run'), await plan('Read', { if_then: 'When', obstacle_plan: 'If' })]
  const swim = await goal('Swim')
  const lines = { ifThen: 'When', obstaclePlan: 'If' }
  const led = [{ id: run }, { id: read, ...lines }].map((one) => ({ title: one.id, ...one })) as WeekToSave['led']
  const all = { uid: me.id, day: today, week, led, active: led, mayChangePlans: true }
  const form: ReviewForm = {
    ...formOf(null),
    plans: { [run]: { choice: 'rest', days: 7 }, [read]: { choice: 'change', obstacle: 'If it rains' } },
    goals: { [swim]: { share: true, mode: 'add' } },
    focusPlanId: run,
    note: ' Slowly ',
  }
  await backend.from('team_check_ins').insert({ vision_id: swim, week_of: week, content: 'Floated' })

  // As if no answer had come: everything is sent again.
  for (const _ of [1, 2]) {
    expect(await saveWeek(form, [], { ...all, goals: await goals() })).toMatchObject({ problem: null })
  }
  const { data: plans } = await backend.from('plans').select('if_then, obstacle_plan, rests').order('title')
  const rests = [{ from: shiftDay(today, 1), to: shiftDay(today, 7), by: me.id }]
  expect(plans).toEqual([
    { if_then: 'When', obstacle_plan: 'If it rains', rests: [] },
    { if_then: null, obstacle_plan: null, rests },
  ])
  expect(await goals()).toMatchObject([
    { title: 'Swim', isOwner: true, teamSize: 1, note: { content: 'Floated\n\nSlowly', onlyMe: false } },
  ])
  const saved = await loadReview(me.id, week)
  expect(saved).toMatchObject({ value: { note: 'Slowly', focusPlanId: run, planChoices: [{ rest_days: 7 }, {}] } })

  // Opened again, its rests count as done.
  await backend.from('plans').update({ rests: [] }).eq('id', run)
  const stored = formOf(saved.state === 'ready' ? saved.value : null)
  expect(await saveWeek({ ...stored, note: 'Slower' }, [stored], { ...all, goals: [] })).toMatchObject({
    problem: null,
  })
  expect((await backend.from('plans').select('rests').eq('id', run).single()).data).toEqual({ rests: [] })
})

test('a rest that was written before the review failed ends with another choice', async () => {
  const id = await plan('Run')
  const runs = { from: shiftDay(today, -1), to: shiftDay(today, 2) }
  const rests = async () => (await backend.from('plans').select('rests').eq('id', id).single()).data?.rests
  for (const before of [[], [runs]]) {
    await backend.from('plans').update({ rests: before }).eq('id', id)
    const led = ((await readPlans(me.id)) ?? []) as WeekToSave['led']
    const all = { uid: me.id, day: today, week, led, active: led, goals: [], mayChangePlans: true }
    let form = formOf(null)
    for (const days of [3, 14]) {
      form = { ...form, ...changePlan(form, id, { choice: 'rest', days }) }
      form = (await saveWeek(form, [], all)).form
    }
    expect(await rests()).toMatchObject([{ to: shiftDay(today, 14) }])
    form = { ...form, ...changePlan(form, id, { choice: 'keep' }) }
    expect(await saveWeek(form, [], all)).toMatchObject({ problem: null })
    expect(await rests()).toEqual(before)
  }
})

test("a plan's line that another phone wrote meanwhile stays until the person has chosen", async () => {
  const id = await plan('Run', { if_then: 'At noon' })
  const stored = async () => (await backend.from('plans').select('if_then').eq('id', id).single()).data?.if_then
  const led = async () => (await readPlans(me.id)) ?? []
  const save = async (form: ReviewForm) =>
    saveWeek(form, [], { uid: me.id, day: today, week, led: await led(), active: [], goals: [], mayChangePlans: true })
  const [first] = await led()
  if (!first) throw new Error('No plan is there')
  let form: ReviewForm = { ...formOf(null), ...changePlan(formOf(null), id, { choice: 'change' }) }
  form = { ...form, ...typeLines(form, first, { ifThen: 'At dawn' }) }
  await backend.from('plans').update({ if_then: 'At dusk' }).eq('id', id)

  for (const _ of [1, 2]) {
    const saved = await save(form)
    expect(saved.problem).toMatch('choose what to keep')
    form = saved.form
  }
  const [now = first] = await led()
  const { elsewhere, value, settle } = linesOver(form, now)
  expect([elsewhere, await stored()]).toEqual([{ ifThen: 'At dusk' }, 'At dusk'])
  form = { ...form, ...settle({ ifThen: value.ifThen }) }
  expect([await save(form), await stored()]).toMatchObject([{ problem: null }, 'At dawn'])
})

test('a note that another phone posted during the review is added to, not replaced', async () => {
  const swim = await goal('Swim')
  const note = { vision_id: swim, week_of: week }
  await backend.from('team_check_ins').insert({ ...note, content: 'Floated' })
  const all = { uid: me.id, day: today, week, led: [], active: [], mayChangePlans: true, goals: await goals() }
  await backend.from('team_check_ins').update({ content: 'Floated, then swam' }).match(note)
  const form: ReviewForm = { ...formOf(null), goals: { [swim]: { share: true, mode: 'replace' } }, note: 'Slowly' }
  await saveWeek(form, [], all)
  expect(await goals()).toMatchObject([{ note: { content: 'Floated, then swam\n\nSlowly' } }])
  // That one has been seen now.
  await saveWeek(form, [], { ...all, goals: await goals() })
  expect(await goals()).toMatchObject([{ note: { content: 'Slowly' } }])
})

test.each([
  ['a chosen length makes a rest shorter', '2026-01-14', 3, '2026-01-09'],
  ['a length that nobody chose does not', '2026-01-14', undefined, '2026-01-14'],
  ['a longer one makes it longer', '2026-01-09', 14, '2026-01-20'],
])('%s', (_what, to, days, until) => {
  const rests = [{ from: '2026-01-05', to }]
  expect(restedFrom(rests, '2026-01-07', days, 'me')).toEqual([{ from: '2026-01-05', to: until }])
})

test.each([
  [null, 'add', 'New'],
  ['Old', 'add', 'Old\n\nNew'],
  ['Old\n\nNew', 'add', 'Old\n\nNew'],
  ['Old', 'replace', 'New'],
  ['Old\n\nNwe', 'add', 'Old\n\nNew'],
  ['Nwe', 'add', 'New'],
] as const)('%j with new words to %s is %j', (stands, mode, content) => {
  expect(withWords(stands, 'New', mode, ['Nwe'])).toBe(content)
})

test('what was left alone for two weeks is quiet', async () => {
  const [run, read, paint, young] = [
    await plan('Run'),
    await plan('Read'),
    await plan('Paint'),
    await plan('Young', { start_date: shiftDay(today, -13) }),
  ]
  const rested = await plan('Rested')
  const [swim, sing] = [await goal('Swim'), await goal('Sing')]
  const habit = crypto.randomUUID()
  await backend.from('habits').insert({ id: habit, name: 'Jog', plan_id: run })
  await backend.from('habit_logs').insert({ habit_id: habit, date: shiftDay(today, -13) })
  const day = { week_start: mondayOf(today), body: 'A page', done_on: today }
  await backend.from('week_steps').insert([
    { ...day, plan_id: read },
    { ...day, vision_id: sing },
  ])
  await operate('delete from team_activity_log where vision_id = any ($1)', [[swim, sing]])

  const startDate = shiftDay(today, -20)
  const plans = [
    ...[run, read, paint].map((id) => ({ id, startDate, rests: [] })),
    { id: young, startDate: shiftDay(today, -13), rests: [] },
    { id: rested, startDate, rests: [{ from: startDate, to: shiftDay(today, -13) }] },
  ]
  const old = [swim, sing].map((id) => ({ id, createdAt: `${startDate}T12:00:00Z` }))
  expect(await loadQuiet(today, plans, old)).toEqual([paint, swim])
  expect(await loadQuiet(today, [], [{ id: swim, createdAt: null }])).toEqual([])
})
