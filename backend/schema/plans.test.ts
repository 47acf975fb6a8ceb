import { shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person, whileHeld } from '../testing'

const today = new Date().toISOString().slice(0, 10)
const monday = shiftDay(today, -((new Date(`${today}T12:00Z`).getUTCDay() + 6) % 7))
const ago = (days: number) => shiftDay(today, -days)

let ann: Person
let bob: Person
let eve: Person
let circle: string
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob'), newPerson()])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  circle = made.data?.id ?? ''
  await bob.client.rpc('join_circle', { code: made.data?.join_code })
})

type Made = { id: string; tasks: string[]; habits: string[] }
const create = (who: Person, id: string, plan: object = {}, tasks = ['Run', 'Rest'], habits: object[] = []) =>
  who.client.rpc('create_plan', {
    _plan: { id, title: 'Run', duration_days: 30, start_date: today, ...plan },
    _tasks: tasks.map((task_text, at) => ({ day_number: at + 1, task_text })),
    _habits: habits,
  })
const newPlan = async (who = ann, plan: object = {}): Promise<Made> => {
  const id = crypto.randomUUID()
  const habit = crypto.randomUUID()
  expect(await create(who, id, plan, undefined, [{ id: habit, name: 'Walk' }])).toMatchObject({ data: 'made' })
  const tasks = await who.client.from('plan_tasks').select('id').eq('plan_id', id).order('day_number')
  return { id, tasks: (tasks.data ?? []).map((task) => task.id), habits: [habit] }
}
const offer = (plan: string, circle_id: string | null = circle, by = ann) =>
  by.client.from('plans').update({ circle_id }).eq('id', plan).select('id, is_shared')
const join = (plan: string, who = bob, role = 'member') =>
  who.client.from('plan_members').insert({ plan_id: plan, user_id: who.id, role })
const leave = (plan: string, who = bob) =>
  who.client.from('plan_members').delete().match({ plan_id: plan, user_id: who.id }).select('role')
const code = (answer: { error: { code: string } | null }) => answer.error?.code

test('a plan is made once with its newest words, until somebody has begun it', async () => {
  const id = crypto.randomUUID()
  const habits = ['Walk', 'Sleep', 'Read'].map((name) => ({ id: crypto.randomUUID(), name }))
  const both = await Promise.all([create(ann, id, {}, undefined, habits), create(ann, id, {}, undefined, habits)])
  expect(both.map(({ data }) => data)).toEqual(['made', 'made'])
  await create(ann, id, { title: ' Run far ' }, ['One'], habits.slice(1))
  const stored = async () => {
    const plans = await ann.client
      .from('plans')
      .select('title, plan_tasks(task_text), plan_members(role), habits(name)')
      .order('sort_order', { referencedTable: 'habits' })
    return plans.data
  }
  const newest = [
    {
      title: 'Run far',
      plan_tasks: [{ task_text: 'One' }],
      plan_members: [{ role: 'owner' }],
      habits: [{ name: 'Sleep' }, { name: 'Read' }],
    },
  ]
  expect(await stored()).toEqual(newest)
  await ann.client.from('habit_logs').insert({ habit_id: habits[1]?.id, date: today })
  expect(await create(ann, id, { title: 'Other' })).toMatchObject({ data: 'already' })
  expect(await stored()).toEqual(newest)
  expect(code(await create(eve, id))).toBe('42501')
  // Deleted elsewhere while the form was still open: its habits had stayed.
  await ann.client.from('plans').delete().eq('id', id)
  expect(await create(ann, id, { title: 'Run far' }, ['One'], habits.slice(1))).toMatchObject({ data: 'made' })
  expect(await stored()).toEqual(newest)
  // All or nothing.
  const failed = crypto.randomUUID()
  expect(code(await create(ann, failed, {}, undefined, [{ name: '' }]))).toBe('23514')
  expect((await ann.client.from('plans').select('id').eq('id', failed)).data).toEqual([])
})

test('a member ticks in their own name and changes no word; a stranger reaches nothing; who left keeps their habit', async () => {
  const { id, tasks } = await newPlan()
  const [task] = tasks
  expect(code(await join(id))).toBe('42501')
  expect((await offer(id, circle, eve)).data).toEqual([])
  expect((await offer(id)).data).toEqual([{ id, is_shared: true }])
  expect((await bob.client.rpc('joinable_circle_plans')).data).toMatchObject([{ id, owner_id: ann.id, rests: [] }])
  expect([code(await join(id, eve)), code(await join(id, bob, 'owner'))]).toEqual(['42501', '42501'])
  expect([code(await join(id)), code(await join(id))]).toEqual([undefined, '23505'])

  const change = (who: Person, words: object) =>
    who.client.from('plan_tasks').update(words).eq('id', task).select('task_text, is_done, completed_by_user_id')
  const tick = { is_done: true, completed_at: new Date().toISOString() }
  expect((await change(bob, { ...tick, completed_by_user_id: ann.id })).data).toEqual([
    { task_text: 'Run', is_done: true, completed_by_user_id: bob.id },
  ])
  // Ann's screen showed it open still.
  expect((await change(ann, { ...tick, completed_by_user_id: ann.id })).data).toMatchObject([
    { completed_by_user_id: bob.id },
  ])
  expect(code(await change(bob, { task_text: 'Sleep' }))).toBe('42501')
  expect((await bob.client.from('plan_tasks').delete().eq('plan_id', id).select('id')).data).toEqual([])
  expect(code(await bob.client.from('plan_tasks').insert({ plan_id: id, day_number: 1, task_text: 'x' }))).toBe('42501')
  expect((await bob.client.from('plans').update({ outcome: 'worked' }).eq('id', id).select('id')).data).toEqual([])
  expect((await bob.client.from('plans').delete().eq('id', id).select('id')).data).toEqual([])
  expect((await change(ann, { task_text: 'Jog' })).data).toMatchObject([{ completed_by_user_id: bob.id }])

  await bob.client.from('plan_checkins').insert({ plan_id: id, local_date: today, feel: 3, note: 'Fine' })
  const seen = async (who: Person) => {
    const read = (table: string, key = 'plan_id') => who.client.from(table).select(key).eq(key, id)
    const rows = await Promise.all([
      read('plans', 'id'),
      read('plan_members'),
      read('plan_tasks'),
      read('plan_checkins'),
    ])
    return rows.map(({ data }) => data?.length)
  }
  expect([await seen(ann), await seen(eve)]).toEqual([
    [1, 2, 2, 1],
    [0, 0, 0, 0],
  ])
  expect((await change(eve, tick)).data).toEqual([])
  for (const table of ['plan_checkins', 'program_letter_opens']) {
    const row = table === 'plan_checkins' ? { local_date: today, feel: 1 } : { week: 1 }
    expect(code(await eve.client.from(table).insert({ plan_id: id, ...row }))).toBe('42501')
  }

  const habit = { id: crypto.randomUUID(), user_id: bob.id, name: 'Mine', plan_id: id }
  expect(code(await eve.client.from('habits').insert({ name: 'Mine', plan_id: id }))).toBe('42501')
  expect(code(await bob.client.from('habits').insert(habit))).toBeUndefined()
  expect((await leave(id, ann)).data).toEqual([])
  expect((await leave(id)).data).toEqual([{ role: 'member' }])
  // Bob's days go on telling of the task that he did and of what he said.
  expect(await seen(bob)).toEqual([0, 0, 1, 1])
  expect(code(await bob.client.from('habits').update({ name: 'New', plan_id: id }).eq('id', habit.id))).toBeUndefined()
  expect(code(await bob.client.from('habits').upsert({ ...habit, name: 'Newer' }))).toBeUndefined()
})

const opening = (by: Person) => by.client.rpc('set_circle_visibility', { _circle: circle, _visibility: 'public' })
test.each([
  ['blocked', () => ann.client.from('blocks').insert({ blocked_id: bob.id }), 0],
  ['removed from its circle', () => ann.client.from('circle_members').delete().eq('user_id', bob.id), 0],
  ['out of its circle by themselves', () => bob.client.from('circle_members').delete().eq('user_id', bob.id), 1],
])('who is %s is in the plan no longer, unless they left by themselves', async (_what, part, left) => {
  const { id, tasks } = await newPlan()
  await offer(id)
  await join(id)
  await bob.client.from('plan_tasks').update({ is_done: true }).eq('id', tasks[0])
  await part()
  await ann.client.from('plan_checkins').insert({ plan_id: id, local_date: today, feel: 1, note: 'For friends' })
  expect((await bob.client.from('plan_checkins').select('note').eq('plan_id', id)).data).toHaveLength(left)
  expect(code(await join(id))).toBe(left ? '23505' : '42501')
  // What they ticked stands in their day, in the words of then.
  const ticked = () => bob.client.from('plan_tasks').select('task_text').eq('id', tasks[0])
  expect((await ticked()).data).toEqual([{ task_text: 'Run' }])
  await ann.client.from('plan_tasks').update({ task_text: 'New words' }).eq('id', tasks[0])
  expect((await ticked()).data).toHaveLength(left)
  const done = async () =>
    (await bob.client.from('plan_tasks').select('task_text').eq('completed_by_user_id', bob.id)).data
  const told = [{ task_text: left ? 'New words' : 'Run' }]
  expect(await done()).toEqual(told)
  // Nor does it go from there with the plan's own.
  expect((await ann.client.from('plan_tasks').delete().eq('id', tasks[0]).select('id')).data).toHaveLength(1)
  expect(await done()).toEqual(told)
})

test('whoever deletes a plan takes their own words along, and leaves those of the others', async () => {
  const { id, tasks } = await newPlan()
  await offer(id)
  await join(id)
  for (const [at, who] of [ann, bob].entries()) {
    await who.client.from('plan_tasks').update({ is_done: true }).eq('id', tasks[at])
    await who.client.from('plan_checkins').insert({ plan_id: id, local_date: today, feel: 2, note: who.id })
  }
  expect((await ann.client.from('plans').delete().eq('id', id).select('id')).data).toHaveLength(1)
  const left = (who: Person) =>
    Promise.all([
      who.client.from('plan_tasks').select('task_text, completed_by_user_id, plan_id'),
      who.client.from('plan_checkins').select('note, plan_id'),
    ])
  expect(await left(ann)).toMatchObject([{ data: [] }, { data: [] }])
  expect(await left(bob)).toMatchObject([
    { data: [{ task_text: 'Rest', completed_by_user_id: bob.id, plan_id: null }] },
    { data: [{ note: bob.id, plan_id: null }] },
  ])
  expect((await bob.client.from('plan_checkins').delete().eq('user_id', bob.id).select('note')).data).toHaveLength(1)
  await operate('delete from auth.users where id = $1', [bob.id])
  expect(await operate('select task_text from plan_tasks where id = any ($1::uuid[])', [tasks])).toEqual([])
})

test('whoever ticks all tasks of a plan while it is being deleted hears of no failure', async () => {
  const { id, tasks } = await newPlan()
  await offer(id)
  await join(id)
  const tick = () => bob.client.from('plan_tasks').update({ is_done: true })
  await tick().eq('id', tasks[0] ?? '')
  const all = await whileHeld('delete from plans where id = $1 and private.has_board(id) returning id', [id], () =>
    tick().eq('plan_id', id),
  )
  expect(code(all)).toBeUndefined()
})

test('strangers in an opened circle join only what its owner offers there, and read what is said from then on', async () => {
  const [mine, theirs] = [await newPlan(), await newPlan(bob)]
  await offer(mine.id)
  await offer(theirs.id, circle, bob)
  const say = (local_date: string) => ann.client.from('plan_checkins').insert({ plan_id: mine.id, local_date, feel: 1 })
  await say(ago(1))
  await opening(ann)
  await eve.client.rpc('join_public_circle', { _circle: circle })
  expect([code(await join(theirs.id, eve)), code(await join(mine.id, eve))]).toEqual(['42501', undefined])
  await say(today)
  expect((await eve.client.from('plan_checkins').select('local_date')).data).toEqual([{ local_date: today }])
})

test('whoever is blocked in the moment in which they join a plan is not in it', async () => {
  const { id } = await newPlan()
  await offer(id)
  await whileHeld("select private.take_turns('blocks', $1)", [ann.id], () =>
    Promise.all([ann.client.from('blocks').insert({ blocked_id: bob.id }), join(id)]),
  )
  expect(await operate('select from plan_members where (plan_id, user_id) = ($1, $2)', [id, bob.id])).toEqual([])
})

test('in a pause a person goes on with their plans, and says nothing to others', async () => {
  const [own, shared] = [await newPlan(), await newPlan()]
  await offer(shared.id)
  await join(shared.id)
  const yesterday = (feel: number, words = 'Fine') =>
    ann.client
      .from('plan_checkins')
      .upsert(
        { plan_id: shared.id, user_id: ann.id, local_date: ago(1), feel, note: words },
        { onConflict: 'plan_id,user_id,local_date' },
      )
  await yesterday(1)
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  const refused = { error: { message: 'restricted:ban:forever' } }
  const note = ({ id }: Made) =>
    ann.client.from('plan_checkins').insert({ plan_id: id, local_date: today, feel: 3, note: 'Fine' })
  const line = ({ id }: Made) => ann.client.from('plans').update({ if_then: 'When' }).eq('id', id)
  expect([await yesterday(2), await yesterday(2, 'Bad')]).toMatchObject([{ error: null }, refused])
  for (const say of [note, line]) expect([await say(own), await say(shared)]).toMatchObject([{ error: null }, refused])
  expect(await offer(own.id)).toMatchObject(refused)
  expect(await ann.client.from('plan_tasks').update({ is_done: true }).eq('plan_id', shared.id)).toMatchObject({
    error: null,
  })
  await newPlan()
  // Leaving is always possible, and the plan passes on.
  await operate('delete from auth.users where id = $1', [ann.id])
  expect((await bob.client.from('plans').select('id, owner_id, plan_members(role)')).data).toEqual([
    { id: shared.id, owner_id: bob.id, plan_members: [{ role: 'owner' }] },
  ])
})

test('starting again copies every task inside the server, each of them open', async () => {
  const { id } = await newPlan(ann, { if_then: 'When' })
  await operate(
    `insert into plan_tasks (plan_id, day_number, task_text, is_done) select $1, 1 + n % 30, 'Task', true from generate_series(1, 2500) n`,
    [id],
  )
  const _new = crypto.randomUUID()
  const again = async (who: Person) =>
    (await who.client.rpc('start_plan_again', { _plan: id, _new, _start: shiftDay(today, 1) })).data
  expect([await again(eve), await again(ann), await again(ann)]).toEqual(['not_found', 'made', 'already'])
  const copy = ann.client.from('plans').select('if_then, rests, start_date, plan_tasks(count)').eq('id', _new)
  expect((await copy.eq('plan_tasks.is_done', false)).data).toEqual([
    { if_then: 'When', rests: [], start_date: shiftDay(today, 1), plan_tasks: [{ count: 2502 }] },
  ])
})

test('three steps a week toward a plan, also for two phones at once, and only the done ones outlive it', async () => {
  const { id } = await newPlan()
  const step = (body: string, more: object = {}) => ({
    id: crypto.randomUUID(),
    user_id: ann.id,
    week_start: monday,
    body,
    plan_id: id,
    let_go_on: null,
    ...more,
  })
  const save = (...rows: object[]) => ann.client.from('week_steps').upsert(rows)
  const [one, two] = [step('One'), step('Two')]
  expect(code(await save(one, two))).toBeUndefined()
  const lock = `select pg_advisory_xact_lock(hashtextextended('week steps' || $1::text, 0))`
  const both = await whileHeld(lock, [ann.id], () => Promise.all([save(step('Three')), save(step('Four'))]))
  expect(both.map(code).sort()).toEqual(['23514', undefined])
  // The sheet sends all at once, and the new line may come first.
  expect(code(await save(step('Five'), { ...two, let_go_on: today }))).toBeUndefined()
  expect(code(await save(step('Next'), step('Week', { week_start: shiftDay(monday, 7) })))).toBe('23514')

  const done = { done_on: today, done_small: true }
  const ticked = await ann.client.from('week_steps').update(done).eq('id', one.id).select('done_at')
  expect(ticked.data).toEqual([{ done_at: expect.any(String) }])
  expect(code(await eve.client.from('week_steps').insert({ week_start: monday, body: 'x', plan_id: id }))).toBe('42501')
  expect((await eve.client.from('week_steps').update(done).eq('user_id', ann.id).select('id')).data).toEqual([])

  expect((await ann.client.from('plans').delete().eq('id', id).select('id')).data).toHaveLength(1)
  const left = await ann.client.from('week_steps').select('body, plan_id').order('body')
  expect(left.data).toEqual([
    { body: 'One', plan_id: null },
    { body: 'Two', plan_id: null },
  ])
  expect((await ann.client.from('habits').select('name, plan_id')).data).toEqual([{ name: 'Walk', plan_id: null }])
})

test('the reminder of a step says its newest words, and ends for whoever leaves the plan', async () => {
  const { id } = await newPlan()
  await offer(id)
  await join(id)
  const made = await bob.client
    .from('week_steps')
    .insert({ week_start: monday, body: 'Buy a map', plan_id: id })
    .select('id')
    .single()
  const step = { link_kind: 'week_step', link_id: made.data?.id }
  const at = { remind: true, due_date: today, due_time: '19:00' }
  await bob.client.from('todos').insert([
    { title: 'Buy a map', ...at, ...step },
    { title: 'Buy bread', ...at },
  ])
  const titles = async () =>
    (await bob.client.from('todos').select('title').eq('status', 'open').order('title')).data?.map(({ title }) => title)
  await bob.client.from('week_steps').update({ body: 'Ask Ann for hers' }).eq('id', step.link_id)
  expect(await titles()).toEqual(['Ask Ann for hers', 'Buy bread'])
  await leave(id)
  expect(await titles()).toEqual(['Buy bread'])

  // Nor does a plan that is over remind anybody, also of what somebody was still changing.
  await join(id)
  await bob.client.from('todos').insert({ title: 'Buy a map', ...at, ...step })
  await ann.client.from('plans').update({ completed_at: new Date().toISOString() }).eq('id', id)
  await bob.client.from('week_steps').update({ body: 'Buy a map' }).eq('id', step.link_id)
  expect(await titles()).toEqual(['Buy bread'])
})

test('a buddy is asked, sees how far it is and nothing else, and hears when it goes quiet', async () => {
  const { id, tasks, habits } = await newPlan(ann, { start_date: ago(5), if_then: 'When' })
  const ask = async (who: Person, by = ann) =>
    (await by.client.rpc('invite_plan_buddy', { _plan: id, _buddy: who.id })).data
  const answer = async (_accept: boolean, who = bob) =>
    (await who.client.rpc('answer_plan_buddy', { _plan: id, _accept })).data
  const view = async (who: Person) => (await who.client.rpc('buddy_plan_view', { _plan: id })).data
  expect([await ask(eve), await ask(ann, bob), await ask(bob), await ask(bob)]).toEqual([
    'not_allowed',
    'not_allowed',
    'invited',
    'already',
  ])
  expect([await view(bob), await answer(true, eve)]).toEqual([null, 'not_found'])
  expect([await answer(false), await ask(bob)]).toEqual(['declined', 'not_now'])
  await operate(`update plan_buddy_invites set answered_at = now() - interval '5 weeks' where plan_id = $1`, [id])
  expect([await ask(bob), await answer(true), await answer(true)]).toEqual(['invited', 'accepted', 'accepted'])

  const quiet = async () => (await bob.client.rpc('buddy_quiet_plans')).data
  expect(await quiet()).toEqual([{ plan_id: id, title: 'Run', owner_id: ann.id, owner_name: 'Ann' }])
  const rest = (rests: object[]) => ann.client.from('plans').update({ rests }).eq('id', id)
  await rest([{ from: ago(4), to: ago(2), by: ann.id }])
  expect(await quiet()).toEqual([])
  await rest([])
  const said: [string, object][] = [
    ['plan_checkins', { plan_id: id, local_date: ago(1), feel: 2 }],
    ['week_steps', { plan_id: id, week_start: monday, body: 'Shoes', done_on: ago(1) }],
  ]
  for (const [table, row] of said) {
    await ann.client.from(table).insert(row)
    expect([table, await quiet(), (await view(bob)).done_days]).toEqual([table, [], [ago(1)]])
    await ann.client.from(table).delete().eq('plan_id', id)
  }
  expect(await quiet()).toHaveLength(1)
  await ann.client.from('plan_tasks').update({ is_done: true }).eq('id', tasks[0])
  await ann.client.from('habit_logs').insert({ habit_id: habits[0], date: ago(1), note: 'Secret' })
  expect(await quiet()).toEqual([])
  const seen = await view(bob)
  expect(seen).toEqual(await view(ann))
  expect(seen).toMatchObject({
    id,
    owner_name: 'Ann',
    if_then: 'When',
    completed: false,
    task_total: 2,
    task_done: 1,
    done_days: [today],
    habits: [{ frequency: 'daily', created_at: today, logs: [{ date: ago(1), status: 'done' }] }],
  })
  expect(JSON.stringify(seen)).not.toMatch(/Secret|Walk|Rest/)
  expect((await bob.client.from('plan_tasks').select('id')).data).toEqual([])

  // What one person sends doesn't break or hold up the lists of others.
  await rest([])
  for (const completed_at of ['infinity', '9999-01-01', '-infinity']) {
    await ann.client.from('plan_tasks').update({ is_done: false }).eq('id', tasks[0])
    await ann.client.from('plan_tasks').update({ is_done: true, completed_at }).eq('id', tasks[0])
    expect([await quiet(), (await view(bob)).done_days]).toEqual([[], [today]])
  }
  const odd = [[0], [[]], [{ from: today }], [{ from: today, to: ago(1) }], [{ from: '2026-02-31', to: '2026-03-01' }]]
  for (const rests of [...odd, Array(101).fill({ from: today, to: today })]) {
    expect(code(await rest(rests))).toMatch(/^2/)
  }

  const buddies = async () => (await ann.client.from('plan_buddy_invites').select('buddy_id')).data
  const remove = async (by: Person) => (await by.client.rpc('remove_plan_buddy', { _plan: id, _buddy: bob.id })).data
  expect([await remove(eve), (await buddies())?.length, await remove(ann), await remove(bob)]).toEqual([
    ...[null, 1, true, true],
  ])
  expect([await buddies(), await ask(bob), await answer(true)]).toEqual([[], 'invited', 'accepted'])

  const listed = async () => (await bob.client.rpc('my_buddy_plans')).data
  const finish = (completed_at: string | null) =>
    operate('update plans set completed_at = $2 where id = $1', [id, completed_at])
  expect(await listed()).toHaveLength(1)
  await finish(today)
  expect(await listed()).toEqual([])
  await finish(null)

  // A block ends it for good, and gives the place back.
  await bob.client.from('blocks').insert({ blocked_id: ann.id })
  expect([await buddies(), await view(bob), await ask(bob)]).toEqual([[], null, 'blocked'])
  await bob.client.from('blocks').delete().eq('blocked_id', ann.id)
  expect([await buddies(), await view(bob), await listed()]).toEqual([[], null, []])
  expect(await ask(bob)).toBe('invited')
})

test.each([
  ['their circle', 'circle_members', 'friendships'],
  ['being pen friends', 'friendships', 'circle_members'],
])('a buddy who loses %s with the owner is one until nothing else joins them', async (_what, ...ends) => {
  const { id } = await newPlan()
  const { data: name } = await bob.client.from('users').select('username').eq('id', bob.id).single()
  await ann.client.rpc('request_friend', { _username: name?.username })
  const { data: friendship } = await bob.client.from('friendships').select('id').single()
  await bob.client.rpc('respond_friend', { _friendship_id: friendship?.id, _accept: true })
  await ann.client.rpc('invite_plan_buddy', { _plan: id, _buddy: bob.id })
  await bob.client.rpc('answer_plan_buddy', { _plan: id, _accept: true })
  const isBuddy = async () => (await bob.client.rpc('buddy_plan_view', { _plan: id })).data !== null
  const seen = [await isBuddy()]
  for (const table of ends) {
    const row = table === 'friendships' ? { id: friendship?.id } : { circle_id: circle, user_id: bob.id }
    await ann.client.from(table).delete().match(row)
    seen.push(await isBuddy())
  }
  expect(seen).toEqual([true, true, false])
})

test('two who leave their last circles at one moment, or are taken out of one together, are buddies no more', async () => {
  const { id } = await newPlan(eve)
  const enter = async (_id: string, ...who: Person[]) => {
    for (const { id } of who)
      await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [_id, id])
  }
  const other = await ann.client.rpc('create_circle_v2', { circle_name: 'Other' }).single<{ id: string }>()
  const isBuddy = async () => (await bob.client.rpc('buddy_plan_view', { _plan: id })).data !== null
  const begin = async () => {
    await eve.client.rpc('invite_plan_buddy', { _plan: id, _buddy: bob.id })
    await bob.client.rpc('answer_plan_buddy', { _plan: id, _accept: true })
    return isBuddy()
  }
  await enter(circle, eve)
  await enter(other.data?.id ?? '', eve, bob)
  const seen = [await begin()]
  const leaves = operate(`do $$ begin
    delete from circle_members where (circle_id, user_id) = ('${circle}', '${bob.id}');
    perform pg_sleep(0.5);
  end $$`)
  await new Promise((done) => setTimeout(done, 150))
  await eve.client.from('circle_members').delete().match({ circle_id: other.data?.id, user_id: eve.id })
  await leaves
  seen.push(await isBuddy())
  await enter(circle, bob)
  seen.push(await begin())
  await ann.client.from('circle_members').delete().eq('circle_id', circle).neq('user_id', ann.id)
  expect([...seen, await isBuddy()]).toEqual([true, false, true, false])
})

test('whoever is blocked in the moment in which they are asked, or say yes, is no buddy', async () => {
  const { id } = await newPlan(ann)
  const ask = () => ann.client.rpc('invite_plan_buddy', { _plan: id, _buddy: bob.id })
  const block = () => bob.client.from('blocks').insert({ blocked_id: ann.id })
  const buddies = () => operate('select status from plan_buddy_invites where plan_id = $1', [id])
  // Whichever comes first: asking and blocking wait for each other.
  const held = 'select private.take_turns($1, least($2::uuid, $3::uuid))'
  await whileHeld(held, ['blocks', ann.id, bob.id], () => Promise.all([ask(), block()]))
  expect(await buddies()).toEqual([])
  await bob.client.from('blocks').delete().eq('blocked_id', ann.id)
  await ask()
  const yes = () => bob.client.rpc('answer_plan_buddy', { _plan: id, _accept: true })
  await whileHeld(held, ['blocks', ann.id, bob.id], () => Promise.all([yes(), block()]))
  expect(await buddies()).toEqual([])
})

test('who begins a program in one week meets in one circle, until it is full', async () => {
  const program = { template_id: 'mindful-month' }
  // A week of their own, so that no other test's people are in it.
  const start_date = shiftDay(monday, 700 + 7 * Math.floor(Math.random() * 5000))
  const plans = await Promise.all([ann, bob, eve].map((who) => newPlan(who, { ...program, start_date })))
  const enter = (who: Person, plan = plans[[ann, bob, eve].indexOf(who)]) =>
    who.client.rpc('join_program_cohort', { _plan_id: plan?.id })
  const first = (await enter(ann)).data
  expect((await enter(ann)).data).toBe(first)
  expect((await bob.client.rpc('suggested_cohorts')).data).toMatchObject([{ plan_id: plans[1]?.id, circle_id: first }])
  expect((await bob.client.from('program_cohorts').select('circle_id')).data).toEqual([])
  expect((await enter(bob)).data).toBe(first)
  expect((await bob.client.rpc('suggested_cohorts')).data).toEqual([])
  await operate('update circles set max_members = 2 where id = $1', [first])
  expect((await eve.client.rpc('suggested_cohorts')).data).toEqual([])
  const second = (await enter(eve)).data
  expect(second).not.toBe(first)
  expect((await eve.client.from('program_cohorts').select('seq')).data).toEqual([{ seq: 2 }])
  // Who has blocked the first one's owner isn't led there, though it has room again.
  await operate('update circles set max_members = 9 where id = $1', [first])
  const dan = await newPerson()
  await dan.client.from('blocks').insert({ blocked_id: ann.id })
  expect((await enter(dan, await newPlan(dan, { ...program, start_date }))).data).toBe(second)
  // A plan that is over looks for nobody any more.
  const past = shiftDay(start_date, -7 * 6000)
  await operate('update program_cohorts set week_start = $1 where circle_id = $2', [past, second])
  const late = await newPlan(bob, { ...program, start_date: past })
  expect((await bob.client.rpc('suggested_cohorts')).data).toEqual([])
  await operate('update plans set start_date = $1, duration_days = 365 where id = $2', [ago(300), late.id])
  await operate(
    `update program_cohorts set week_start = date_trunc('week', $1::date), seq = random() * 1e9 where circle_id = $2`,
    [ago(300), second],
  )
  expect((await bob.client.rpc('suggested_cohorts')).data).toMatchObject([{ plan_id: late.id }])
  expect(code(await enter(eve, plans[0]))).toBe('42501')
  expect(code(await enter(eve, await newPlan(eve)))).toBe('22023')
  const over = await newPlan(eve, { template_id: '75-hard', start_date: '1999-03-01' })
  expect(code(await enter(eve, over))).toBe('22023')
  // Nobody waits as the owner for all who begin in the weeks to come.
  const ahead = async (weeks: number) =>
    (await enter(ann, await newPlan(ann, { ...program, start_date: shiftDay(start_date, 7 + 7 * weeks) }))).error
  expect([await ahead(0), (await ahead(1))?.message]).toEqual([null, 'cohort:limit'])
})

test('a day is spoken of once it has begun somewhere, and for as long as one likes', async () => {
  const { id } = await newPlan()
  const say = (local_date: string) => ann.client.from('plan_checkins').insert({ plan_id: id, local_date, feel: 1 })
  const furthest = new Date(Date.now() + 14 * 3_600_000).toISOString().slice(0, 10)
  const answers = [await say(ago(400)), await say(furthest), await say(shiftDay(furthest, 1))]
  expect(answers.map(({ error }) => error?.message)).toEqual([undefined, undefined, 'plan_checkins:ahead'])
})
