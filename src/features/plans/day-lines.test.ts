import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, mondayOf, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import plans from './day-source'
import steps, { type DayStep, stepLines } from './steps/day-source'

const today = isoDay(new Date())

test("a day tells of one's plans, and of its week's steps", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  await backend.rpc('create_plan', {
    _plan: { id, title: 'Run', duration_days: 30, start_date: today },
    _tasks: [{ day_number: 1, task_text: 'Buy shoes' }],
  })
  const tell = async (day = today) => {
    const read = readDay(me.id, day, [plans, steps])
    const lines = [...(await read(plans)), ...(await read(steps))]
    return lines.map(({ emoji, text, detail }) => [emoji, text, detail ?? null])
  }
  await backend.from('plan_tasks').update({ is_done: true }).eq('plan_id', id)
  await backend.from('plan_checkins').insert({ plan_id: id, local_date: today, feel: 1, note: ' Legs \n like stone ' })
  const rests = [
    { from: today, to: shiftDay(today, 2), by: me.id },
    { from: today, to: today, by: uuidv4() },
  ]
  await backend.from('plans').update({ rests, completed_at: new Date().toISOString(), outcome: 'flopped' }).eq('id', id)
  const step = { week_start: mondayOf(today), plan_id: id, created_on: today }
  await backend.from('week_steps').insert([
    { ...step, body: 'Call', done_on: today },
    { ...step, body: 'Ask', created_on: shiftDay(today, -9) },
  ])
  expect(await tell()).toEqual([
    ['✅', 'Done: Buy shoes', 'Run'],
    ['🌧️', 'Checked in on Run: hard', 'Legs like stone'],
    ['🌙', 'Let Run rest', '3 days, the plan waits'],
    ['🌱', 'Day 1 of Run', '30 days ahead'],
    ['🏁', 'Finished Run', "It didn't work, and that is data"],
    ['👣', "Did today's step: Call", 'Run'],
    ['🗓️', 'Planned the week: 1 step', 'Call'],
  ])
  expect(await tell(shiftDay(today, -1))).toEqual([])
})

test('steps that were done late, as their smaller version, or let go', () => {
  const step: DayStep = {
    id: 's',
    week_start: '2026-03-02',
    body: 'Call',
    plan_id: null,
    vision_id: 'v',
    done_small: true,
    done_at: null,
    done_on: '2026-03-10',
    let_go_on: null,
    created_on: '2026-03-01',
    created_at: '',
    plans: null,
  }
  const letGo = { ...step, id: 't', done_on: null, let_go_on: '2026-03-10' }
  // Its team's task was finished with it, and has a line of its own.
  const withTask = { ...step, team_tasks: { completed_at: '2026-03-10T12:00:00Z', completed_by_user_id: 'me' } }
  const lines = stepLines([step, letGo, withTask], '2026-03-10', 'me')
  expect(lines).toMatchObject([
    { text: 'Marked a step done: Call', detail: 'The smaller version', href: '/team/v' },
    { text: 'Let go of a step: Call', detail: null, uncounted: true },
    { text: 'Marked a step done: Call', uncounted: true },
  ])
  expect(lines[0]).not.toHaveProperty('uncounted')
})
