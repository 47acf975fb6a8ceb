import { equal } from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { pressTwice } from './next-tap.ts'
import { journey, type Stage } from './stage.ts'

/** A theme for this month, of a region that no other journey is in: all of them share a server. */
async function publish({ person }: Stage) {
  await operate(
    `with theme as (
       insert into monthly_themes (month, region, slug, title, accent_light, accent_dark, prompts, published_at)
       values (date_trunc('month', now()), 'pk', 'steady', '{"en": "Steady does it"}', '#2F6B4A', '#9FD6B5',
         '[{"en": "What held today together?"}]', now())
       on conflict (month, region) do update set title = excluded.title, prompts = excluded.prompts returning id
     )
     insert into mission_defs (theme_id, slug, sort, title, kind, target)
     select id, v.* from theme, (values
       ('glass', -3, '{"en": "Begin with a glass of water"}'::jsonb, 'days', 1),
       ('call', -2, '{"en": "Call an old friend"}', 'once', null),
       ('walk', -1, '{"en": "Walk to the shop"}', 'days', 3)
     ) v on conflict do nothing`,
    [],
    (person.client as unknown as { supabaseUrl: string }).supabaseUrl,
  )
}

journey('A mission of the month is counted to its end, and another one is let go', async (stage) => {
  const { page, open, see, press, keep, offline, online } = stage
  await publish(stage)
  await keep({ 'wendlow:themes:region': 'pk' })
  await open('/')
  await see('What held today together?')
  await press(/^This month's missions/)
  await see('This month: Steady does it')

  await offline()
  await page.getByRole('button', { name: 'Try this' }).first().click()
  await see("That didn't save. Check your connection and try again.")
  await online()
  await stage.loseAnswer(/rest\/v1\/mission_progress/)
  await page.getByRole('button', { name: 'Try this' }).first().click()
  await see(/^0 of 1 day\./)
  await page.getByText("That didn't save. Check your connection and try again.").waitFor({ state: 'hidden' })
  await press('Count today')
  await see('You did this 1 time this month. That is 1 more than zero.')

  await page.getByRole('button', { name: 'Try this' }).first().click()
  await page.getByRole('button', { name: 'Let go', exact: true }).click()
  await see('Let go. It is fine to change your mind.')
})

journey('What is pressed on a mission is not pressed on the next one, nor taken back', async (stage) => {
  await publish(stage)
  await stage.keep({ 'wendlow:themes:region': 'pk' })
  await stage.open('/missions')
  await pressTwice(stage, 'Not this one: Begin with a glass of water')
  await pressTwice(stage, 'Try this: Call an old friend')
  await stage.see('Trying')
})

journey('A mission that was left while it was being written is found at work', async (stage) => {
  const { page, open, see, press, keep, offline, online } = stage
  const shut = async (name: string | RegExp) => {
    const one = page.getByRole('button', { name, exact: true }).or(page.getByRole('checkbox', { name, exact: true }))
    equal(await one.isDisabled(), true, String(name))
  }
  const leaveAndReturn = async () => {
    await press('Back')
    await press(/^This month's missions/)
  }
  await publish(stage)
  await keep({ 'wendlow:themes:region': 'pk' })
  await open('/')
  await press(/^This month's missions/)
  await see('To try, if you like')
  const add = await holdRequests(stage, /rest\/v1\/mission_progress/)
  await press('Try this: Walk to the shop')
  await leaveAndReturn()
  await shut('Adding…: Walk to the shop')
  await shut('Not this one: Walk to the shop')
  add()
  await press('Count today')
  await see(/^1 of 3 days/)

  const takeBack = await holdRequests(stage, /rest\/v1\/challenge_logs/)
  await press('Count today')
  await see('Taking it back…')
  takeBack()
  await see(/^0 of 3 days/)

  const letGo = await holdRequests(stage, /rest\/v1\/mission_progress/)
  await press(/^Let go$/)
  await leaveAndReturn()
  await shut('Let go')
  await shut('Count today')
  await offline()
  letGo()
  await see("That didn't save. Check your connection and try again.")
  await online()
  await press(/^Let go$/)
  await see('Let go. It is fine to change your mind.')
})

journey('The week in numbers comes on the day of the review, until it is done', async (stage) => {
  const { page, person, open, see, press, keep } = stage
  const today = new Date().toLocaleDateString('sv')
  await person.client.from('journal_entries').insert({ date: today, content: '<p>Hi</p>', mood: 'calm' })
  await keep({
    'wendlow:week-numbers:on': 'true',
    'wendlow:review:weekday': String(new Date().getDay()),
    'wendlow:review:hour': '5',
  })
  await page.clock.setSystemTime(new Date().setHours(12))
  await open('/')
  await see('Your week')
  await press('Done')
  await page.getByText('Your week', { exact: true }).waitFor({ state: 'hidden' })
  await page.reload()
  await see('How are you right now?')
  await atRest(page)
  if (await page.getByText('Your week', { exact: true }).isVisible()) throw new Error('The week is told again')
})

journey("A week's step toward a mission stands there past midnight", async (stage) => {
  const { page, person, open, see, press, write, keep } = stage
  await publish(stage)
  await keep({ 'wendlow:themes:region': 'pk' })
  const plan = {
    id: crypto.randomUUID(),
    title: 'Out every day',
    duration_days: 9,
    start_date: new Date().toLocaleDateString('sv'),
  }
  await person.client.rpc('create_plan', { _plan: plan, _tasks: [] })
  await page.clock.install({ time: new Date().setHours(23, 59, 20, 0) })
  await open('/missions')
  await page.getByRole('button', { name: 'Try this' }).first().click()
  await press('Make this my week step')
  const line = 'Call the gym and ask about classes'
  await write(line, 'Ring Sara')
  await page.clock.fastForward(60_000)
  await atRest(page)
  equal(await page.getByPlaceholder(line).inputValue(), 'Ring Sara')
  await press('Save the week')
  await page.getByPlaceholder(line).waitFor({ state: 'detached' })
  await see('Missions')
})
