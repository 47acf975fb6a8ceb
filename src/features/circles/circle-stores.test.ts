import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { loadMute, setMute } from './circle-mutes'
import { loadCircleSize, saveCircleSize } from './circle-size'
import { type CircleRequest, createCircleInOne } from './create-circle'
import daySource from './day-source'
import {
  keepCarriedShares,
  loadCarriedShares,
  loadDiaryShare,
  loadMyShares,
  saveDiaryShare,
  stopSharingEverywhere,
} from './diary-shares'
import { loadCircleMembers, renameCircle, setMemberRole } from './members/members-store'
import { loadMyCircles } from './my-circles'

let me: Person
beforeEach(async () => {
  me = await newPerson(undefined, 'Zoe')
  await backend.auth.signInWithPassword(me)
})

const request = (words: Partial<CircleRequest> = {}): CircleRequest => ({
  id: uuidv4(),
  name: 'Crew',
  kind: 'fitness',
  habit: ' Walk 30 minutes ',
  source: 'walk',
  visibility: 'private',
  size: 'group',
  ...words,
})

async function newCircle(words?: Partial<CircleRequest>) {
  const made = await createCircleInOne(request(words))
  if (!made.ok) throw new Error(made.message)
  return made
}

test('a circle is made whole in one go, and once when it is sent again', async () => {
  const asked = request()
  const [first, second] = [await createCircleInOne(asked), await createCircleInOne(asked)]
  expect(first).toEqual({ ok: true, id: asked.id, code: expect.any(String), unsaved: [] })
  expect(second).toEqual(first)
  const circles = await loadMyCircles(isoDay(new Date()))
  expect(circles).toMatchObject({
    value: [{ id: asked.id, kind: 'fitness', isOwner: true, memberCount: 1, habit: { name: 'Walk 30 minutes' } }],
  })
  // They chose otherwise before they pressed again.
  await createCircleInOne({ ...asked, kind: 'study', habit: 'Read 10 pages' })
  expect(await loadMyCircles(isoDay(new Date()))).toMatchObject({
    value: [{ kind: 'study', habit: { name: 'Read 10 pages' } }],
  })
  expect(await loadCircleSize(asked.id)).toEqual({ state: 'ready', value: { mode: 'group', cap: 50 } })

  expect(await createCircleInOne(request({ name: ' ' }))).toEqual({
    ok: false,
    message: 'Give the circle a name.',
  })
  // In a pause the circle is made, but says nothing new to anybody.
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [me.id])
  expect(await createCircleInOne(request())).toMatchObject({ ok: true, unsaved: ['habit'] })
  expect(await createCircleInOne(request({ visibility: 'public' }))).toMatchObject({ message: /public circle/ })
})

test('members are told by role and name, and only the owner gives roles', async () => {
  const { id, code } = await newCircle()
  const [bob, ann] = await Promise.all([newPerson(undefined, 'bob'), newPerson(undefined, 'Ann')])
  for (const who of [bob, ann]) await who.client.rpc('join_circle', { code })
  const names = async () => (await loadCircleMembers(id))?.map(({ displayName, role }) => `${displayName}: ${role}`)
  expect(await names()).toEqual(['Zoe: owner', 'Ann: member', 'bob: member'])
  expect(await setMemberRole(id, bob.id, 'admin')).toEqual({ ok: true })
  expect(await renameCircle(id, { name: ' New ' }, [{ name: 'Crew' }])).toMatchObject({ state: 'ready' })

  await backend.auth.signInWithPassword(ann)
  expect(await names()).toEqual(['Zoe: owner', 'bob: admin', 'Ann: member'])
  expect(await setMemberRole(id, bob.id, 'member')).toMatchObject({
    message: 'Only the circle owner can change roles.',
  })
  expect(await renameCircle(id, { name: 'Mine' }, [{ name: 'New' }])).toMatchObject({
    message: expect.stringContaining('only the circle owner'),
  })
  expect(await renameCircle(id, { name: 'x'.repeat(61) }, [])).toMatchObject({ state: 'failed' })
  expect(await saveCircleSize(id, 'close')).toEqual({
    ok: false,
    message: "Only the circle's owner can change its size.",
    actual: { mode: 'group', cap: 50 },
  })
})

test('mutes and shared diaries are kept for each circle', async () => {
  const { id } = await newCircle({ size: 'close' })
  expect(await loadMute(me.id, id)).toBeNull()
  expect(await setMute(me.id, id, '2999-01-01T00:00:00.000Z')).toEqual({ ok: true })
  expect(Date.parse((await loadMute(me.id, id)) ?? '')).toBe(Date.parse('2999-01-01'))

  expect(await loadDiaryShare(me.id, id)).toEqual({ state: 'ready', value: false })
  for (let n = 0; n < 2; n++) expect(await saveDiaryShare(me.id, id, true)).toEqual({ ok: true })
  expect(await loadCarriedShares(me.id)).toEqual([])
  await operate('update circle_diary_shares set carried = true where circle_id = $1', [id])
  expect(await loadCarriedShares(me.id)).toEqual([{ circleId: id, name: 'Crew' }])
  expect([await keepCarriedShares(me.id), await loadMyShares(me.id)]).toEqual([true, [{ circleId: id, name: 'Crew' }]])
  expect(await saveDiaryShare(me.id, id, false)).toEqual({ ok: true })
  expect(await saveDiaryShare(me.id, uuidv4(), true)).toMatchObject({ ok: false, actual: false })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [me.id])
  expect(await saveDiaryShare(me.id, id, true)).toMatchObject({
    message: /^Posting to others is paused/,
    actual: false,
  })
})

test('a share that is long on its way opens nothing once all sharing was stopped', async () => {
  const { id } = await newCircle()
  const { fetch } = globalThis
  const request = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...asked) => {
    await new Promise((on) => setTimeout(on, 300))
    return fetch(...asked)
  })
  const sharing = saveDiaryShare(me.id, id, true)
  expect(await stopSharingEverywhere(me.id)).toBe(true)
  await sharing
  request.mockRestore()
  expect(await loadDiaryShare(me.id, id)).toEqual({ state: 'ready', value: false })
})

test('a day tells what somebody did with their circles, also with one that they have left', async () => {
  const { id } = await newCircle()
  const day = isoDay(new Date())
  const habit = await backend.from('circle_habits').select('id').single()
  const goal = { circle_id: id, title: 'Morning walks', action: 'Walk', created_by: me.id }
  const { data } = await backend.from('circle_goals').insert(goal).select('id').single()
  // Both are somebody else's.
  const ben = await newPerson()
  await operate('update circle_goals set created_by = $1', [ben.id])
  await operate('update circle_habits set created_by = $1', [ben.id])
  await backend.rpc('circle_check_in', { goal_id: data?.id ?? '', _today: day })
  await backend.from('circle_habit_checkins').insert({ habit_id: habit.data?.id ?? '', local_date: day })
  await backend.from('circle_prompt_answers').insert({ circle_id: id, date: day, user_id: me.id, answer: 'Yes' })
  const lines = async () =>
    (await readDay(me.id, day, [daySource])(daySource)).map(({ text, detail, href }) => [text, detail, href])
  const told = (href: string | null) => [
    ['Checked in with Crew', 'Morning walks', href],
    ['Kept Walk 30 minutes with Crew', undefined, href],
    ["Answered today's question in Crew", undefined, href],
  ]
  expect(await lines()).toEqual(told(`/circle/${id}`))
  await backend.from('circle_members').delete().eq('user_id', me.id)
  // What the others call it from then on is theirs.
  await operate(`update circles set name = 'Only us' where id = $1`, [id])
  expect(await lines()).toEqual(told(null))
})
