import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate } from '../../../../backend/testing'
import { deleteCheckin, loadPlanCheckins, saveCheckin } from './checkins-store'
import { addTask, deleteTask, finishPlan, loadPlanPage, saveTaskText } from './page-store'

const today = isoDay(new Date())
const READY = { state: 'ready' }

test('who leads a plan writes its words, others in it tick and check in, and a stranger sees nothing', async () => {
  const [me, friend, stranger] = [await newPerson(), await newPerson(undefined, 'Bo'), await newPerson()]
  await backend.auth.signInWithPassword(me)
  const planId = uuidv4()
  await backend.rpc('create_plan', {
    _plan: { id: planId, title: 'Run', duration_days: 3, start_date: today },
    _tasks: [2, 1].map((day_number) => ({ day_number, task_text: `Day ${day_number}`, sort_order: 0 })),
  })
  const { supabaseUrl: url } = backend as unknown as { supabaseUrl: string }
  await operate('insert into plan_members (plan_id, user_id) values ($1, $2)', [planId, friend.id], url)

  // The line keeps its id until it hears that the task is there.
  const line = { id: uuidv4(), planId, day: 1, order: 1 }
  for (const text of ['Shoe', 'Shoes', 'Shoes']) expect(await addTask({ ...line, text })).toMatchObject(READY)
  await loadPlanPage(planId)
  expect(await addTask({ ...line, text: 'Socks' })).toMatchObject(READY)
  const { page } = await loadPlanPage(planId)
  const tasks = page?.tasks ?? []
  expect(tasks.map(({ day, text }) => `${day} ${text}`)).toEqual(
    expect.arrayContaining(['1 Day 1', '1 Shoes', '1 Socks', '2 Day 2']),
  )
  expect(tasks).toHaveLength(4)
  expect(page?.members).toMatchObject([
    { id: me.id, role: 'owner' },
    { id: friend.id, role: 'member', name: 'Bo' },
  ])

  await backend.auth.signInWithPassword(friend)
  const [first = { id: '' }] = tasks
  const refused = { state: 'failed' }
  expect(await saveTaskText(first.id, 'Mine now', [])).toMatchObject(refused)
  expect(await deleteTask(first.id)).toMatchObject(refused)
  expect(await addTask({ ...line, id: uuidv4(), text: 'Hat' })).toMatchObject(refused)
  expect(await finishPlan(planId, 'It is over now', null, new Date().toISOString())).toMatchObject(refused)
  const said = { planId, uid: friend.id, date: today }
  await saveCheckin(said, { feel: 1, note: '  ' }, [])
  await saveCheckin(said, { feel: 3, note: ' Better ' }, [{ feel: 1, note: '' }])
  const checkins = () => loadPlanCheckins(planId, shiftDay(today, -6), today)
  expect(await checkins()).toMatchObject({ value: [{ userId: friend.id, feel: 3, note: 'Better' }] })

  await backend.auth.signInWithPassword(me)
  const found = await checkins()
  const [theirs] = found.state === 'ready' ? found.value : []
  expect(await deleteCheckin(theirs?.id ?? '')).toMatchObject(refused)
  expect(await finishPlan(planId, 'It went well', 'worked', new Date().toISOString())).toMatchObject(READY)

  await backend.auth.signInWithPassword(stranger)
  expect(await loadPlanPage(planId)).toEqual({ page: null })
  expect(await checkins()).toEqual({ state: 'ready', value: [] })
})

test('of two who finish a plan at the same moment both are heard, and each is sent once', async () => {
  const [me, friend] = [await newPerson(), await newPerson()]
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  await backend.rpc('create_plan', { _plan: { id, title: 'Run', duration_days: 3, start_date: today } })
  const { supabaseUrl: url } = backend as unknown as { supabaseUrl: string }
  await operate("insert into plan_members (plan_id, user_id, role) values ($1, $2, 'co_lead')", [id, friend.id], url)

  const now = Date.now()
  const [mine, theirs] = [new Date(now - 1).toISOString(), new Date(now).toISOString()]
  const finish = async (words: string, at: string) => {
    const ended = await finishPlan(id, words, 'worked', at)
    return ended.state === 'ready' ? ended.value : null
  }
  // The first answer got lost, and the words were corrected before they were sent again.
  await finish('It went wel', mine)
  expect(await finish('It went well', mine)).toMatchObject({ reflection: 'It went well', late: false })
  await operate('update plans set completed_at = null, outcome_reflection = null where id = $1', [id], url)

  const beside = { completed_at: theirs, outcome_reflection: 'I slept better' }
  const [ended] = await Promise.all([
    finish('It went well', mine),
    friend.client.from('plans').update(beside).eq('id', id).select('id').single().throwOnError(),
  ])
  await friend.client.from('plans').update(beside).eq('id', id).throwOnError()
  const { page } = await loadPlanPage(id)
  expect(page?.plan.reflection?.split('\n\n').sort()).toEqual(['I slept better', 'It went well'])
  expect(ended?.late).toBe(Date.parse(page?.plan.completedAt ?? '') !== Date.parse(mine))
  expect(await finish('And I ate well', '2026-05-02T08:00:00.000Z')).toMatchObject({
    late: true,
    reflection: `${page?.plan.reflection}\n\nAnd I ate well`,
  })
})
