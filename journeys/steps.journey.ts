import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { allowNotices, keeps, laid, until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const DAY_MS = 86_400_000

/** The coming Monday at ten. */
function monday(): Date {
  const at = new Date()
  at.setDate(at.getDate() + ((8 - at.getDay()) % 7 || 7))
  at.setHours(10, 0, 0, 0)
  return at
}

/** The day by this phone's clock, which may not be that in UTC. */
const localDay = (at: Date) => new Date(at.getTime() - at.getTimezoneOffset() * 60_000).toISOString().slice(0, 10)

journey(
  "A week's steps are planned, put off and done on Today, and the evening speaks of what is left",
  async (stage) => {
    const { page, person, open, see, press, write } = stage
    const now = monday()
    const start_date = localDay(now)
    const plan = { id: crypto.randomUUID(), title: 'Run', duration_days: 30, start_date }
    await person.client.rpc('create_plan', { _plan: plan })
    await page.clock.install({ time: now })
    await open('/')
    await page.evaluate(allowNotices)
    await page.reload()
    const evening = (words: string | null) =>
      until(
        async () => (await laid(page)).find(({ content }) => content.title === "Today's step")?.content.body ?? null,
        (body) => (words ? !!body?.includes(words) : body === null),
      )

    await press(/^Plan this week's steps$/)
    const sheet = page.getByRole('dialog')
    await write('A step for this week', 'Find the shoes')
    await sheet.getByRole('button', { name: 'Today' }).click()
    await press('Add another')
    await sheet.getByPlaceholder('Another small step').fill('Call the gym')
    await press('Save the week')
    await see('toward Run')
    await see('Find the shoes')
    await evening('Find the shoes')

    await press(/^Remind me$/)
    await sheet.getByRole('button', { name: 'Tomorrow' }).click()
    await page.getByLabel('A time, like 7:30').pressSequentially('12:15 am')
    await sheet.getByRole('button', { name: 'Remind me' }).click()
    await see(/^Set. A reminder tomorrow at (0:15|00:15|12:15 AM)/)
    await press(/^Close$/)

    await press('Not today')
    await see('Call the gym')
    await evening('Call the gym')
    await page.getByRole('checkbox', { name: 'Call the gym' }).click()
    await see('Done. That counts.')
    await evening(null)

    // The phone is left open over night.
    await page.clock.setSystemTime(now.getTime() + DAY_MS)
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await page.getByRole('checkbox', { name: 'Find the shoes', checked: false }).waitFor()
    await evening('Find the shoes')

    // Nobody is reminded of what is done.
    const reminders = (count: number) =>
      until(
        () => laid(page),
        (notices) =>
          notices.filter(({ at, content }) => content.title === 'To do' && at > now.getTime() + DAY_MS).length ===
          count,
      )
    await press(/^Remind me$/)
    await sheet.getByRole('button', { name: 'Tomorrow' }).click()
    await write('A time, like 7:30', '8:15')
    await sheet.getByRole('button', { name: 'Remind me' }).click()
    await press(/^Close$/)
    await reminders(1)
    // Nothing that was written before has its reminders laid anew any more.
    await atRest(page)
    await page.getByRole('checkbox', { name: 'Find the shoes' }).click()
    await reminders(0)
  },
)

/** A team goal with a task for today that is the person's. */
async function giveTask({ id: user_id, client }: Stage['person']) {
  const day = new Date()
  const due_date = localDay(day)
  const [vision_id, id] = [crypto.randomUUID(), crypto.randomUUID()]
  await client.from('team_visions').insert({ id: vision_id, title: 'Swim' })
  await client.from('team_tasks').insert({ id, vision_id, title: 'Book the pool', status: 'in_progress', due_date })
  await client.from('team_task_assignees').insert({ task_id: id, user_id })
  const becomes = (status: string) =>
    until(
      async () => (await client.from('team_tasks').select('status').eq('id', id).single()).data?.status,
      (now) => now === status,
    )
  return { goal: vision_id, becomes }
}

journey("A team's task that is due is today's step, and is what it was when the tick is taken back", async (stage) => {
  const { page, person, open, see } = stage
  const { becomes } = await giveTask(person)
  await open('/')
  const step = page.getByRole('checkbox', { name: 'Book the pool' }).first()
  await step.click()
  await see('Done. That counts.')
  await becomes('done')
  await until(() => keeps(page, 'wendlow:todays-step:'), Boolean)
  await page.reload()
  await see('Done. That counts.')
  await step.click()
  await becomes('in_progress')
})

journey("A team's task becomes a step of the week, and is finished on the board with it", async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { goal, becomes } = await giveTask(person)
  await open(`/team/${goal}`)
  await press('Plan this week')
  await press(/^Add: Given to you in Swim: Book the pool/)
  await press('Save the week')
  await page.getByRole('checkbox', { name: 'Book the pool' }).first().click()
  await press('Yes, move it to Done')
  await becomes('done')
  await page.getByRole('checkbox', { name: 'Book the pool' }).first().click()
  await press('Yes, open it again')
  await becomes('not_started')

  // Words of one's own don't tell which task it was.
  await press('Change this week')
  await write('A step for this week', 'Call my sister')
  await press('Save the week')
  await page.getByRole('checkbox', { name: 'Call my sister' }).first().click()
  await see('Also move “Book the pool” to Done on the board?')
})

journey("What is written on the last evening of a week isn't lost at midnight", async (stage) => {
  const { page, person, open, see, press, write } = stage
  const late = monday()
  late.setHours(-1, 58)
  const id = crypto.randomUUID()
  const start_date = localDay(new Date(late.getTime() - 3 * DAY_MS))
  await person.client.rpc('create_plan', { _plan: { id, title: 'Run', duration_days: 30, start_date } })
  await page.clock.install({ time: late })
  await open(`/plan/${id}`)
  await press('Plan this week')
  await write('A step for this week', 'Find the shoes')
  await page.clock.setSystemTime(late.getTime() + 4 * 60_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Day 5 of 30')
  await press('Save the week')
  await press('Plan this week')
  await press('Add: Still open from last week: Find the shoes')
  await press('Save the week')
  await see('Change this week')
})

journey('Steps toward two plans are written on one sheet and saved together', async (stage) => {
  const { page, person, open, see, press, write } = stage
  for (const title of ['Run', 'Read']) {
    const plan = { id: crypto.randomUUID(), title, duration_days: 30, start_date: localDay(new Date()) }
    await person.client.rpc('create_plan', { _plan: plan })
  }
  await open('/plans')
  await press('Plan this week')
  const sheet = page.getByRole('dialog')
  await sheet.getByText('Run', { exact: true }).click()
  await write('A step for this week', 'Find the shoes')
  await sheet.getByText('Read', { exact: true }).click()
  await write('A step for this week', 'Choose a book')
  await press('Save the week')
  await see('Find the shoes')
  await see('Choose a book')

  // What couldn't be saved keeps the sheet open. What is written there next is a step of its own.
  await press('Plan another step')
  await sheet.getByText('Run', { exact: true }).click()
  await write('A step for this week', '')
  await sheet.getByText('Read', { exact: true }).click()
  const another = sheet.getByPlaceholder('Another small step').last()
  await another.fill('Find my glasses')
  await press('Save the week')
  await see('Toward Run: A step needs a few words, or let it go.')
  await another.fill('Read ten pages')
  await sheet.getByText('Run', { exact: true }).click()
  await write('A step for this week', 'Find the shoes')
  await press('Save the week')
  await sheet.waitFor({ state: 'detached' })

  // What was cancelled isn't saved with the next plan's steps. It waits on its own plan's sheet.
  await press('Plan another step')
  await sheet.getByText('Run', { exact: true }).click()
  await press('Let this one go')
  await sheet.getByText('Read', { exact: true }).click()
  await press('Cancel')
  await press('Plan another step')
  await press('Save the week')
  await sheet.waitFor({ state: 'detached' })
  const { data } = await person.client.from('week_steps').select('body').is('let_go_on', null).order('body')
  deepEqual(
    data?.map(({ body }) => body),
    ['Choose a book', 'Find my glasses', 'Find the shoes', 'Read ten pages'],
  )
  await press('Plan another step')
  await sheet.getByText('Run', { exact: true }).click()
  await see('Letting go: Find the shoes')
})
