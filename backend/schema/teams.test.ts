import { newPerson, operate, type Person, whileHeld } from '../testing'

let ann: Person
let bob: Person
let cat: Person
let eve: Person
beforeEach(async () => {
  const named = (name: string) => newPerson(undefined, name)
  ;[ann, bob, cat, eve] = await Promise.all([named('Ann'), named('Bob'), named('Cat'), named('Eve')])
})

const code = (answer: { error: { code: string } | null }) => answer.error?.code
const open = async (words: object = {}, who = ann) => {
  const id = crypto.randomUUID()
  const made = await who.client
    .from('team_visions')
    .insert({ id, title: 'Swim', ...words })
    .select('id')
  expect(made.data).toEqual([{ id }])
  return id
}
const codeOf = async (goal: string, who = ann) =>
  (await who.client.rpc('new_team_invite_code', { _vision_id: goal })).data
const useCode = (_code: string, who = bob) => who.client.rpc('join_team_vision_by_code', { _code })
const enter = (vision_id: string, who = bob, role = 'member') =>
  who.client.from('team_members').insert({ vision_id, user_id: who.id, role })
const remove = (goal: string, whom: Person, by: Person) =>
  by.client.from('team_members').delete().match({ vision_id: goal, user_id: whom.id }).select('user_id')
const invite = (goal: string, whom = bob, by = ann) =>
  by.client.from('team_vision_invites').insert({ vision_id: goal, invited_user_id: whom.id })
const invitesOf = async (who = bob) => (await who.client.rpc('my_team_invites')).data as { id: string }[]
const rolesIn = async (goal: string, who = ann) => {
  const { data } = await who.client.from('team_members').select('role, users(display_name)').eq('vision_id', goal)
  return (data ?? [])
    .map(({ role, users }) => `${(users as unknown as { display_name: string }).display_name} ${role}`)
    .sort()
}
const team = async (...members: Person[]) => {
  const goal = await open()
  const key = await codeOf(goal)
  for (const member of members) expect((await useCode(key, member)).data).toBe(goal)
  return goal
}
const addTask = async (goal: string, words: object = {}, who = ann) => {
  const id = crypto.randomUUID()
  const added = await who.client.from('team_tasks').insert({ id, vision_id: goal, title: 'Book the pool', ...words })
  expect(added.error).toBeNull()
  return id
}
const setStatus = (task: string, status: string, who = ann) =>
  who.client.from('team_tasks').update({ status }).eq('id', task).select('status, completed_by_user_id')
const logOf = async (goal: string, who = ann) => {
  const { data } = await who.client.from('team_activity_log').select('action').eq('vision_id', goal).order('created_at')
  return (data ?? []).map(({ action }) => action)
}
const noticesOf = async (who: Person) => {
  const { data } = await who.client.from('notifications').select('type, summary').order('created_at')
  return (data ?? []).map(({ summary }) => summary)
}

test('people come in by an open door, a code and an invitation, and a stranger by none', async () => {
  const [closed, opened] = [await open(), await open({ is_public: true })]
  expect([code(await enter(closed)), code(await enter(opened, bob, 'owner'))]).toEqual(['42501', '42501'])
  expect([code(await enter(opened)), code(await enter(opened))]).toEqual([undefined, '23505'])

  const old = await codeOf(closed)
  const key = await codeOf(closed)
  expect(code(await eve.client.rpc('new_team_invite_code', { _vision_id: closed }))).toBe('42501')
  expect([(await useCode(old)).data, (await useCode(key.toLowerCase())).data, (await useCode(key)).data]).toEqual([
    null,
    closed,
    closed,
  ])
  expect((await bob.client.from('team_codes').select()).data).toEqual([])

  expect([code(await invite(closed, cat, bob)), code(await invite(closed, bob))]).toEqual(['42501', '42501'])
  expect([code(await invite(closed, cat)), code(await invite(closed, cat))]).toEqual([undefined, '23505'])
  // One that has ended doesn't stand in the way of the next.
  await operate(`update team_vision_invites set ends_at = now() where invited_user_id = $1`, [cat.id])
  expect(await invitesOf(cat)).toEqual([])
  expect(code(await invite(closed, cat))).toBeUndefined()
  const [asked] = await invitesOf(cat)
  expect(asked).toMatchObject({ vision_title: 'Swim', invited_by_name: 'Ann' })
  expect(code(await eve.client.rpc('accept_team_invite', { _invite_id: asked?.id }))).toBe('P0002')
  const accept = () => cat.client.rpc('accept_team_invite', { _invite_id: asked?.id })
  expect([(await accept()).data, (await accept()).data]).toEqual([closed, closed])
  expect(await rolesIn(closed)).toEqual(['Ann owner', 'Bob member', 'Cat member'])

  // One that was taken back isn't among the notices either.
  await invite(closed, eve)
  expect(await noticesOf(eve)).toEqual(['invited you to Swim'])
  await ann.client.from('team_vision_invites').delete().eq('invited_user_id', eve.id)
  expect(await noticesOf(eve)).toEqual([])
  await invite(closed, eve)
  await eve.client.rpc('decline_team_invite', { _invite_id: (await invitesOf(eve))[0]?.id })
  expect(code(await invite(closed, eve))).toBe('42501')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [ann.id])
  const dan = await newPerson()
  expect(code(await invite(closed, dan))).toBe('42501')
})

test('the fiftieth comes in, the fifty-first does not, also at the same moment', async () => {
  const goal = await open({ is_public: true })
  await operate(
    `insert into auth.users (id, email) select gen_random_uuid(), gen_random_uuid() || '@example.com' from generate_series(1, 48)`,
  )
  await operate(
    `insert into team_members (vision_id, user_id)
     select $1, id from accounts where id <> all ($2) order by created_at desc limit 48`,
    [goal, [ann.id, bob.id, cat.id, eve.id]],
  )
  const answers = await whileHeld(`select private.take_turns('team goal', $1)`, [goal], () =>
    Promise.all([enter(goal, bob), enter(goal, cat)]),
  )
  expect(answers.map(code).sort()).toEqual(['53400', undefined])
})

test('who is taken out stays out until invited again, and gives back their tasks', async () => {
  const goal = await team(bob, cat)
  const task = await addTask(goal)
  await bob.client.from('team_task_assignees').insert({ task_id: task, user_id: bob.id })
  expect((await remove(goal, bob, cat)).data).toEqual([])
  const promote = (by: Person, whom: Person, role = 'co_lead') =>
    by.client.from('team_members').update({ role }).match({ vision_id: goal, user_id: whom.id }).select('role')
  expect([(await promote(bob, bob)).data, (await promote(ann, cat)).data]).toEqual([[], [{ role: 'co_lead' }]])
  expect([(await remove(goal, ann, cat)).data, (await remove(goal, bob, cat)).data]).toEqual([
    [],
    [{ user_id: bob.id }],
  ])

  expect((await setStatus(task, 'done', bob)).data).toEqual([])
  expect((await ann.client.from('team_task_assignees').select()).data).toEqual([])
  expect((await useCode(await codeOf(goal))).data).toBeNull()
  // An invitation that is taken back leaves them outside.
  await invite(goal)
  await ann.client.from('team_vision_invites').delete().eq('vision_id', goal)
  expect((await useCode(await codeOf(goal))).data).toBeNull()
  await invite(goal)
  expect((await bob.client.rpc('accept_team_invite', { _invite_id: (await invitesOf())[0]?.id })).data).toBe(goal)
  // The owner leaves by handing on alone, and is told so again when the answer got lost.
  expect((await remove(goal, ann, ann)).data).toEqual([])
  const handOn = (_heir: string | null, by = ann) => by.client.rpc('hand_on_vision', { _vision_id: goal, _heir })
  expect([code(await handOn(eve.id)), code(await handOn(null, bob))]).toEqual(['22023', '42501'])
  expect([(await handOn(null)).data, (await handOn(null)).data]).toEqual([cat.id, cat.id])
  expect(await rolesIn(goal, bob)).toEqual(['Bob member', 'Cat owner'])
  expect(await noticesOf(cat)).toContain('handed Swim on to you. You look after it now.')
})

test('whoever was taken out changes no word there, nor has another account with the code, nor are their words opened', async () => {
  const goal = await team(bob)
  const key = await codeOf(goal)
  const task = await addTask(goal)
  await bob.client.from('team_task_comments').insert({ task_id: task, content: 'Among us' })
  await remove(goal, bob, ann)
  const changed = await bob.client.from('team_task_comments').update({ content: 'x' }).eq('task_id', task).select('id')
  expect([changed.data, (await useCode(key, eve)).data]).toEqual([[], null])
  const openUp = () => ann.client.from('team_visions').update({ is_public: true }).eq('id', goal)
  expect(code(await openUp())).toBe('42501')
  await bob.client.from('team_task_comments').delete().eq('task_id', task)
  expect(code(await openUp())).toBeUndefined()
})

test('two who tick one task at once finish it once, by the first, and those concerned hear of it', async () => {
  const goal = await team(bob, cat)
  const task = await addTask(goal)
  await ann.client.from('team_task_assignees').insert({ task_id: task, user_id: bob.id })
  expect((await setStatus(task, 'done', bob)).data).toEqual([{ status: 'done', completed_by_user_id: bob.id }])
  expect((await setStatus(task, 'done', cat)).data).toEqual([{ status: 'done', completed_by_user_id: bob.id }])
  expect(await logOf(goal)).toEqual([
    ...['member_joined', 'member_joined', 'task_created', 'task_assigned', 'task_completed', 'milestone_hit'],
  ])
  // Both are of one moment.
  expect((await noticesOf(ann)).sort()).toEqual(['brought Swim to the finish line', 'finished Book the pool'])
  expect(await noticesOf(bob)).toEqual(['gave you Book the pool'])
  expect(await noticesOf(cat)).toEqual(['brought Swim to the finish line'])
  await setStatus(task, 'blocked', cat)
  const stored = await bob.client.from('team_tasks').select('completed_at, completed_by_user_id').eq('id', task)
  expect(stored.data).toEqual([{ completed_at: null, completed_by_user_id: null }])
  // What was reached stays so, and no one marks it by hand.
  const milestones = await bob.client.from('team_milestones').select('hit_at').not('hit_at', 'is', null)
  expect(milestones.data).toHaveLength(4)
  expect(code(await ann.client.from('team_milestones').update({ hit_at: null }).eq('vision_id', goal))).toBe('42501')

  const step = await addTask(goal, { parent_task_id: task })
  const below = { id: crypto.randomUUID(), vision_id: goal, title: 'x', parent_task_id: step }
  expect(code(await ann.client.from('team_tasks').insert(below))).toBe('23514')
  expect((await bob.client.from('team_tasks').delete().eq('id', task).select('id')).data).toEqual([])
  expect((await ann.client.from('team_tasks').delete().eq('id', task).select('id')).data).toEqual([{ id: task }])
  expect((await ann.client.from('team_tasks').select('id').eq('vision_id', goal)).data).toEqual([])
})

test('what plans bring a goal past is told once by whoever leads it, and holds for all', async () => {
  const goal = await team(bob, cat)
  const reach = async (who: Person, _overall: number) =>
    code(await who.client.rpc('reach_milestones_with_plans', { _vision_id: goal, _overall }))
  expect([await reach(bob, 100), await reach(eve, 100)]).toEqual(['42501', '42501'])
  await operate("update team_members set role = 'co_lead' where user_id = $1", [bob.id])
  const both = await whileHeld("select private.take_turns('board', $1)", [goal], () =>
    Promise.all([reach(ann, 51), reach(bob, 51)]),
  )
  expect([...both, await reach(ann, 20)]).toEqual([undefined, undefined, undefined])
  const hit = await cat.client
    .from('team_milestones')
    .select('target_pct')
    .not('hit_at', 'is', null)
    .order('target_pct')
  expect(hit.data).toEqual([{ target_pct: 25 }, { target_pct: 50 }])
  expect(await noticesOf(cat)).toEqual(['brought Swim to the halfway mark'])
  expect(await logOf(goal)).toEqual(['member_joined', 'member_joined', 'milestone_hit'])
})

test('a visitor of an open goal sees its tasks without people; a stranger sees nothing of a closed one', async () => {
  const seen = async (goal: string, who = eve) => {
    const tables = ['team_visions', 'team_tasks', 'team_members', 'team_task_assignees', 'team_task_comments']
    const more = ['team_activity_log', 'team_check_ins', 'team_milestones', 'team_codes', 'team_vision_invites']
    const rows = await Promise.all(
      [...tables, ...more].map((table) => {
        const read = who.client.from(table).select('*')
        return table === 'team_visions' ? read.eq('id', goal) : read.eq('vision_id', goal)
      }),
    )
    return rows.map(({ data }) => Math.min(1, data?.length ?? -1)).join('')
  }
  for (const [is_public, expected] of [
    [true, '0000000000'],
    [false, '0000000000'],
  ] as const) {
    const goal = await open({ is_public })
    const task = await addTask(goal)
    await ann.client.from('team_task_assignees').insert({ task_id: task, user_id: ann.id })
    await ann.client.from('team_task_comments').insert({ task_id: task, content: 'Soon' })
    await ann.client.from('team_check_ins').insert({ vision_id: goal, week_of: '2026-01-05', content: 'Well' })
    await codeOf(goal)
    await invite(goal)
    expect([await seen(goal, ann), await seen(goal)]).toEqual(['1111111111', expected])
    expect((await setStatus(task, 'done', eve)).data).toEqual([])
    const tasks = (await eve.client.rpc('open_team_tasks', { _vision_id: goal })).data as object[]
    expect(tasks.map((row) => JSON.stringify(row).includes(ann.id))).toEqual(is_public ? [false] : [])
    const visited = (await eve.client.rpc('open_vision', { _vision_id: goal })).data as object[]
    expect(visited.map((row) => JSON.stringify(row).includes(ann.id))).toEqual(is_public ? [false] : [])
    const found = (await eve.client.rpc('open_visions')).data as { id: string; task_total: number }[]
    expect(found.find(({ id }) => id === goal)?.task_total).toBe(is_public ? 1 : undefined)
    const tries = await Promise.all([
      eve.client.from('team_tasks').insert({ vision_id: goal, title: 'x' }),
      eve.client.from('team_task_comments').insert({ task_id: task, content: 'x' }),
      eve.client.from('team_task_assignees').insert({ task_id: task, user_id: eve.id }),
      eve.client.from('team_check_ins').insert({ vision_id: goal, week_of: '2026-01-05', content: 'x' }),
      eve.client
        .from('vision_revisits')
        .insert({ vision_id: goal, month: '2026-01-01', answer: 'resting', local_date: '2026-01-01' }),
      eve.client.from('week_steps').insert({ vision_id: goal, week_start: '2026-01-05', body: 'x' }),
    ])
    expect(tries.map(code)).toEqual(Array(6).fill('42501'))
    const changes = await Promise.all([
      eve.client.from('team_visions').update({ why: 'x' }).eq('id', goal).select('id'),
      eve.client.from('team_visions').delete().eq('id', goal).select('id'),
      eve.client.rpc('let_go_vision', { _vision_id: goal, _note: null }),
    ])
    expect(changes.map(({ data }) => data)).toEqual([[], [], false])
    // What it gave them is for the people in it.
    await ann.client.rpc('let_go_vision', { _vision_id: goal, _note: 'The sea' })
    const after = (await eve.client.rpc('open_vision', { _vision_id: goal })).data as object[]
    expect(after.map((row) => JSON.stringify(row).includes('The sea'))).toEqual(is_public ? [false] : [])
  }
})

test('a note kept to oneself is read by nobody else and leaves no trace', async () => {
  const goal = await team(bob)
  const note = (words: object, who = bob) =>
    who.client
      .from('team_check_ins')
      .upsert(
        { vision_id: goal, user_id: who.id, week_of: '2026-01-05', ...words },
        { onConflict: 'vision_id,user_id,week_of' },
      )
  const read = async (who = ann) => (await who.client.from('team_check_ins').select('content')).data
  const here = async () =>
    (await ann.client.rpc('team_days', { _vision_id: goal, _from: '2026-01-01', _zone: 'Asia/Karachi' })).data
  expect(code(await note({ content: 'Tired', only_me: true }))).toBeUndefined()
  expect([await read(), await read(bob), await logOf(goal)]).toEqual([[], [{ content: 'Tired' }], ['member_joined']])
  expect(await here()).toMatchObject([{ lines: 1, here: [] }])
  await note({ content: 'Swam', only_me: false })
  await note({ content: 'Swam twice', only_me: false })
  expect([await read(), await logOf(goal)]).toEqual([[{ content: 'Swam twice' }], ['member_joined', 'check_in_posted']])
  expect(await here()).toMatchObject([{ lines: 2, here: [bob.id] }])
  await note({ content: 'Tired', only_me: true })
  expect([await read(), await logOf(goal)]).toEqual([[], ['member_joined']])
  expect((await eve.client.rpc('team_days', { _vision_id: goal, _from: '2026-01-01', _zone: 'UTC' })).data).toEqual([])
})

test('whoever has left a goal still hides and deletes their note, and a block parts two people within one', async () => {
  const goal = await team(bob, cat)
  const task = await addTask(goal)
  const notes = (who: Person) => who.client.from('team_check_ins')
  for (const who of [bob, cat]) {
    await notes(who).insert({ vision_id: goal, week_of: '2026-01-05', content: 'Swam' })
    await who.client.from('team_task_comments').insert({ task_id: task, content: 'Soon' })
  }
  const seen = async (who: Person) => {
    const rows = await Promise.all([notes(who).select('id'), who.client.from('team_task_comments').select('id')])
    return rows.map(({ data }) => data?.length)
  }
  expect([await seen(bob), await seen(ann)]).toEqual([
    [2, 2],
    [2, 2],
  ])
  await bob.client.from('blocks').insert({ blocker_id: bob.id, blocked_id: cat.id })
  expect([await seen(bob), await seen(cat), await seen(ann)]).toEqual([
    [1, 1],
    [1, 1],
    [2, 2],
  ])
  await remove(goal, bob, bob)
  const change = (words: object) => notes(bob).update(words).eq('user_id', bob.id).select('id')
  expect(code(await change({ content: 'More' }))).toBe('42501')
  expect((await change({ only_me: true })).data).toHaveLength(1)
  expect((await seen(ann))[0]).toBe(1)
  expect((await notes(cat).delete().eq('user_id', cat.id).select('id')).data).toHaveLength(1)
  expect((await seen(ann))[0]).toBe(0)
})

test('one person has two open goals among those that others could join', async () => {
  const goals: string[] = [
    await open({ is_public: true }),
    await open({ is_public: true }),
    await open({ is_public: true }),
  ]
  const found = (await eve.client.rpc('open_visions')).data as { id: string }[]
  expect(found.map(({ id }) => id).filter((id) => goals.includes(id))).toEqual([goals[2], goals[1]])
})

test('who is in a pause lets a goal go and picks it up, but without words for the others', async () => {
  const goal = await team(bob)
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [ann.id])
  const letGo = (_note: string | null) => ann.client.rpc('let_go_vision', { _vision_id: goal, _note })
  expect((await letGo('So there')).error?.message).toContain('restricted')
  expect([(await letGo(null)).data, (await ann.client.rpc('pick_vision_back_up', { _vision_id: goal })).data]).toEqual([
    ...[true, true],
  ])
})

test('a goal is completed once, and opens again only when its owner had let it go', async () => {
  const goal = await team(bob, cat)
  await ann.client.from('team_members').update({ role: 'co_lead' }).match({ vision_id: goal, user_id: bob.id })
  const change = (words: object, who = bob) => who.client.from('team_visions').update(words).eq('id', goal).select('id')
  expect([code(await change({ title: 'Run' })), (await change({ why: 'x' }, cat)).data]).toEqual(['42501', []])
  expect(code(await change({ is_public: true }, ann))).toBe('42501')
  expect((await change({ why: 'For the sea' })).data).toEqual([{ id: goal }])

  const letGo = (_note: string | null, who = ann) => who.client.rpc('let_go_vision', { _vision_id: goal, _note })
  // Let go once more without words, as from another phone, it keeps those that it has.
  const ends = [await letGo('x', bob), await letGo('Sea'), await letGo('The sea'), await letGo(null)]
  expect(ends.map(({ data }) => data)).toEqual([false, true, true, true])
  expect(code(await change({ completed_at: null }))).toBe('42501')
  const stored = await cat.client.from('team_visions').select('let_go_note').eq('id', goal).single()
  expect(stored.data).toEqual({ let_go_note: 'The sea' })
  expect(await noticesOf(cat)).toEqual(['let go of Swim. Its tasks are kept.'])
  expect(code(await bob.client.from('team_tasks').insert({ vision_id: goal, title: 'x' }))).toBe('42501')
  const pickUp = () => ann.client.rpc('pick_vision_back_up', { _vision_id: goal })
  expect((await pickUp()).data).toBe(true)
  expect((await change({ completed_at: new Date().toISOString() })).data).toEqual([{ id: goal }])
  expect([(await pickUp()).data, (await letGo(null)).data]).toEqual([false, false])
  expect(await noticesOf(cat)).toEqual(['marked Swim complete.'])
  await ann.client.from('team_visions').delete().eq('id', goal)
  expect(await noticesOf(cat)).toEqual(['deleted Swim, with its tasks.'])
})

test('when the owner leaves the app the goal with all its tasks is the longest-standing member’s', async () => {
  const [goal, alone] = [await team(bob, cat), await open()]
  const task = await addTask(goal)
  await setStatus(task, 'done')
  await addTask(goal, {}, cat)
  const links = { vision_id: goal, team_task_id: task, week_start: '2026-01-05' }
  await bob.client.from('week_steps').insert([
    { ...links, body: 'Done', done_on: '2026-01-06' },
    { ...links, body: 'Open', done_on: null },
  ])
  await bob.client.from('team_task_assignees').insert({ task_id: task, user_id: cat.id })
  await remove(goal, cat, cat)
  await operate('delete from auth.users where id = any ($1)', [[ann.id, cat.id]])
  expect(await rolesIn(goal, bob)).toEqual(['Bob owner'])
  const kept = await bob.client
    .from('team_tasks')
    .select('status, created_by_user_id')
    .eq('vision_id', goal)
    .order('status')
  expect(kept.data).toEqual([
    { status: 'done', created_by_user_id: null },
    { status: 'not_started', created_by_user_id: null },
  ])
  expect(await operate('select from team_visions where id = $1', [alone])).toEqual([])
  const told = 'select action, target_id, metadata from team_activity_log'
  const some = `${told} where vision_id = $1 and action in ('member_left', 'task_assigned') order by action`
  expect(await operate(some, [goal])).toEqual([
    { action: 'member_left', target_id: null, metadata: { removed: false } },
    { action: 'task_assigned', target_id: task, metadata: { title: 'Book the pool', assignee_id: 'gone' } },
  ])

  await bob.client.from('team_check_ins').insert({ vision_id: goal, week_of: '2026-01-05', content: 'Well' })
  expect((await bob.client.from('team_visions').delete().eq('id', goal).select('id')).data).toEqual([{ id: goal }])
  expect((await bob.client.from('team_check_ins').select('vision_id, content')).data).toEqual([
    { vision_id: null, content: 'Well' },
  ])
  expect((await bob.client.from('week_steps').select('body, vision_id, team_task_id')).data).toEqual([
    { body: 'Done', vision_id: null, team_task_id: null },
  ])
})

test('the reminders of steps toward a goal end for whoever is taken out', async () => {
  const goal = await team(bob)
  const step = { vision_id: goal, week_start: '2026-01-05', body: 'Buy goggles' }
  const made = await bob.client.from('week_steps').insert(step).select('id').single()
  await bob.client.from('todos').insert({ title: 'Buy goggles', link_kind: 'week_step', link_id: made.data?.id })
  await remove(goal, bob, ann)
  expect((await bob.client.from('todos').select('title')).data).toEqual([])
})

test('the reminders of steps toward a goal rest while it is let go', async () => {
  const goal = await team(bob)
  const step = { vision_id: goal, week_start: '2026-01-05', body: 'Buy goggles' }
  const made = await bob.client.from('week_steps').insert(step).select('id').single()
  await bob.client.from('todos').insert({ title: 'Buy goggles', link_kind: 'week_step', link_id: made.data?.id })
  const seen = []
  for (const press of ['let_go_vision', 'pick_vision_back_up']) {
    await ann.client.rpc(press, { _vision_id: goal })
    seen.push((await bob.client.from('todos').select('status').single()).data?.status)
  }
  expect(seen).toEqual(['let_go', 'open'])
})

test('what somebody answered about a goal keeps its hour when the goal is deleted', async () => {
  const goal = await team(bob)
  const answer = { vision_id: goal, user_id: bob.id, month: '2026-03-01', answer: 'changed', local_date: '2026-03-01' }
  const told = async () => (await bob.client.from('vision_revisits').select('vision_id, updated_at').single()).data
  await bob.client.from('vision_revisits').insert(answer)
  const before = await told()
  await ann.client.from('team_visions').delete().eq('id', goal)
  expect(await told()).toEqual({ vision_id: null, updated_at: before?.updated_at })
})

test('two who each change all tasks of a goal at one moment wait for each other, and for whoever deletes it', async () => {
  const goal = await team(bob)
  const tasks: string[] = []
  for (let n = 0; n < 20; n++) tasks.push(await addTask(goal))
  const all = (status: string, who: Person) =>
    who.client.from('team_tasks').update({ status }).eq('vision_id', goal).neq('status', status)
  for (let round = 0; round < 12; round++) {
    const status = round % 2 ? 'blocked' : 'done'
    // Single ones move rows about, so that each request meets them in another order.
    const single = tasks.slice(0, 4).map((task) => setStatus(task, status))
    const answers = await Promise.all([all(status, bob), all('in_progress', ann), ...single, all(status, ann)])
    expect(answers.map(code)).toEqual(answers.map(() => undefined))
  }
  const ticks = tasks.slice(0, 5).map((task) => setStatus(task, 'done', bob))
  const deleted = ann.client.from('team_visions').delete().eq('id', goal)
  expect((await Promise.all([...ticks, deleted])).map(code)).toEqual(Array(6).fill(undefined))
})

test('whoever leaves a goal while it is being deleted hears of no failure', async () => {
  const goal = await team(bob)
  const left = await whileHeld(
    'delete from team_visions where id = $1 and private.has_board(id) returning id',
    [goal],
    () => bob.client.from('team_members').delete().match({ vision_id: goal, user_id: bob.id }),
  )
  expect(code(left)).toBeUndefined()
})

test('what staff take down in a goal its writer alone goes on reading, until it is put back', async () => {
  const goal = await team(bob)
  const task = await addTask(goal)
  const [comment, note] = [crypto.randomUUID(), crypto.randomUUID()]
  await bob.client.from('team_task_comments').insert({ id: comment, task_id: task, content: 'Idiots' })
  await bob.client.from('team_check_ins').insert({ vision_id: goal, week_of: '2026-03-02', content: 'Idiots, all' })
  await operate('update team_check_ins set id = $1 where vision_id = $2', [note, goal])
  const read = async (who: Person) => [
    (await who.client.from('team_task_comments').select('content')).data?.length,
    (await who.client.from('team_check_ins').select('content')).data?.length,
  ]
  const report = (target_type: string, target_id: string) =>
    ann.client.from('reports').insert({ reporter_id: ann.id, target_type, target_id, reason: 'harassment' })
  expect([code(await report('team_comment', comment)), code(await report('team_note', note))]).toEqual([
    undefined,
    undefined,
  ])
  const kept = 'select author_id, words from reported_items where target_id = any ($1) order by words'
  expect(await operate(kept, [[comment, note]])).toEqual([
    { author_id: bob.id, words: 'Idiots' },
    { author_id: bob.id, words: 'Idiots, all' },
  ])
  const both = [comment, note]
  await operate("select private.take_down('team_comment', $1, ''), private.take_down('team_note', $2, '')", both)
  expect([await read(ann), await read(bob)]).toEqual([
    [0, 0],
    [1, 1],
  ])
  await operate("select private.put_back('team_comment', $1), private.put_back('team_note', $2)", both)
  expect(await read(ann)).toEqual([1, 1])
})
