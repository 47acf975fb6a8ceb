import { equal } from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { allowNotices, laid, type Notice, until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

journey('A writing reminder is turned on, comes due, and opens the page', async ({ page, open, see, press }) => {
  await page.clock.install()
  await open('/settings')
  await press('Daily writing reminder')
  await press("Don't allow")
  await see('Notifications are off for Wendlow in your phone settings.')
  equal((await laid(page)).length, 0)

  await page.evaluate(allowNotices)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText(/^Notifications are off/).waitFor({ state: 'hidden' })
  await press('Daily writing reminder')
  await page.getByRole('group', { name: 'Remind me at' }).getByRole('button', { name: '11 PM' }).click()
  await see(/That is inside quiet hours, so it comes at 21:30/)
  await press(/^Quiet hours$/)
  await see('Nudges may come at any hour.')

  // The weekly review reminds as well.
  const toWrite = async () => (await laid(page)).filter(({ content }) => content.title === 'Wendlow')
  const isLaid = (notices: Notice[]) =>
    notices.length === 5 && notices.every(({ at }) => new Date(at).getHours() === 23)
  const [next] = await until(toWrite, isLaid)
  // Yesterday's page isn't the one to write on.
  const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))
  await open(`/diary?date=${yesterday}`)
  // Else it comes due before the app has begun to look for it.
  await see('How are you feeling?')
  await page.clock.fastForward((next?.at ?? 0) - Date.now() + 1000)
  await press(next?.content.body ?? '')
  await page.waitForURL('**/diary')

  await open('/settings')
  await press('Daily writing reminder')
  await until(toWrite, (notices) => notices.length === 0)
})

journey('Reminders end with the sign-in, however that ended', async (stage) => {
  const { open, see, page, person } = stage
  await open('/')
  await page.evaluate(allowNotices)
  const soon = new Date(Date.now() + 9 * 86_400_000)
  const birthday = { birthday_day: soon.getDate(), birthday_month: soon.getMonth() + 1, birthday_remind: 'day_of' }
  await operate(
    `insert into friend_pages (owner_id, name, birthday_day, birthday_month, birthday_remind) values ($1, 'Sara', $2, $3, $4)`,
    [person.id, ...Object.values(birthday)],
    urlOf(stage),
  )
  await page.reload()
  await until(
    () => laid(page),
    (notices) => notices.some(({ content }) => content.title === "It's Sara's birthday"),
  )
  await operate('delete from auth.sessions where user_id = $1', [person.id], urlOf(stage))
  await page.reload()
  await see('Welcome to Wendlow')
  await until(
    () => laid(page),
    (notices) => notices.length === 0,
  )
})

journey('What others did is told, leads there, and is read once', async (stage) => {
  const { open, see, press, page } = stage
  await open('/notifications')
  await see("You're all caught up")

  const sara = await stage.another('Sara')
  await tell(stage, sara, 'team_task_completed', { url: '/habits' })
  await tell(stage, sara, 'post_liked', { entry_id: 'a-page', preview: 'A long walk' })
  await page.reload()
  await see('2 unread')
  await press(/reacted to your entry/)
  await see("This page isn't here anymore")
  await page.goBack()
  await see('1 unread')
  await press(/sent you a notification/)
  await see('No habits yet')
  await page.goBack()
  await see(/reacted to your entry/)
  await page.getByText('unread').waitFor({ state: 'detached' })

  await tell(stage, sara, 'team_task_completed', { url: '/habits' })
  await page.reload()
  await see('1 unread')
  // The second tap of a double tap opens none of them.
  const meets = await page.getByText('Mark all read').evaluate(async (label: HTMLElement) => {
    const { x, y } = label.getBoundingClientRect()
    label.click()
    await new Promise((done) => setTimeout(done, 400))
    return document.elementFromPoint(x + 9, y + 9)?.textContent
  })
  equal(meets, 'Mark all read')
  await page.getByText('unread').waitFor({ state: 'detached' })
})

/** The server writes notices itself, when something happens. */
async function tell(stage: Stage, by: Stage, type: string, metadata: object) {
  const values = [stage.person.id, by.person.id, type, metadata]
  await operate('select notify($1, $2, $3, _metadata => $4)', values, urlOf(stage))
}

const urlOf = ({ person }: Stage) => (person.client as unknown as { supabaseUrl: string }).supabaseUrl

journey(
  'A page that a notice opens lies over an open sheet, which then is there again with its words',
  async (stage) => {
    const { page, keep, open, see, press, write } = stage
    const at = Date.now() + 600_000
    const notice = (identifier: string) => {
      const content = { title: `Buy ${identifier}`, body: 'Now', data: { url: '/todo' }, sticky: true }
      return { [`wendlow.browser.notice:${identifier}`]: JSON.stringify({ identifier, content, at }) }
    }
    await keep({ ...notice('milk'), ...notice('bread') })
    await page.clock.install()
    await open('/library')
    await press(/^Add$/)
    const field = page.getByRole('dialog').getByRole('textbox').first()
    await field.fill('Ferns')
    await page.clock.fastForward(600_000)
    await page.getByRole('alert').getByText('Buy milk').click()
    await page.getByRole('dialog').waitFor({ state: 'hidden' })
    // The second one finds its page open: one way back is enough.
    await page.getByRole('alert').getByText('Buy bread').click()
    await write('What needs doing?', 'Milk')
    await page.goBack()
    await field.waitFor()
    equal(await field.inputValue(), 'Ferns')
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await see('Library')
  },
)

journey('A reminder that is set without a connection is laid once that is back', async (stage) => {
  const { page, person, open, press, offline, online } = stage
  const { data } = await person.client.from('habits').insert({ name: 'Read' }).select('id').single()
  await open('/settings')
  await page.evaluate(allowNotices)
  await open(`/habit/${data?.id}`)
  // What the start owes is laid: it would bring this one, too.
  await until(
    () => laid(page),
    ({ length }) => length > 0,
  )
  await press('Remind me daily')
  await offline()
  await press(/^(21:00|9:00 PM)$/)
  await press('Change')
  const ofHabit = async () => (await laid(page)).filter(({ content }) => content.title === 'Read')
  equal((await ofHabit()).length, 0)
  await online()
  await until(ofHabit, ({ length }) => length > 5)
})

journey("Whoever leaves a circle isn't asked to keep it going that evening", async (stage) => {
  const { page, person, keep, open, press } = stage
  const ben = await stage.another('Ben')
  const made = person.client.rpc('create_circle_v2', { circle_name: 'Crew' })
  const { data: circle } = await made.single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: circle?.join_code })
  const joined = `update circle_members set joined_at = now() - interval '9 days' where circle_id = $1`
  await operate(joined, [circle?.id], urlOf(stage))
  const habits = person.client.from('circle_habits').insert({ circle_id: circle?.id, name: 'Evening walk' })
  const habit_id = (await habits.select('id').single()).data?.id
  const days = [0, 1, 2].map((ago) => ({
    habit_id,
    local_date: new Date(Date.now() - ago * 86_400_000).toLocaleDateString('sv'),
  }))
  for (const { client } of [person, ben.person]) await client.from('circle_habit_checkins').insert(days)
  // Midnight is tomorrow at any time of day.
  await keep({ 'wendlow:accountability:hour': '0' })
  await open(`/circle/${circle?.id}`)
  await page.evaluate(allowNotices)
  await page.reload()
  const ofCircle = async () => (await laid(page)).filter(({ content }) => content.title === 'Evening walk')
  await until(ofCircle, ({ length }) => length === 1)
  await press('Leave circle')
  await press(/^Leave$/)
  await until(ofCircle, ({ length }) => length === 0)
})

journey("Nobody is asked to write to a plan's owner whom they have blocked since", async (stage) => {
  const { page, person, open, press } = stage
  const ann = await stage.another('Ann')
  const made = ann.person.client.rpc('create_circle_v2', { circle_name: 'Crew' })
  const { data: circle } = await made.single<{ id: string; join_code: string }>()
  await person.client.rpc('join_circle', { code: circle?.join_code })
  const start_date = new Date(Date.now() - 5 * 86_400_000).toLocaleDateString('sv')
  const _plan = { id: crypto.randomUUID(), title: 'Run', duration_days: 30, start_date }
  await ann.person.client.rpc('create_plan', { _plan, _tasks: [{ day_number: 1, task_text: 'Run' }], _habits: [] })
  await ann.person.client.rpc('invite_plan_buddy', { _plan: _plan.id, _buddy: person.id })
  await person.client.rpc('answer_plan_buddy', { _plan: _plan.id, _accept: true })
  await page.clock.install({ time: new Date().setHours(12, 0, 0, 0) })
  const named = ann.person.client.from('users').select('username').eq('id', ann.person.id)
  await open(`/u/${(await named.single()).data?.username}`)
  await page.evaluate(allowNotices)
  await page.reload()
  const ofAnn = async () => (await laid(page)).filter(({ content }) => content.title === "Ann's Run")
  await until(ofAnn, ({ length }) => length === 1)
  await press('Block')
  await page.getByRole('dialog').getByRole('button', { name: 'Block' }).click()
  await until(ofAnn, ({ length }) => length === 0)
})
