import { deepEqual } from 'node:assert/strict'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { scrollTo } from './scroll-to.ts'
import { journey } from './stage.ts'

journey('A plan from a template is made once, though its answer is lost, and lives on its habits', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await stage.loseAnswer(/rpc\/create_plan/)
  await open('/plans')
  await see('No active plans.')
  await press('Start a plan')
  await press(/^30-day foundation/)
  await see('Customize')
  await press('Create plan')
  await see("Couldn't create the plan. Check your connection and try again.")
  await write('Title', 'Thirty days of moving')
  await press('Create plan')
  await page.getByText('Customize').waitFor({ state: 'detached' })

  const { data: plans } = await person.client.from('plans').select('id, title, duration_days, template_id')
  const [plan] = plans ?? []
  deepEqual(plans, [{ id: plan?.id, title: 'Thirty days of moving', duration_days: 30, template_id: '30-day-fitness' }])
  const habits = async () => (await person.client.from('habits').select('id, name, plan_id').order('sort_order')).data
  deepEqual(
    (await habits())?.map(({ name, plan_id }) => [name, plan_id === plan?.id]),
    ['Move for 20 minutes', 'Drink 2 L of water', '10 min stretch before bed'].map((name) => [name, true]),
  )

  // The next plan begins with an empty page.
  await open('/plans')
  await see('Fitness. Day 1 of 30')
  await see('Active (1)')
  await press('New plan')
  await press(/^Blank plan/)
  await page.getByLabel('Title', { exact: true }).and(page.locator('input[value=""]')).waitFor()

  // A habit may leave the plan on its own page, and come back.
  const [habit] = (await habits()) ?? []
  await open(`/habit/${habit?.id}`)
  await see('Part of a plan')
  await press(/^Change$/)
  await press(/^No plan$/)
  await see('Not in a plan yet')
  const linked = async () => (await habits())?.[0]?.plan_id ?? null
  await until(linked, (id) => id === null)
  await press('Add to a plan')
  await press(/^Thirty days of moving$/)
  await until(linked, (id) => id === plan?.id)

  // So does a new one, in its form.
  await open('/habits')
  await press('New habit')
  await write('Habit (e.g. Read 20 min)', 'Read')
  await press(/^Thirty days of moving$/)
  await press('Add habit')
  await press('Not now')
  await until(habits, (all) => all?.length === 4 && all.every(({ plan_id }) => plan_id === plan?.id))
})

journey("Today's steps of a plan are ticked on the plans' page and on Today", async (stage) => {
  const { page, person, open, see, press, offline, online } = stage
  await open('/plan-new')
  await press(/^60-day learning sprint/)
  await press('Track the daily items as habits')
  await stage.loseAnswer(/rpc\/create_plan/)
  await press('Create plan')
  await see("Couldn't create the plan. Check your connection and try again.")
  // It is there all the same, and no longer waits in the form.
  await open('/plan-new')
  await see('Start a new plan')
  await open('/plans')
  await see('Plan steps today')
  await see('0 of 2')
  const step = page.getByRole('checkbox', { name: '30 min of study / practice' })
  await offline()
  await step.click()
  await see("That tick didn't save. Check your connection and try again.")
  await see('0 of 2')
  await online()
  await step.click()
  await see('1 of 2')
  await see('1/124 tasks')
  const ticked = async () => (await person.client.from('plan_tasks').select('id').eq('is_done', true)).data?.length
  await until(ticked, (count) => count === 1)

  // On Today the next one is today's step, too: both places say at once that it is done.
  await open('/')
  await see('Overwhelmed')
  await scrollTo(page, page.getByText('Plan steps today'))
  const next = page.getByRole('checkbox', { name: 'Take one note summarising what you learned' })
  await next.nth(1).waitFor()
  const store = await holdRequests(stage, /rest\/v1\/plan_tasks/)
  await next.first().click()
  await see('2 of 2')
  store()
  await until(ticked, (count) => count === 2)
})

journey('Another plan is never written over one whose answer was lost', async (stage) => {
  const { page, person, open, see, press } = stage
  await open('/plan-new')
  await press(/^Mindful month/)
  await stage.loseAnswer(/rpc\/create_plan/)
  await press('Create plan')
  await see("Couldn't create the plan. Check your connection and try again.")
  // Whether it was made can't be read either, so its words still stand in the form.
  await page.route(/rest\/v1\/plans/, (route) => route.abort())
  await open('/plan-new')
  await see('Customize')
  await press('Back')
  await press(/^30-day writer/)
  await page.unroute(/rest\/v1\/plans/)
  await press('Create plan')
  await page.getByText('Customize').waitFor({ state: 'detached' })
  const { data: plans } = await person.client.from('plans').select('title').order('created_at')
  deepEqual(plans, [{ title: 'Mindful month' }, { title: '30-day writer' }])
})

journey('"Go to Today" on Plans leads to the tabs that are there', async ({ page, open, see, press }) => {
  await open('/')
  await page.getByRole('tab', { name: 'Journal' }).click()
  await see('Your journal starts here')
  await page.getByRole('button', { name: 'Open menu' }).last().click()
  await press(/^Plans/)
  await see('No active plans.')
  await page
    .getByRole('button', { name: /Today\. / })
    .last()
    .click()
  await press('Go to Today')
  await see("Today's page")
  await page.getByRole('tab', { name: 'Today', selected: true }).waitFor()
  deepEqual(await page.getByRole('tab', { name: 'Today', includeHidden: true }).count(), 1)
})
