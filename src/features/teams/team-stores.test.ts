import { backend } from '@/core/data/backend'
import { writesSoFar, writtenSince } from '@/core/data/changed'
import { readDay } from '@/core/day/day-rows'
import { isoDay, mondayOf } from '@/core/days'
import { newPerson, type Person } from '../../../backend/testing'
import { buildExport } from '../accounts/export/export-store'
import { loadActivity, loadTeamDays } from './activity-store'
import { loadRevisitVisions, revisitDue, saveRevisit } from './closing/revisit-store'
import { handOnVision, letGoVision, pickVisionBackUp, setAskWeekday } from './closing-store'
import source from './day-source'
import {
  acceptInvite,
  joinByCode,
  loadCircleMates,
  loadInviteCode,
  loadMyInvites,
  loadVisionInvites,
  makeInviteCode,
  searchPeople,
  sendInvite,
  turnOffInviteCode,
} from './joining-store'
import { loadMyGoals, loadOpenGoals } from './list-store'
import { loadMyPart } from './my-part'
import { outcomeOf } from './refusal'
import {
  assignTask,
  changeText,
  createTask,
  deleteTask,
  editComment,
  loadTask,
  postComment,
  setTaskStatus,
  unassignTask,
  updateTask,
} from './task-store'
import { completeVision, createVision, joinVision, loadTeam, removeMember, saveVisionWhy } from './team-store'

const today = isoDay(new Date())

let me: Person
let bob: Person
let goal: string
beforeEach(async () => {
  ;[me, bob] = await Promise.all([newPerson(undefined, 'Me'), newPerson(undefined, 'Bob')])
  await backend.auth.signInWithPassword(me)
  goal = crypto.randomUUID()
  await createVision(me.id, swim())
})
const swim = () => ({ id: goal, title: ' Swim ', description: '', category: 'friends' as const, isPublic: false })

const got = <T>(answer: { state: string; value?: T }) => answer.value as T
const add = async (title: string, more: object = {}) =>
  got(await createTask({ id: crypto.randomUUID(), visionId: goal, title, sortOrder: 1, ...more }))

test('a goal that is corrected after a lost answer and sent again is one, in its newest words', async () => {
  expect(await createVision(me.id, { ...swim(), title: 'Swim far ', description: 'To the raft' })).toMatchObject({
    state: 'ready',
  })
  // Open goals of others are there to be found too.
  const { data } = await backend.from('team_visions').select('id, title, description').eq('owner_id', me.id)
  expect(data).toEqual([{ id: goal, title: 'Swim far', description: 'To the raft' }])
})

test('a goal comes with its people and its board in one answer', async () => {
  const code = (await makeInviteCode(goal)) ?? ''
  expect(got(await loadInviteCode(goal))).toBe(code)
  await backend.auth.signInWithPassword(bob)
  expect([await joinByCode('AAAAAA'), await joinByCode(code), await joinByCode(code)]).toEqual([
    { ok: false, reason: 'gone' },
    { ok: true, visionId: goal },
    { ok: true, visionId: goal },
  ])
  await backend.auth.signInWithPassword(me)
  expect([(await turnOffInviteCode(goal)).state, got(await loadInviteCode(goal))]).toEqual(['ready', null])

  const task = await add(' Book the pool ', { sortOrder: 2 })
  const step = await add('Ask for times', { parentId: task.id })
  await add('Buy goggles')
  expect(await setTaskStatus(step.id, 'done')).toMatchObject({ value: { status: 'done', completedBy: me.id } })
  for (const who of [me, bob, bob]) expect((await assignTask(task.id, who.id)).state).toBe('ready')
  expect((await unassignTask(task.id, me.id)).state).toBe('ready')
  await postComment(crypto.randomUUID(), task.id, 'Tuesday?')
  await saveVisionWhy(goal, ' For the sea ', [])

  const team = got(await loadTeam(goal, me.id))
  expect(team).toMatchObject({
    vision: { title: 'Swim', category: 'friends', why: 'For the sea', completedAt: null },
    members: [
      { name: 'Me', role: 'owner' },
      { name: 'Bob', role: 'member' },
    ],
    myRole: 'owner',
    mayJoin: false,
  })
  expect(team?.tasks.map(({ title }) => title)).toEqual(['Ask for times', 'Buy goggles', 'Book the pool'])
  expect(team?.tasks.at(-1)).toMatchObject({ subtaskTotal: 1, subtaskDone: 1, commentCount: 1, assignees: [bob.id] })
  expect([await loadTeam('swim', me.id), await loadTeam(crypto.randomUUID(), me.id)]).toEqual(
    Array(2).fill({ state: 'ready', value: null }),
  )
  const log = got(await loadActivity(goal, { taskId: task.id }))
  expect(log.map(({ action }) => action)).toEqual(['task_commented', 'task_assigned', 'task_created'])
  expect(got(await loadTeamDays(goal, today))).toMatchObject({ here: [me.id] })
})

test('a task comes with its subtasks and comments; visitors see it without people', async () => {
  const task = await add('Book the pool')
  await add('Ask', { parentId: task.id, sortOrder: 2 })
  await add('Pay', { parentId: task.id })
  await changeText(task.id, { description: ' Lane 4 ' }, [{ description: '' }])
  await updateTask(task.id, { priority: 'high', dueDate: today })
  const id = crypto.randomUUID()
  const first = got(await postComment(id, task.id, ' One '))
  expect(got(await postComment(id, task.id, 'One'))).toEqual(first)
  await postComment(crypto.randomUUID(), task.id, 'Two')
  expect(got(await editComment(id, 'Eins', [{ content: 'One' }])).editedAt).not.toBeNull()
  const page = got(await loadTask(task.id, me.id))
  expect(page).toMatchObject({
    task: { description: ' Lane 4 ', priority: 'high', dueDate: today, subtaskTotal: 2 },
    subtasks: [{ title: 'Pay' }, { title: 'Ask' }],
    visionTitle: 'Swim',
    myRole: 'owner',
    members: [{ name: 'Me' }],
    names: { [me.id]: 'Me' },
    comments: [{ content: 'Eins' }, { content: 'Two' }],
  })
  await backend.auth.signInWithPassword(bob)
  expect(got(await loadTask(task.id, bob.id))).toBeNull()
  expect([
    (await setTaskStatus(task.id, 'done')).state,
    (await editComment(id, 'x', [{ content: 'Eins' }])).state,
  ]).toEqual([...['failed', 'failed']])
  const open = { id: crypto.randomUUID(), title: 'Read', description: '', category: 'custom' as const, isPublic: true }
  await createVision(bob.id, open)
  goal = open.id
  const theirs = await add('Choose a book')
  await add('Ask', { parentId: theirs.id, status: 'done' })
  await backend.auth.signInWithPassword(me)
  const seen = { title: 'Choose a book', createdBy: null, subtaskTotal: 1 }
  expect(got(await loadTask(theirs.id, me.id))).toMatchObject({
    visionTitle: 'Read',
    task: seen,
    subtasks: [{ title: 'Ask' }],
    myRole: null,
    members: [],
    comments: [],
  })
  const visited = got(await loadTeam(open.id, me.id))
  expect(visited).toMatchObject({ myRole: null, mayJoin: true, members: [] })
  expect(visited?.tasks.find(({ id }) => id === theirs.id)).toMatchObject(seen)
  const listed = { title: 'Read', memberCount: null, taskTotal: 1, taskDone: 0 }
  expect(got(await loadOpenGoals()).find(({ id }) => id === open.id)).toMatchObject(listed)
  const mine = { title: 'Swim', memberCount: 1, taskTotal: 1, taskDone: 0 }
  expect(got(await loadMyGoals(me.id))).toMatchObject([mine])
  expect([(await joinVision(open.id, me.id)).state, (await joinVision(open.id, me.id)).state]).toEqual([
    ...['ready', 'ready'],
  ])
  expect((await removeMember(open.id, bob.id)).state).toBe('failed')
  expect((await deleteTask(theirs.id)).state).toBe('failed')
})

test('a task whose answer got lost stays in its column when it is sent again from another', async () => {
  const task = { id: crypto.randomUUID(), visionId: goal, title: 'Pay', sortOrder: 1 }
  await createTask(task)
  expect(got(await createTask({ ...task, status: 'done' }))).toMatchObject({ id: task.id, status: 'not_started' })
})

test("one's part is what is open in goals that run, the soonest due first", async () => {
  const [later, none, soon, done] = [await add('Later'), await add('None'), await add('Soon'), await add('Done')]
  for (const { id } of [later, none, soon, done]) await assignTask(id, me.id)
  await updateTask(later.id, { dueDate: '2026-05-02' })
  await updateTask(soon.id, { dueDate: '2026-05-01' })
  await setTaskStatus(done.id, 'done')
  const mine = async () => got(await loadMyPart(me.id)).map(({ title, visionTitle }) => `${title}, ${visionTitle}`)
  expect(await mine()).toEqual(['Soon, Swim', 'Later, Swim', 'None, Swim'])
  expect((await completeVision(goal)).state).toBe('ready')
  expect(await mine()).toEqual([])
})

test('somebody is found, invited once, and may take the goal over', async () => {
  const { data } = await bob.client.from('users').select('username').eq('id', bob.id).single()
  const username = data?.username ?? ''
  const found = await searchPeople(` @${username.toUpperCase()}`)
  expect(found).toMatchObject([{ id: bob.id, name: 'Bob' }])
  expect(await searchPeople('@u')).toEqual([])
  expect([await sendInvite(goal, bob.id), await sendInvite(goal, bob.id), await sendInvite(goal, me.id)]).toEqual([
    ...['sent', 'sent', 'refused'],
  ])
  expect(got(await loadVisionInvites(goal))).toMatchObject([{ userId: bob.id, name: 'Bob', username }])
  const circle = await backend.rpc('create_circle_v2', { circle_name: 'Crew' }).single()
  await bob.client.rpc('join_circle', { code: circle.data?.join_code })
  expect(await loadCircleMates(me.id)).toMatchObject([{ id: bob.id, name: 'Bob' }])

  expect(await handOnVision(goal, null)).toEqual({ ok: false, reason: 'alone' })
  expect(await handOnVision(goal, bob.id)).toEqual({ ok: false, reason: 'not_member' })
  await backend.auth.signInWithPassword(bob)
  const [invitation] = got(await loadMyInvites())
  expect(invitation).toMatchObject({ visionTitle: 'Swim', invitedByName: 'Me' })
  expect(await acceptInvite(invitation?.id ?? '')).toEqual({ ok: true, visionId: goal })
  expect([await acceptInvite(crypto.randomUUID()), (await setAskWeekday(goal, 5)).state]).toEqual([
    { ok: false, reason: 'gone' },
    'failed',
  ])
  await backend.auth.signInWithPassword(me)
  expect(await handOnVision(goal, bob.id)).toEqual({ ok: true, heir: bob.id })
  expect(got(await loadTeam(goal, me.id))).toBeNull()
})

test('each month asks about the two running goals that were joined first, once a goal', async () => {
  const [done, second, third] = ['Read', 'Row', 'Sail'].map((title) => ({ id: crypto.randomUUID(), title }))
  for (const one of [done, second, third]) {
    await createVision(me.id, {
      ...(one as { id: string; title: string }),
      description: '',
      category: 'custom',
      isPublic: false,
    })
    if (one === done) await completeVision(one?.id ?? '')
  }
  await saveVisionWhy(goal, 'For the sea', [])
  const asked = async (day: string) =>
    got(await loadRevisitVisions(me.id, day)).map(({ title, why, answer, note }) => [title, why, answer, note])
  const row = ['Row', null, null, null]
  expect(await asked('2026-03-01')).toEqual([['Swim', 'For the sea', null, null], row])
  await saveRevisit(goal, me.id, '2026-03-01', { answer: 'changed', note: ' The lake, not the sea ' }, [])
  expect(await asked('2026-03-01')).toEqual([['Swim', 'For the sea', 'changed', 'The lake, not the sea'], row])
  expect(
    (
      await saveRevisit(goal, me.id, '2026-03-01', { answer: 'resting', note: '  ' }, [
        { answer: 'changed', note: 'The lake, not the sea' },
      ])
    ).state,
  ).toBe('ready')
  expect(await asked('2026-03-01')).toEqual([['Swim', 'For the sea', 'resting', null], row])
  expect(await asked('2026-04-01')).toEqual([['Swim', 'For the sea', null, null], row])
  expect(['2026-03-01', '2026-03-02', '2026-03-31'].map(revisitDue)).toEqual([true, false, false])
})

test('a day tells what was done for team goals, but not that one made them', async () => {
  const task = await add('Book the pool')
  await add('Ask', { parentId: task.id, status: 'done' })
  await setTaskStatus(task.id, 'done')
  await postComment(crypto.randomUUID(), task.id, 'Done!')
  const mine = { vision_id: goal, user_id: me.id }
  await backend.from('team_check_ins').insert({ ...mine, week_of: mondayOf(today), content: 'Well' })
  const month = `${today.slice(0, 7)}-01`
  await backend.from('vision_revisits').insert({ ...mine, month, answer: 'still_true', local_date: today })
  expect([got(await letGoVision(goal, ' It gave \n me the sea ')), await pickVisionBackUp(goal)]).toEqual(['ok', true])
  await letGoVision(goal, ' It gave \n me the sea ')
  const items = await readDay(me.id, today, [source])(source)
  expect(items.map(({ text, detail }) => `${text}${detail ? `: ${detail}` : ''}`).sort()).toEqual([
    'Commented on Book the pool: Done!',
    'Finished Ask: Swim',
    'Finished Book the pool: Swim',
    'Let go of Swim: It gave me the sea',
    'Revisited Swim: still true',
    "Wrote this week's note for Swim: Well",
  ])
  expect(items.find(({ text }) => text === 'Finished Ask')?.href).toBe(`/team/task/${task.id}`)
})

test('a task that is given to somebody who has just left says that they have gone, and its page loads anew', async () => {
  const task = await add('Book the pool')
  const before = writesSoFar()
  expect(outcomeOf(await assignTask(task.id, bob.id), 'Try again.')).toMatch(/isn't here any more/)
  expect([...writtenSince(before)]).toContain('team_members')
})

test('whoever has left a goal goes on reading what they did and said there, and nothing that others write later', async () => {
  const theirs = crypto.randomUUID()
  await bob.client.from('team_visions').insert({ id: theirs, title: 'Sail', is_public: true })
  await joinVision(theirs, me.id)
  const task = await add('Scrape the hull', { visionId: theirs })
  await add('Buy a scraper', { visionId: theirs, parentId: task.id, status: 'done' })
  const gone = await add('Paint', { visionId: theirs, status: 'done' })
  await setTaskStatus(task.id, 'done')
  await postComment(crypto.randomUUID(), task.id, 'My arms!')
  const lines = async () => {
    const items = await readDay(me.id, today, [source])(source)
    return items.map(({ text, detail, href }) => `${text}: ${detail}${href ? ' ›' : ''}`).sort()
  }
  const copied = async () => {
    const { pieces, could_not_read } = await buildExport(me.id, null)
    expect(could_not_read).toEqual([])
    return JSON.parse(await new Blob(pieces).text()).parts
  }
  const did = ['Finished Buy a scraper: Sail', 'Finished Paint: Sail', 'Finished Scrape the hull: Sail']
  // Who leads it deletes a task, and changes another's name.
  await bob.client.from('team_tasks').delete().eq('id', gone.id)
  expect(await lines()).toEqual(['Commented on Scrape the hull: My arms! ›', ...[`${did[0]} ›`, did[1], `${did[2]} ›`]])
  expect((await copied()).team_tasks.map(({ title }: { title: string }) => title).sort()).toEqual([
    ...['Buy a scraper', 'Scrape the hull'],
  ])

  await removeMember(theirs, me.id)
  await bob.client.from('team_tasks').update({ title: 'Only for us', description: 'Only for us' }).eq('id', task.id)
  expect(await lines()).toEqual(['Commented on Scrape the hull: My arms! ›', ...did])
  // Finished by somebody else while they were away: their own day stays as it was, also once they are back.
  for (const status of ['not_started', 'done']) await bob.client.from('team_tasks').update({ status }).eq('id', task.id)
  await bob.client.from('team_vision_invites').insert({ vision_id: theirs, invited_user_id: me.id })
  await joinVision(theirs, me.id)
  expect((await lines()).slice(1)).toEqual([`${did[0]} ›`, did[1], did[2]])
  await removeMember(theirs, me.id)
  await bob.client.from('team_visions').delete().eq('id', theirs)
  expect(await lines()).toEqual(['Commented on Scrape the hull: My arms!', ...did])
  const copy = await copied()
  expect(copy.team_tasks_kept.map(({ title }: { title: string }) => title).sort()).toEqual([
    ...['Buy a scraper', 'Paint', 'Scrape the hull'],
  ])
  expect([copy.team_task_comments[0].content, JSON.stringify(copy).includes('Only for us')]).toEqual([
    'My arms!',
    false,
  ])
  expect(await bob.client.from('team_tasks_kept').select()).toMatchObject({ data: [] })
})
