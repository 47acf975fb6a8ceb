import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate } from '../../../../backend/testing'
import { createCircleInOne } from '../create-circle'
import { checkedIn, goalFigures } from './goal-rules'
import { addGoal, checkIn, loadGoals, removeGoal } from './goals-store'

const TODAY = '2026-03-04'

test.each([
  ['two of three today', { 0: '2', 1: '3+' }, [2, 1, 1]],
  ['nobody yet today: yesterday still stands', { 1: '3+', 2: '3' }, [0, 2, 1]],
  ['the third one of today is oneself', { 0: '3+', 1: '3' }, [3, 2, 1]],
  ['a day left out ends the run', { 0: '1+', 2: '3+' }, [1, 0, 1]],
  ['yesterday still goes on elsewhere', { 1: '2+?', 2: '3+', 3: '3+' }, [0, 2, 3]],
  ['none', {}, [0, 0, 0]],
])('goal figures: %s', (_, days, figures) => {
  const rows = Object.entries(days).map(([ago, said]) => ({
    date: shiftDay(TODAY, -Number(ago)),
    count: Number.parseInt(said, 10),
    mine: said.includes('+'),
    everybody: said.includes('?') ? null : said.startsWith('3'),
  }))
  const { doneBy, jointStreak, myStreak, week } = goalFigures(rows, 3, TODAY)
  expect([doneBy, jointStreak, myStreak]).toEqual(figures)
  expect([week.length, week[0]?.date, week.at(-1)?.count]).toEqual([7, '2026-02-26', doneBy])
  expect(goalFigures(checkedIn(rows, TODAY), 3, TODAY).iCheckedIn).toBe(true)
})

test('anyone adds a goal, once, and each checks in on the day of their phone', async () => {
  const [me, friend] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const request = { id: uuidv4(), name: 'Crew', kind: 'general', habit: null, source: null } as const
  const made = await createCircleInOne({ ...request, visibility: 'private', size: 'close' })
  if (!made.ok) throw new Error(made.message)
  await friend.client.rpc('join_circle', { code: made.code })

  const id = uuidv4()
  const words = { title: ' Morning walks ', action: 'Walk 15 min' }
  for (let n = 0; n < 2; n++) expect(await addGoal(me.id, made.id, id, words)).toMatchObject({ ok: true, goal: { id } })
  // In the evening the server may have the next day already.
  const yesterday = shiftDay(isoDay(new Date()), -1)
  for (let n = 0; n < 2; n++) expect(await checkIn(id, yesterday)).toEqual({ ok: true })
  await friend.client.rpc('circle_check_in', { goal_id: id, _today: yesterday })
  expect(await loadGoals(made.id, yesterday)).toEqual({
    state: 'ready',
    value: [
      {
        id,
        title: 'Morning walks',
        action: 'Walk 15 min',
        by: me.id,
        days: [expect.objectContaining({ date: yesterday, count: 2, mine: true })],
      },
    ],
  })
  expect(await checkIn(uuidv4(), yesterday)).toEqual({
    ok: false,
    message: 'That check-in did not save. Try again.',
  })

  // Whoever added one takes it away again, and the owner any.
  const theirs = { id: uuidv4(), circle_id: made.id, title: 'Pills', action: 'Buy', created_by: friend.id }
  await friend.client.from('circle_goals').insert(theirs)
  expect((await friend.client.from('circle_goals').delete().eq('id', id).select('id')).data).toEqual([])
  for (const goal of [theirs.id, id]) expect(await removeGoal(goal)).toEqual({ ok: true })
  expect(await loadGoals(made.id, yesterday)).toEqual({ state: 'ready', value: [] })
})

test('a run is told from its first day on', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const request = { id: uuidv4(), name: 'Crew', kind: 'general', habit: null, source: null } as const
  const made = await createCircleInOne({ ...request, visibility: 'private', size: 'close' })
  if (!made.ok) throw new Error(made.message)
  const today = isoDay(new Date())
  const figures = async (id: string, days: number) => {
    await addGoal(me.id, made.id, id, { title: `${days}`, action: 'Walk' })
    await operate(
      'insert into circle_checkins (goal_id, user_id, date) select $1, $2, $3::date - ago from generate_series(1, $4) ago',
      [id, me.id, today, days],
    )
    const goals = await loadGoals(made.id, today)
    const found = goals.state === 'ready' ? goals.value.find((goal) => goal.id === id) : null
    const { myStreak, jointStreak } = goalFigures(found?.days ?? [], 1, today)
    return [myStreak, jointStreak]
  }
  expect(await figures(uuidv4(), 60)).toEqual([60, 60])
  expect(await figures(uuidv4(), 200)).toEqual([200, 200])
})
