import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { createPlan } from '@/features/plan-rows/plan-writes'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../../backend/testing'
import {
  answerInvite,
  inviteBuddy,
  loadBuddyCandidates,
  loadBuddyView,
  loadMyBuddyPlans,
  loadPlanBuddies,
  removeBuddy,
} from './buddies-store'
import { syncBuddyNudge } from './buddy-nudge'
import { joinCirclePlan, leavePlan, loadJoinablePlans, loadPlanCircles, setPlanCircle } from './circle-plans-store'
import { loadOpens, markOpened } from './letters/letters-store'

const today = isoDay(new Date())
const as = (who: Person) => backend.auth.signInWithPassword(who)

/** Ann's circle, with Bob in it, and her plan. Eve knows neither. */
async function stage(start = today, duration_days = 5) {
  const [ann, bob, eve] = await Promise.all(['Ann', 'Bob', 'Eve'].map((name) => newPerson(undefined, name)))
  if (!ann || !bob || !eve) throw new Error('nobody')
  const circle = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await bob.client.rpc('join_circle', { code: circle.data?.join_code })
  await as(ann)
  const planId = uuidv4()
  const plan = {
    id: planId,
    title: 'Run',
    description: '',
    type: 'fitness',
    duration_days,
    start_date: start,
  } as const
  const task = { day_number: 1, task_text: 'Run', sort_order: 0, recurring_key: null }
  await createPlan({ ...plan, vision_id: null, if_then: null, obstacle_plan: null, template_id: null }, [task], [])
  return { ann, bob, eve, planId, circleId: circle.data?.id ?? '' }
}

const names = async () => {
  const found = await loadBuddyCandidates()
  return found.state === 'ready' ? found.value.map(({ name }) => name) : found
}

test('somebody of a circle is asked, once, says yes, sees the plan and steps back', async () => {
  const { ann, bob, eve, planId } = await stage()
  expect(await names()).toEqual(['Bob'])
  const person = { id: bob.id, name: 'Bob' }
  expect(await inviteBuddy(planId, person)).toEqual({
    isAsked: true,
    message: 'Asked. Bob will see it on their Plans.',
  })
  expect(await inviteBuddy(planId, person)).toEqual({ isAsked: false, message: 'Bob is already on this plan.' })
  expect((await inviteBuddy(planId, { id: eve.id, name: 'Eve' })).message).toBe("Eve can't be asked on this plan.")
  expect(await loadPlanBuddies(planId)).toMatchObject({ value: [{ name: 'Bob', isPending: true }] })

  await as(bob)
  expect(await loadBuddyView(planId)).toEqual({ state: 'ready', value: null })
  expect(await loadMyBuddyPlans()).toMatchObject({ value: [{ title: 'Run', ownerName: 'Ann', isPending: true }] })
  expect([await answerInvite(planId, true), await answerInvite(uuidv4(), true)]).toEqual(['accepted', 'not_found'])
  expect(await loadBuddyView(planId)).toMatchObject({ value: { title: 'Run', taskTotal: 1 } })
  expect(await removeBuddy(planId, bob.id)).toBe(true)
  expect([await loadMyBuddyPlans(), await loadBuddyView(planId)]).toMatchObject([{ value: [] }, { value: null }])

  // Who blocks somebody is never offered to them, and they aren't told why.
  await bob.client.from('blocks').insert({ blocked_id: ann.id })
  await as(ann)
  expect(await names()).toEqual([])
})

test('a plan is offered to a circle until its last day, rests included, joined once and left', async () => {
  const { ann, bob, eve, planId, circleId } = await stage(shiftDay(today, -5))
  expect(await loadPlanCircles(ann.id, planId)).toMatchObject({
    value: { circleId: null, circles: [{ name: 'Crew' }] },
  })
  expect(await setPlanCircle(planId, circleId)).toEqual({ ok: true })
  await as(bob)
  expect(await loadJoinablePlans(today)).toEqual({ state: 'ready', value: [] })
  await ann.client
    .from('plans')
    .update({ rests: [{ from: shiftDay(today, -2), to: shiftDay(today, -2) }] })
    .eq('id', planId)
  expect(await loadJoinablePlans(today)).toMatchObject({
    value: [{ title: 'Run', circleName: 'Crew', ownerName: 'Ann' }],
  })
  for (let n = 0; n < 2; n++) expect(await joinCirclePlan(planId, bob.id)).toEqual({ ok: true })
  expect(await loadJoinablePlans(today)).toEqual({ state: 'ready', value: [] })
  const refused = "That isn't here any more, or is no longer yours to change."
  expect(await setPlanCircle(planId, null)).toEqual({ ok: false, message: refused })
  for (let n = 0; n < 2; n++) expect(await leavePlan(planId, bob.id)).toEqual({ ok: true })

  await as(eve)
  expect(await loadJoinablePlans(today)).toEqual({ state: 'ready', value: [] })
  expect((await joinCirclePlan(planId, eve.id)).ok).toBe(false)
  await as(ann)
  expect((await leavePlan(planId, ann.id)).ok).toBe(false)
})

test('a quiet plan reminds its buddy once a day, unless their own day is heavy', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const { bob, planId } = await stage(shiftDay(today, -5), 30)
  await inviteBuddy(planId, { id: bob.id, name: 'Bob' })
  await as(bob)
  // Tomorrow, so that six o'clock is always ahead.
  const tomorrow = shiftDay(today, 1)
  const sync = async (time: string, uid = bob.id) => {
    await syncBuddyNudge(uid, new Date(`${tomorrow}T${time}`))
    return (await laidNotices()).map(({ content, trigger }) => [
      content.title,
      trigger && 'date' in trigger && trigger.date.toTimeString().slice(0, 5),
    ])
  }
  expect(await sync('12:00')).toEqual([])
  await answerInvite(planId, true)
  const laid = [["Ann's Run", '18:00']]
  expect([await sync('12:00'), await sync('13:00'), await sync('18:30')]).toEqual([laid, laid, laid])
  const checkin = { local_date: tomorrow, mood: 'down', at: new Date().toISOString() }
  expect((await bob.client.from('mood_checkins').insert(checkin)).error).toBeNull()
  expect(await sync('14:00')).toEqual([])
  await bob.client.from('mood_checkins').delete().eq('user_id', bob.id)
  expect([await sync('15:00'), await sync('15:00', '')]).toEqual([laid, []])
})

test('a letter is opened once, on whichever phone', async () => {
  const { ann, planId } = await stage()
  expect([await markOpened(planId, ann.id, 2), await markOpened(planId, ann.id, 2)]).toEqual([true, true])
  expect(await loadOpens(planId, ann.id)).toEqual({ state: 'ready', value: [2] })
})
