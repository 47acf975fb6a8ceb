import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { laid, until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

const plan = async ({ person }: Stage, title: string) => {
  const words = { id: crypto.randomUUID(), title, type: 'fitness', duration_days: 60 }
  await person.client.rpc('create_plan', { _plan: { ...words, start_date: new Date().toLocaleDateString('sv') } })
  return words.id
}

/** The next such weekday, and today where it is one. */
function next(weekday: number, hour: number, minute = 0): Date {
  const at = new Date()
  at.setDate(at.getDate() + ((weekday - at.getDay() + 7) % 7))
  at.setHours(hour, minute, 0, 0)
  return at
}
const dayOf = (at: Date, later = 0) =>
  new Date(at.getFullYear(), at.getMonth(), at.getDate() + later, 12).toLocaleDateString('sv')

journey('On Sunday evening a week is looked back on, and saved once though answers are lost', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const run = await plan(stage, 'Run')
  const goal = crypto.randomUUID()
  await person.client.from('team_visions').insert({ id: goal, owner_id: person.id, title: 'Swim to the raft' })
  const { data: code } = await person.client.rpc('new_team_invite_code', { _vision_id: goal })
  const bo = await stage.another('Bo')
  await bo.person.client.rpc('join_team_vision_by_code', { _code: code ?? '' })

  const sunday = next(0, 19, 1)
  await page.clock.setSystemTime(sunday)
  await open('/plans')
  await press('Start the weekly review')
  await see(/^You did not write this week/)
  await press('Next')
  await press('Rest')
  await press('A week')
  await press('Next')
  await write('A note to yourself', 'The water is warm')
  await press('Also post it as your note for this week on Swim to the raft')

  await stage.loseAnswer(/rest\/v1\/weekly_reviews/)
  await stage.loseAnswer(/rest\/v1\/team_check_ins/)
  const goOn = await holdRequests(stage, /rest\/v1\/weekly_reviews/)
  await press('Save the week')
  // Opened again meanwhile, it is being saved there too: an open form would post its note below the first one.
  await page.getByRole('button', { name: 'Back', exact: true }).first().click()
  await press('Start the weekly review')
  await see('Step 3 of 3')
  goOn()
  await see('Saved. See you next week.')

  const { data: rested } = await person.client.from('plans').select('rests').eq('id', run).single()
  deepEqual(rested?.rests, [{ from: dayOf(sunday, 1), to: dayOf(sunday, 7), by: person.id }])
  const { data: reviews } = await person.client.from('weekly_reviews').select('week_start, local_date, note')
  deepEqual(reviews, [{ week_start: dayOf(sunday, -6), local_date: dayOf(sunday), note: 'The water is warm' }])
  const { data: notes } = await bo.person.client.from('team_check_ins').select('content, week_of')
  deepEqual(notes, [{ content: 'The water is warm', week_of: dayOf(sunday, -6) }])

  // The card doesn't ask again while the line is too slow to tell that the week is saved.
  await holdRequests(stage, /rest\/v1\/weekly_reviews/)
  await press('Back')
  await see('Active (1)')
  await page.getByText('Your week in three questions').waitFor({ state: 'detached' })
})

journey('Whoever left before the note failed to reach a team goal is led back to it by the card', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await person.client.from('team_visions').insert({ owner_id: person.id, title: 'Swim to the raft' })
  await page.clock.setSystemTime(next(0, 19, 1))
  await open('/plans')
  const card = page.getByText('Your week in three questions')
  const saveAndLeave = async () => {
    const goOn = await holdRequests(stage, /rest\/v1\/weekly_reviews/)
    await press('Save the week')
    await page.getByRole('button', { name: 'Back', exact: true }).first().click()
    await card.waitFor()
    goOn()
  }
  await press('Start the weekly review')
  await press('Next')
  await press('Next')
  await write('A note to yourself', 'The water is warm')
  await press('Also post it as your note for this week on Swim to the raft')
  await page.route(/rest\/v1\/team_check_ins/, (route) =>
    route.request().method() === 'GET' ? route.fallback() : route.fulfill({ status: 500, json: { message: 'broken' } }),
  )
  await saveAndLeave()
  await see(/the note didn't reach Swim to the raft/)
  await atRest(page)
  await press('Start the weekly review')
  await see('Step 3 of 3')
  await page.unroute(/rest\/v1\/team_check_ins/)
  await saveAndLeave()
  await card.waitFor({ state: 'detached' })
  const { data: notes } = await person.client.from('team_check_ins').select('content')
  deepEqual(notes, [{ content: 'The water is warm' }])
})

journey('A review that was begun on a Thursday night is of that week, with every word', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await plan(stage, 'Run')
  const late = next(4, 23, 58)
  await page.clock.install({ time: late })
  await open('/review')
  await press('Next')
  await press('Change')
  await write('When, then', 'When it is light')
  await press('Next')
  await write('A note to yourself', 'Begun before midnight')
  await page.clock.setSystemTime(late.getTime() + 5 * 60_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  // Its other pages are looked at, and left again.
  await page.getByRole('button', { name: 'Back', exact: true }).last().click()
  await press('Finish Run or let it go')
  await see('How this plan happens')
  await page.goBack()
  const line = page.getByRole('textbox', { name: 'When, then' }).and(page.getByText('When it is light'))
  await line.waitFor()
  await press('Next')
  // The plan to focus on brings along what was typed for it.
  await press('Run')
  await line.waitFor()
  await press('Save the week')
  await see('Saved. See you next week.')

  const { data } = await person.client.from('weekly_reviews').select('week_start, local_date, note')
  deepEqual(data, [{ week_start: dayOf(late, -10), local_date: dayOf(late), note: 'Begun before midnight' }])
  const { data: plans } = await person.client.from('plans').select('if_then')
  deepEqual(plans, [{ if_then: 'When it is light' }])
})

journey('Words of a week that was never saved are found again in the next review', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const thursday = next(4, 20)
  await page.clock.setSystemTime(thursday)
  await open('/review')
  await press('Next')
  await press('Next')
  await write('A note to yourself', 'Begun on Thursday')
  await press('Back')
  await untilKept(page, 'Begun on Thursday')
  await page.clock.setSystemTime(thursday.getTime() + 20 * 3_600_000)
  await open('/review')
  await see(/^You began to look back on /)
  await press('Go on with it')
  await page.getByText(/^You began to look back on /).waitFor({ state: 'hidden' })
  await press('Next')
  await press('Next')
  await page.getByRole('textbox', { name: 'A note to yourself' }).and(page.getByText('Begun on Thursday')).waitFor()
  await press('Save the week')
  await see('Saved. See you next week.')
  const { data } = await person.client.from('weekly_reviews').select('week_start, note, local_date')
  const written = { week_start: dayOf(thursday, -10), note: 'Begun on Thursday' }
  deepEqual(data, [{ ...written, local_date: data?.[0]?.local_date }])
  await press('Back')
  await see('Your week')
  await page.getByText(/^You began to look back on /).waitFor({ state: 'detached' })

  // Its day leads to that week's own review, where the whole note stands.
  await open(`/day?date=${data?.[0]?.local_date}`)
  await press(/^Looked back on the week/)
  await press('Next')
  await press('Next')
  await page.getByRole('textbox', { name: 'A note to yourself' }).and(page.getByText('Begun on Thursday')).waitFor()
})

journey("A plan's line that another phone wrote meanwhile is shown before the week is saved over it", async (stage) => {
  const { person, open, see, press, write } = stage
  const run = await plan(stage, 'Run')
  const line = async () => (await person.client.from('plans').select('if_then').eq('id', run).single()).data?.if_then
  await open('/review')
  await press('Next')
  await press('Change')
  await write('When, then', 'At dawn')
  await press('Next')
  await person.client.from('plans').update({ if_then: 'At dusk' }).eq('id', run)
  await press('Save the week')
  await see(/choose what to keep/)
  await see('Run: At dusk')
  deepEqual(await line(), 'At dusk')
  await press('Keep mine')
  await press('Save the week')
  await see('Saved. See you next week.')
  deepEqual(await line(), 'At dawn')
})

journey('The reminder of the review follows its time and its words', async (stage) => {
  const { page, open, see, press } = stage
  await open('/settings')
  await press('Weekly review')
  await press('Weekly review')
  await press(/^Allow$/)
  const first = await until(
    () => laid(page),
    (all) => all.some(({ content }) => content.title === 'Your week, in three questions'),
  )
  await press('Your week card')
  const later = await until(
    () => laid(page),
    (all) => all.some(({ content }) => content.body === 'Your week is ready when you are.'),
  )
  deepEqual([first.length, later.length], [1, 1])
  await open('/review')
  await press('Next')
  await press('Next')
  await press('Change the time of the review')
  await press('Sat')
  await see(/^Weekly review: Saturdays at/)
  await until(
    () => laid(page),
    (all) => all.length === 1 && new Date(all[0]?.at ?? 0).getDay() === 6,
  )
})
