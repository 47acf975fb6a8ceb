/*
 * Checks that a finished plan's habit numbers stay as they were once its habits are unlinked. A
 * new person gets a plan with rests and three habits of different frequencies, each with the same
 * logs. The progress is worked out by `loadGrowth` and `planProgress` before the plan is finished,
 * and again after it is finished and its habits are gone.
 */
import { backend } from '@/core/data/backend'
import { isoDay, shiftDay, weekdayOf } from '@/core/days'
import { newPerson, operate } from '../../../backend/testing'
import { loadGrowth } from './habits-and-plans'
import { planProgress } from './progress-rules'

const today = isoDay(new Date())

test('a finished plan keeps its result when its habits move on', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  // `start` and the days of the logs are local to this machine. In another zone the account's day
  // could differ by one.
  await operate('update accounts set timezone = $1 where id = $2', [timeZone, me.id])
  const id = crypto.randomUUID()
  const start = shiftDay(today, -20)
  const rests = [
    { from: shiftDay(start, 3), to: shiftDay(start, 12) },
    { from: shiftDay(start, 25), to: shiftDay(start, 26) },
  ]
  await backend.rpc('create_plan', { _plan: { id, title: 'Run', duration_days: 14, start_date: start } })
  await backend.from('plans').update({ rests }).eq('id', id)

  const kinds = [
    { frequency: 'daily' },
    { frequency: 'weekly' },
    { frequency: 'custom_days', custom_days: [weekdayOf(start), weekdayOf(shiftDay(start, 4))] },
  ]
  for (const kind of kinds) {
    const habit = crypto.randomUUID()
    await backend.from('habits').insert({ id: habit, name: 'Walk', plan_id: id, ...kind })
    // In a rest, on a day that isn't asked for, skipped, and outside of the plan.
    const days = { 0: 'done', 1: 'done', 2: 'skipped', 4: 'done', 6: 'skipped', 14: 'done', 15: 'missed', 19: 'done' }
    const logs = Object.entries(days).map(([at, status]) => ({ habit_id: habit, date: shiftDay(start, +at), status }))
    expect((await backend.from('habit_logs').insert(logs)).error).toBeNull()
  }
  // The habits were inserted just now. This moves their creation to the day after the plan's
  // start.
  await operate(`update habits set created_at = created_at - interval '19 days' where user_id = $1`, [me.id])

  const progress = async () => {
    const growth = await loadGrowth(me.id)
    const plan = growth?.plans.find((one) => one.id === id)
    return plan && planProgress(plan, growth?.habits ?? [], today)
  }
  const before = await progress()
  expect(before?.habitOwed).toBeGreaterThan(10)
  // The plan is finished while its habits are still linked; the other way round there would be
  // none left to count.
  await backend.from('plans').update({ completed_at: new Date().toISOString() }).eq('id', id)
  await backend.from('habits').update({ plan_id: null }).eq('plan_id', id)
  const { habitDone, habitOwed, pct } = before ?? {}
  // With `habitCount` at 0, the numbers can't come from linked habits any more.
  expect(await progress()).toMatchObject({ habitDone, habitOwed, pct, habitCount: 0 })
})
