import assert from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { atRest } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf, untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

const DAY_MS = 86_400_000

const day = (later = 0) => new Date(Date.now() + later * DAY_MS).toISOString().slice(0, 10)

/** A plan that begins today or some days later, with a task on each of its days. */
async function makePlan({ client }: Stage['person'], title: string, days: number, later = 0) {
  const id = crypto.randomUUID()
  const tasks = Array.from({ length: days }, (_, at) => ({ day_number: at + 1, task_text: `Walk ${at + 1}` }))
  const plan = { id, title, duration_days: days, start_date: day(later) }
  await client.rpc('create_plan', { _plan: plan, _tasks: tasks })
  return id
}

journey('Habits that do not come in time stay on the page of their plan', async (stage) => {
  const { page, person, open, see, press } = stage
  const id = await makePlan(person, 'Out every day', 4)
  await person.client.from('habits').insert({ user_id: person.id, name: 'Stretch', plan_id: id })
  await open('/plans')
  await press(/^Out every day/)
  await page.getByRole('checkbox', { name: 'Stretch' }).waitFor()
  await page.goBack()
  await page.route(/rest\/v1\/habits\?/, (route) => route.abort())
  await press(/^Out every day/)
  await see('0 of 4 tasks done, 0 of 4 habit ticks')
  await atRest(page)
  await page.getByRole('checkbox', { name: 'Stretch' }).waitFor()
})

journey('A plan is worked on, rests, and is finished and begun again', async (stage) => {
  const { page, person, open, see, press, write, offline, online, loseAnswer } = stage
  const id = await makePlan(person, 'Out every day', 4)
  await open(`/plan/${id}`)
  await see('0 of 4 tasks done')
  const walk = page.getByRole('checkbox', { name: 'Walk 1' }).first()
  await offline()
  await walk.click()
  await see("Couldn't save that. Check your connection and try again.")
  await see('0 of 4 tasks done')
  await online()
  await walk.click()
  await see('1 of 4 tasks done')
  await see('A quarter of Out every day')
  await page.keyboard.press('Escape')

  await page.getByPlaceholder('Add a task…').first().fill('Call Sara')
  await page.keyboard.press('Enter')
  await see('1 of 5 tasks done')
  await press('Delete Walk 1')
  await see('0 of 4 tasks done')
  // Nobody would press once more for the tick.
  await loseAnswer(/rest\/v1\/plan_tasks/)
  await press('Undo')
  await see('1 of 5 tasks done')
  // So with one whose words were changed since it was added.
  await press('Change Call Sara')
  await page.getByRole('textbox', { name: 'Change Call Sara' }).first().fill('Call Mira')
  await press('Save the task')
  await page.getByRole('checkbox', { name: 'Call Mira' }).first().click()
  await see('2 of 5 tasks done')
  await press('Delete Call Mira')
  await see('1 of 4 tasks done')
  await press('Undo')
  await see('2 of 5 tasks done')
  await page.getByRole('checkbox', { name: 'Call Mira' }).first().click()
  await see('1 of 5 tasks done')
  await press('Add a daily habit to this plan')
  await write('e.g. Walk 20 minutes', 'Stretch')
  await page.keyboard.press('Enter')
  await see('1 of 5 tasks done, 0 of 4 habit ticks')
  await page.getByRole('checkbox', { name: 'Stretch' }).click()
  await see('1 of 5 tasks done, 1 of 4 habit ticks')

  await press('Good')
  await write('One line about it, if you want', 'Cold, but out')
  await page.getByRole('button', { name: 'Check in', exact: true }).click()
  await see(/^Checked in at .* · Good$/)

  await press('Rest this plan for a few days')
  await press('3 days')
  await see(/^🌙 Resting until/)
  const { data: resting } = await person.client.from('plans').select('rests').eq('id', id).single()
  if (JSON.stringify(resting?.rests) !== JSON.stringify([{ by: person.id, to: day(2), from: day() }])) {
    throw new Error(`The plan rests otherwise: ${JSON.stringify(resting?.rests)}`)
  }
  // Its first day has moved.
  const first = await page.evaluate(
    (at) => new Date(at).toLocaleDateString(undefined, { day: 'numeric', month: 'short' }),
    Date.now() + 3 * DAY_MS,
  )
  await page.getByRole('button', { name: `Day 1 ${first}` }).waitFor()
  await press('End rest')
  await see('Rest this plan for a few days')

  await press('Mark complete')
  const complete = page.getByRole('dialog').getByRole('button', { name: 'Complete', exact: true })
  await complete.click()
  await see('Write a few sentences about how it went.')
  await write('What went well? What was hard? What would you change?', 'Mornings were best.')
  await press('Partly')
  await complete.click()
  await see('Your reflection')
  await page.keyboard.press('Escape')
  await press('Start again from here')
  await see('0 of 5 tasks done')
})

journey('Somebody else in a plan ticks, but changes none of its words', async (stage) => {
  const { page, person, open, see, offline } = stage
  const bo = await stage.another('Bo')
  const id = await makePlan(person, 'Together', 2)
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  await operate('insert into plan_members (plan_id, user_id) values ($1, $2)', [id, bo.person.id], url)

  await bo.open(`/plan/${id}`)
  await bo.see('Bo (you)')
  await bo.page.getByRole('checkbox', { name: 'Walk 1' }).first().click()
  await bo.see('1 of 2 tasks done')
  for (const name of [/^Change/, /^Delete/, /^Add$/, 'Mark complete', 'Rest this plan for a few days']) {
    const found = await bo.page.getByRole('button', { name }).count()
    // The habits are one's own.
    if (found > 0) throw new Error(`Bo can press ${name}`)
  }
  await open(`/plan/${id}`)
  await see('1 of 2 tasks done')
  await offline()
  await page.reload()
  await see('1 of 2 tasks done')

  // Once Bo is out of it, Bo's phone keeps nothing of it either.
  await operate('delete from plan_members where plan_id = $1 and user_id = $2', [id, bo.person.id], url)
  await bo.open('/plans')
  await bo.see('A goal with an end date, one step a day.')
  await atRest(bo.page)
  await bo.offline()
  await bo.open(`/plan/${id}`)
  await bo.see("Couldn't load this plan")
})

journey("A plan's habits are there without a network, also when they couldn't be read the last time", async (stage) => {
  const { page, person, open, see, offline } = stage
  const id = await makePlan(person, 'Supple', 2)
  await person.client.from('habits').insert({ name: 'Stretch', plan_id: id })
  await open(`/plan/${id}`)
  await see('Stretch')
  await atRest(page)
  const habits = /\/rest\/v1\/habits\?/
  await page.route(habits, (route) => route.fulfill({ status: 500, json: { message: 'broken' } }))
  await page.reload()
  await atRest(page)
  await page.unroute(habits)
  await offline()
  await page.reload()
  await see('Stretch')
})

journey("What is begun before midnight is about that day, and the form is the new day's after it", async (stage) => {
  const { page, person, open, see, press } = stage
  const id = await makePlan(person, 'Late', 5, -1)
  // Yesterday's: the server takes nothing about days that have begun nowhere yet.
  const late = new Date(Date.now() - DAY_MS)
  late.setHours(23, 58, 0, 0)
  await page.clock.install({ time: late })
  await open(`/plan/${id}`)
  await press('Good')
  await until(
    () => storeOf(page),
    (entries) => entries.some(([key]) => key.includes('plan-checkin:draft')),
  )
  await page.clock.setSystemTime(late.getTime() + 9 * 3_600_000)
  await page.reload()
  await see('How did yesterday go for this plan?')
  await page.getByRole('button', { name: 'Check in', exact: true }).click()
  await see('You · Yesterday · Good')
  await see('How did today go for this plan?')
  const { data } = await person.client.from('plan_checkins').select('local_date').eq('plan_id', id).single()
  if (data?.local_date !== day(-1)) throw new Error(`It stands on ${data?.local_date}`)

  // Also when midnight was the plan's end.
  const short = await makePlan(person, 'Short', 1)
  await open(`/plan/${short}`)
  await press('Okay')
  await page.clock.setSystemTime(late.getTime() + DAY_MS + 4 * 60_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Overdue')
  await see('Add a daily habit to this plan')
  await page.getByRole('button', { name: 'Check in', exact: true }).click()
  await see('You · Yesterday · Okay')
})

journey("Who joins a program takes its habits, and finds no plan once they can't be in it", async (stage) => {
  const { person } = stage
  const bo = await stage.another('Bo')
  const id = await makePlan(person, 'Quiet month', 3)
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  await operate(`update plans set template_id = 'mindful-month' where id = $1`, [id], url)
  await operate('insert into plan_members (plan_id, user_id) values ($1, $2)', [id, bo.person.id], url)

  await bo.open(`/plan/${id}`)
  await bo.see("This program's daily habits")
  // They are there, but can't be read: the button stands there once more.
  const unread = /rest\/v1\/habits\?/
  await bo.page.route(unread, (route) => route.abort())
  const added = bo.page.waitForResponse((answer) => answer.url().endsWith('/habits'))
  await bo.press('Add them to your habits')
  await added
  await bo.page.getByRole('button', { name: 'Add them to your habits' }).waitFor()
  await bo.page.unroute(unread)
  await bo.press('Add them to your habits')
  await bo.page.getByRole('checkbox', { name: '10-min meditation' }).click()
  await bo.see('0 of 3 tasks done, 1 of 9 habit ticks')
  const { data: taken } = await bo.person.client.from('habits').select('id')
  assert.equal(taken?.length, 3)

  // The page is still open, with words that nobody will take any more.
  await bo.write('One line about it, if you want', 'Cold, but out')
  await untilKept(bo.page, 'Cold, but out')
  await person.client.from('blocks').insert({ blocked_id: bo.person.id })
  await bo.page.getByRole('checkbox', { name: 'Walk 1' }).first().click()
  await bo.see('Plan not found')
  await bo.see('Cold, but out')
})

journey('Answers about a plan get lost, and it is shared, finished and begun again once', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  const id = await makePlan(person, 'Out every day', 2)
  const circle = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await open(`/plan/${id}`)
  await press('Choose')
  await loseAnswer(/\/plans\?/)
  await press('Crew')
  // The page looks whether it arrived, and the choice is made.
  await page.getByRole('button', { name: 'Change', exact: true }).waitFor()
  await see('Shared with Crew')

  await write('One line about it, if you want', 'Cold, but out')
  await press('Mark complete')
  await write('What went well? What was hard? What would you change?', 'Mornings were best.')
  const complete = page.getByRole('dialog').getByRole('button', { name: 'Complete', exact: true })
  await loseAnswer(/\/plans\?/)
  await complete.click()
  await see('Your reflection')
  await page.keyboard.press('Escape')
  // The check-in that was being written can still be read.
  await see('Cold, but out')
  // Nobody would be asked: a finished plan stands on no buddy's list.
  await see('See what a buddy sees')
  assert.equal(await page.getByText('Add a buddy').count(), 0)

  // It is sent once more by itself, and both answers are lost.
  for (const _ of [1, 2]) await loseAnswer(/start_plan_again/)
  await press('Start again from here')
  await see("Couldn't start it again. Check your connection and try again.")
  await page.reload()
  await press('Start again from here')
  await see('0 of 2 tasks done')
  const { data } = await person.client.from('plans').select('circle_id, outcome_reflection').order('created_at')
  const wanted = [
    { circle_id: circle.data?.id, outcome_reflection: 'Mornings were best.' },
    { circle_id: null, outcome_reflection: null },
  ]
  if (JSON.stringify(data) !== JSON.stringify(wanted)) throw new Error(`Stored is ${JSON.stringify(data)}`)
})

journey(
  'What was typed into the lines of a plan is there after a new start, and what was sent is there once',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const id = await makePlan(person, 'Out every day', 2)
    await open(`/plan/${id}`)
    // Today's tasks stand on the page twice, each with a line of its own.
    const lines = page.getByPlaceholder('Add a task…')
    await lines.first().fill('Call Sara')
    await loseAnswer(/plan_tasks/)
    await lines.first().press('Enter')
    await see("Couldn't save that. Check your connection and try again.")
    await lines.last().fill('Buy bread')
    await press('Add a daily habit to this plan')
    await loseAnswer(/rest\/v1\/habits/)
    await write('e.g. Walk 20 minutes', 'Stretch')
    const sent = page.waitForRequest((request) => /rest\/v1\/habits/.test(request.url()) && request.method() === 'POST')
    await page.getByPlaceholder('e.g. Walk 20 minutes').press('Enter')
    await Promise.all([sent, untilKept(page, 'Buy bread')])

    await page.reload()
    await see('Call Sara')
    await page.getByRole('checkbox', { name: 'Stretch' }).waitFor()
    await until(
      () => lines.evaluateAll((all) => all.map((line) => (line as HTMLInputElement).value).join()),
      (typed) => typed === ',Buy bread',
    )
    await lines.last().press('Enter')
    await see('0 of 4 tasks done, 0 of 2 habit ticks')
  },
)

journey("What is on its way to a plan can't be cancelled, also by who has left its page meanwhile", async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = await makePlan(person, 'Out every day', 2)
  await open('/plans')
  await press(/^Out every day/)
  await press('Add how this plan happens')
  await write('When, then', 'When it rains, I will take a coat')
  const saved = await holdAnswer(stage, /rest\/v1\/plans\?/)
  await press('Save')
  const cancel = page.getByRole('button', { name: 'Cancel' })
  for (const _ of [1, 2]) {
    await cancel.and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
    await back(stage)
    // Sooner it would be the end of a double tap on the same spot.
    await page.waitForTimeout(400)
    await press(/^Out every day/)
  }
  await saved()
  await cancel.waitFor({ state: 'detached' })
  await see('When it rains, I will take a coat')
  const { data } = await person.client.from('plans').select('if_then').eq('id', id).single()
  assert.equal(data?.if_then, 'When it rains, I will take a coat')
})

journey('A rest on its way shuts the other ones, also for who has left the plan meanwhile', async (stage) => {
  const { page, person, open, see, press } = stage
  const id = await makePlan(person, 'Out every day', 4)
  await open('/plans')
  await press(/^Out every day/)
  await press('Rest this plan for a few days')
  const save = await holdRequests(stage, /rest\/v1\/plans\?/)
  await press('2 weeks')
  await page.getByRole('button', { name: 'Cancel' }).and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
  await back(stage)
  await press(/^Out every day/)
  await press('Rest this plan for a few days')
  const shut = page.getByRole('button', { name: '3 days' }).and(page.locator(':disabled, [aria-disabled=true]'))
  await shut.waitFor()
  save()
  await see(/^🌙 Resting until/)
  const { data } = await person.client.from('plans').select('rests').eq('id', id).single()
  assert.deepEqual(data?.rests, [{ by: person.id, to: day(13), from: day() }])
})

journey(
  "What is done about a plan's tasks shows to whoever leaves and comes back before it is saved",
  async (stage) => {
    const { page, person, open, see, press } = stage
    await makePlan(person, 'Out every day', 2)
    await open('/plans')
    await press(/^Out every day/)
    const walk = page.getByRole('checkbox', { name: 'Walk 1' }).first()
    const returning = async (act: () => Promise<unknown>) => {
      const save = await holdRequests(stage, /rest\/v1\/plan_tasks(?!.*offset)/)
      await act()
      await back(stage)
      await press(/^Out every day/)
      return save
    }
    const ticked = await returning(() => walk.click())
    await see('1 of 2 tasks done')
    ticked()
    await atRest(page)
    await see('1 of 2 tasks done')
    // What is pressed on the list stands on the page, before that is read anew.
    await back(stage)
    await walk.click()
    await atRest(page)
    const read = await holdRequests(stage, /rest\/v1\/plan_tasks\?.*offset/)
    await press(/^Out every day/)
    await see('0 of 2 tasks done')
    read()

    const deleted = await returning(() => press('Delete Walk 1'))
    await see('0 of 1 tasks done')
    deleted()
    await see('Deleted: Walk 1')
    await see('0 of 1 tasks done')

    const line = page.getByPlaceholder('Add a task…').first()
    const added = await returning(() => line.fill('Call Sara').then(() => line.press('Enter')))
    added()
    await see('0 of 2 tasks done')
  },
)

journey('Habits that are tapped one right after another all come into the plan', async (stage) => {
  const { page, person, open, press } = stage
  const id = await makePlan(person, 'Out every day', 4)
  const names = ['Stretch', 'Read', 'Swim']
  await person.client.from('habits').insert(names.map((name, sort_order) => ({ name, sort_order })))
  await open(`/plan/${id}`)
  await press('Add a habit')
  const chips = names.map((name) => page.getByRole('button', { name }))
  await chips.at(-1)?.scrollIntoViewIfNeeded()
  await atRest(page)
  const spots = await Promise.all(chips.map((chip) => chip.boundingBox()))
  for (const spot of spots) {
    if (spot) await page.mouse.click(spot.x + spot.width / 2, spot.y + spot.height / 2)
    await page.waitForTimeout(400)
  }
  await atRest(page)
  const { data } = await person.client.from('habits').select('plan_id')
  assert.deepEqual(data, Array(3).fill({ plan_id: id }))
})

journey("What is typed into today's tasks before midnight stands there after it", async ({ page, person, open }) => {
  const id = await makePlan(person, 'Out every day', 3)
  await page.clock.install({ time: new Date().setHours(23, 59, 20, 0) })
  await open(`/plan/${id}`)
  const line = page.getByPlaceholder('Add a task…').first()
  await page.getByText('Day 1 of 3').first().waitFor()
  await line.fill('Call Sara')
  await page.clock.fastForward(60_000)
  await page.getByText('Day 2 of 3').first().waitFor()
  if ((await line.inputValue()) !== 'Call Sara') throw new Error('The words are gone')
})

journey("The week's steps are written to their end, though somebody finishes the plan meanwhile", async (stage) => {
  const { page, person, open, see, write, press } = stage
  const id = await makePlan(person, 'Out every day', 4)
  await open(`/plan/${id}`)
  await press('Plan this week')
  const first = 'Call the gym and ask about classes'
  await write(first, 'Buy shoes')
  await person.client.from('plans').update({ completed_at: new Date().toISOString() }).eq('id', id)
  const again = page.waitForResponse(/rest\/v1\/plans\?/)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await again
  await page.getByText('Mark complete').waitFor({ state: 'detached' })
  assert.equal(await page.getByPlaceholder(first).inputValue(), 'Buy shoes')
  await page.keyboard.press('Escape')
  await page.getByText('Plan this week').first().waitFor({ state: 'detached' })
  // Nothing can be planned there any more, and the words can still be copied.
  await see('Buy shoes')
})

journey('How a plan went can still be read where the plan is deleted while that is written', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = await makePlan(person, 'Out every day', 2)
  await open(`/plan/${id}`)
  await press('Mark complete')
  await write('What went well? What was hard? What would you change?', 'Mornings were best.')
  await person.client.from('plans').delete().eq('id', id)
  await page.getByRole('dialog').getByRole('button', { name: 'Complete', exact: true }).click()
  await see('Plan not found')
  await see('Mornings were best.')
})
