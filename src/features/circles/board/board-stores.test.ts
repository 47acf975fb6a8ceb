import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { createCircleInOne } from '../create-circle'
import { loadMyCircles } from '../my-circles'
import { loadCircle } from '../page/circle-store'
import { loadRuns, saveHabit } from './board-store'
import { loadMyNudges, nudgeMember } from './nudge-store'

const today = isoDay(new Date())
let me: Person
let friend: Person
let circle: string

beforeEach(async () => {
  ;[me, friend] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const made = await createCircleInOne({
    id: uuidv4(),
    name: 'Crew',
    kind: 'general',
    habit: 'Walk',
    source: 'walk',
    visibility: 'private',
    size: 'close',
  })
  if (!made.ok) throw new Error(made.message)
  circle = made.id
  await friend.client.rpc('join_circle', { code: made.code })
})

const habitNow = async () => (await loadCircle(me.id, circle))?.habit ?? null

test('runs have no end, and both screens tell the same one', async () => {
  const habit = await habitNow()
  await operate(`update circle_members set joined_at = joined_at - interval '1 year' where circle_id = $1`, [circle])
  // Oneself missed a day 131 days ago, the friend 3 days ago, when they were away.
  await operate(
    `insert into circle_habit_checkins (habit_id, user_id, local_date)
     select $1, who, $2::date - ago from unnest($3::uuid[]) who, generate_series(1, 200) ago
     where (who, ago) not in (($4::uuid, 131), ($5::uuid, 3))`,
    [habit?.id, today, [me.id, friend.id], me.id, friend.id],
  )
  await operate(`insert into circle_away (circle_id, user_id, from_date, until_date) values ($1, $2, $3, $3)`, [
    circle,
    friend.id,
    shiftDay(today, -3),
  ])
  expect(await loadRuns(circle, today)).toEqual({
    state: 'ready',
    value: {
      together: 130,
      byMember: new Map([
        [me.id, 130],
        [friend.id, 2],
      ]),
    },
  })
  expect(await loadMyCircles(today)).toMatchObject({ value: [{ habit: { streak: 130 } }] })
  const stranger = await newPerson()
  expect((await stranger.client.rpc('circle_runs', { _circle: circle, _today: today })).data).toEqual([])
})

test('another habit takes the place of the first, once, and what ticks it changes without a new one', async () => {
  const first = await habitNow()
  const words = { name: ' Walk ', detail: '', source: 'workout' as const }
  expect(await saveHabit(me.id, circle, uuidv4(), first, words)).toEqual({ ok: true })
  expect(await habitNow()).toEqual({ ...first, source: 'workout' })

  const id = uuidv4()
  const read = { name: 'Read', detail: ' Ten pages ', source: null }
  for (let n = 0; n < 2; n++) expect(await saveHabit(me.id, circle, id, first, read)).toEqual({ ok: true })
  expect(await habitNow()).toEqual({ id, name: 'Read', detail: 'Ten pages', source: null })
  // The answer got lost, and what ticks it was chosen anew before the next press.
  expect(await saveHabit(me.id, circle, id, first, { ...read, source: 'reading' })).toEqual({ ok: true })
  expect(await habitNow()).toEqual({ id, name: 'Read', detail: 'Ten pages', source: 'reading' })

  // From a page that still shows the one that was put away.
  expect(await saveHabit(me.id, circle, id, first, { ...words, source: 'writing' })).toMatchObject({ ok: false })

  await backend.auth.signInWithPassword(friend)
  const now = await habitNow()
  expect(await saveHabit(friend.id, circle, uuidv4(), now, { ...read, name: 'Swim' })).toEqual({
    ok: false,
    message: 'Only the circle owner can set the habit.',
  })
  expect(await saveHabit(friend.id, circle, uuidv4(), now, { ...read, source: 'walk' })).toMatchObject({ ok: false })
  expect(await habitNow()).toEqual(now)
})

test('a nudge counts once a day and person, and is told in words where it may not go out', async () => {
  const nudge = () => nudgeMember(me.id, circle, friend.id, today)
  expect([await nudge(), await nudge()]).toEqual([
    { ok: true, outcome: 'sent' },
    { ok: true, outcome: 'already' },
  ])
  expect(await loadMyNudges(me.id, today)).toEqual({ state: 'ready', value: new Set([friend.id]) })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [me.id])
  expect(await nudge()).toMatchObject({ ok: false, message: /^Posting to others is paused/ })
})
