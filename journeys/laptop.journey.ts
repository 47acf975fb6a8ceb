import assert from 'node:assert/strict'
import type { Page } from 'playwright-core'
import { settled } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { laptopJourney } from './stage.ts'

/** How far down one has scrolled. */
const wayDown = (page: Page) =>
  page.evaluate(() => Math.max(...[...document.querySelectorAll('*')].map((one) => one.scrollTop)))

laptopJourney('On a laptop a page keeps its width, and Back closes what lies over it', async (stage) => {
  const { page, open, see, press, write } = stage
  await open('/journal')
  await press(/^Today$/)
  await press('I feel Calm')
  await settled(page)
  const frame = await page.locator('#root').boundingBox()
  assert.deepEqual([frame?.x, frame?.width], [380, 680])
  await page.mouse.move(60, 500)
  await page.mouse.wheel(0, 200)
  await until(
    () => wayDown(page),
    (way) => way > 0,
  )

  const note = page.getByLabel('A note, if you like')
  for (const close of [() => back(stage), () => page.keyboard.press('Escape')]) {
    await press('Add more')
    await note.fill('By the river')
    await close()
    await note.waitFor({ state: 'detached' })
  }
  await see(/Checked in at/)

  // Nothing holds the first page of a tab: the browser asks before the answers are lost.
  await open('/onboarding')
  await write('Pen name', 'Night Owl')
  await press('The moon mark')
  const asked = page.waitForEvent('dialog')
  const left = open('/')
  const question = await asked
  assert.equal(question.type(), 'beforeunload')
  await question.accept()
  await left
})

laptopJourney('With a keyboard of its own one goes through the menu and writes line after line', async (stage) => {
  const { page, person, open, see, press } = stage
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  // Nobody has clicked into the page yet.
  await open('/settings')
  await settled(page)
  for (const [key, isThere] of [
    ['Space', (way: number) => way > 0],
    ['Shift+Space', (way: number) => way === 0],
  ] as const) {
    await page.keyboard.press(key)
    await until(() => wayDown(page), isThere)
  }
  await page.keyboard.press('Tab')
  assert.equal(await focused(), 'Back')

  await open('/')
  await settled(page)
  const menu = page.getByText('Hold a row to pin it to the top')
  for (const close of [() => page.keyboard.press('Escape'), () => page.mouse.click(60, 500)]) {
    await page.getByRole('button', { name: 'Open menu' }).focus()
    await page.keyboard.press('Enter')
    await menu.waitFor()
    await until(
      () => page.evaluate(() => document.activeElement !== document.body),
      (isIn) => isIn,
    )
    await page.keyboard.press('Tab')
    assert.match((await page.evaluate(() => document.activeElement?.textContent)) ?? '', /profile$/)
    await close()
    await until(focused, (name) => name === 'Open menu')
  }

  // A question gives the focus back as well.
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await open(`/circle/${circle?.id}`)
  await page.getByRole('button', { name: 'Rename the circle' }).focus()
  await page.keyboard.press('Enter')
  await until(focused, (name) => name === 'Circle name')
  await page.keyboard.press('Escape')
  await until(focused, (name) => name === 'Rename the circle')

  await open('/todo')
  await page.getByPlaceholder('What needs doing?').click()
  for (const line of ['Buy oats', 'Call the dentist']) {
    await page.keyboard.type(line)
    await page.keyboard.press('Enter')
    await see(line)
  }

  // A page that opens as a sheet is no wider than the others.
  await open('/food')
  await press('Add food')
  const { x = 0, width = 0 } = (await page.getByPlaceholder('What did you eat?').boundingBox()) ?? {}
  assert.ok(x > 380 && x + width < 1060)
})

laptopJourney('With a mouse the words of a chat are selected, and Enter sends', async (stage) => {
  const { page, person, open, see } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const content = 'Shall we meet for tea at five?'
  await person.client.from('circle_messages').insert({ circle_id: circle?.id, user_id: person.id, content })
  await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
  await settled(page)
  const said = page.getByText(content).last()
  const { x = 0, y = 0, width = 0, height = 0 } = (await said.boundingBox()) ?? {}
  const selected = () => page.evaluate(() => getSelection()?.toString().trim())
  const line = y + height / 2

  await page.mouse.move(x + 1, line)
  await page.mouse.down()
  await page.mouse.move(x + width - 1, line, { steps: 9 })
  await page.mouse.up()
  assert.equal(await selected(), content)
  // There the browser's own menu comes, with its "Copy".
  await page.mouse.click(x + 30, line, { button: 'right' })
  await page.waitForTimeout(300)
  assert.equal(await page.getByText('Replying to yourself').or(page.getByRole('dialog')).count(), 0)
  await page.mouse.click(x - 60, line)
  await page.mouse.dblclick(x + 10, line)
  assert.equal(await selected(), 'Shall')
  await page.waitForTimeout(300)
  assert.equal(await page.getByRole('button', { name: /❤️/ }).count(), 0)
  await page.mouse.click(x - 60, line)
  await page.mouse.click(x + 30, line, { button: 'right' })
  await see('Tap the amber plus for every emoji')
  await page.keyboard.press('Escape')

  await page.getByPlaceholder(/^Message #/).click()
  await page.keyboard.type('At six')
  await page.keyboard.press('Shift+Enter')
  await page.keyboard.type('by the river')
  await page.keyboard.press('Enter')
  // There is nothing to send any more.
  await page.keyboard.press('Enter')
  const stored = async () => (await person.client.from('circle_messages').select('content').order('created_at')).data
  await until(stored, (rows) => rows?.length === 2)
  assert.equal((await stored())?.[1]?.content, 'At six\nby the river')

  // While that is on its way, Enter leaves the next one whole, wherever the caret is.
  const letGo = await holdRequests(stage, /rest\/v1\/circle_messages/)
  await page.keyboard.type('Or seven')
  await page.keyboard.press('Enter')
  await page.keyboard.type('See you tomorow')
  for (const key of ['ArrowLeft', 'ArrowLeft', 'r', 'Enter']) await page.keyboard.press(key)
  letGo()
  await until(stored, (rows) => rows?.length === 4)
  assert.equal((await stored())?.[3]?.content, 'See you tomorrow')
})

laptopJourney('What is entered in another channel while words are on their way goes there', async (stage) => {
  const { page, person, open, press, see } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const { data: plans } = await person.client.rpc('create_circle_channel', { _circle: circle?.id, _name: 'plans' })
  await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
  for (const channel of ['#plans', '#general']) {
    await press(channel)
    await see('Say hi 👋')
    await settled(page)
  }
  const letGo = await holdRequests(stage, /rest\/v1\/circle_messages/)
  const enter = async (field: string, words: string) => {
    await page.getByPlaceholder(field).click()
    await page.keyboard.type(words)
    await page.keyboard.press('Enter')
    await see(words)
  }
  await enter('Message #general…', 'Hello all')
  await press('#plans')
  await enter('Message #plans…', 'Saturday at nine?')
  letGo()
  const stored = async () =>
    (await person.client.from('circle_messages').select('content, channel_id').order('created_at')).data
  const rows = await until(stored, (rows) => rows?.length === 2)
  assert.deepEqual(rows?.[1], { content: 'Saturday at nine?', channel_id: plans })
})

laptopJourney(
  'What came due in a tab that nobody saw is told when they come back',
  async ({ page, open, see, keep }) => {
    const notice = (title: string, at: number) => {
      const identifier = title.toLowerCase()
      return [
        `wendlow.browser.notice:${identifier}`,
        JSON.stringify({ identifier, at, content: { title, body: '' } }),
      ] as const
    }
    await page.addInitScript(() => Object.defineProperty(document, 'hidden', { get: () => !('seen' in window) }))
    await keep(Object.fromEntries([notice('Tea', 1), notice('Milk', 2), notice('Bread', 3)]))
    await open('/')
    await settled(page)
    assert.equal(await page.getByRole('alert').count(), 0)
    await page.evaluate(() => {
      Object.assign(window, { seen: true })
      document.dispatchEvent(new Event('visibilitychange'))
    })
    await see('Tea')
    const places = await page.getByRole('alert').evaluateAll((all) => all.map((one) => one.getBoundingClientRect()))
    assert.equal(places.length, 3)
    for (const [at, { top }] of places.entries()) assert.ok(at === 0 || top >= (places[at - 1]?.bottom ?? 0))
  },
)

laptopJourney(
  'Lines that are entered while the one before is on its way are each sent',
  async ({ page, person, open, press }) => {
    const { data: circle } = await person.client
      .rpc('create_circle_v2', { circle_name: 'Crew' })
      .single<{ id: string }>()
    await page.route('**/rest/v1/**', async (route) => {
      await new Promise((done) => setTimeout(done, route.request().method() === 'POST' ? 450 : 0))
      await route.continue()
    })
    const enter = async (...lines: string[]) => {
      for (const line of lines) {
        await page.keyboard.type(line, { delay: 95 })
        await page.keyboard.press('Enter')
      }
    }
    await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
    await page.getByPlaceholder(/^Message/).click()
    await enter('hey', 'ok', 'yes', 'no')
    const said = async () =>
      (
        await person.client
          .from('circle_messages')
          .select('content')
          .eq('circle_id', circle?.id ?? '')
          .order('created_at')
      ).data?.map(({ content }) => content)
    await until(said, (now) => now?.includes('no') === true || (now?.length ?? 0) >= 4)
    assert.deepEqual(await said(), ['hey', 'ok', 'yes', 'no'])
    assert.equal(await page.getByPlaceholder(/^Message/).inputValue(), '')

    const username = `tea_${person.id.slice(0, 8)}_bot`
    await person.client.rpc('create_bot', { _username: username, _name: 'Tea time', _description: 'Asks about tea.' })
    const { data: bot } = await person.client.rpc('bot_open_chat', { _username: username })
    await open(`/bot/${bot}`)
    await page.getByPlaceholder('Write to the bot').click()
    await enter('ham', 'egg', 'pie')
    const told = async () =>
      (await person.client.from('bot_messages').select('body').eq('chat_id', bot).order('created_at')).data
    await until(told, (now) => (now?.length ?? 0) >= 3)
    assert.deepEqual(
      (await told())?.map(({ body }) => body),
      ['ham', 'egg', 'pie'],
    )

    await open('/todo')
    const line = page.getByPlaceholder('What needs doing?')
    await line.click()
    await enter('ham', 'egg', 'pie', 'ask Noor')
    // The caret stays in the middle of the next one while they are stored.
    await page.keyboard.type('ta')
    await page.keyboard.press('ArrowLeft')
    const titles = async () =>
      (await person.client.from('todos').select('title').order('title')).data?.map(({ title }) => title)
    await until(titles, (now) => (now?.length ?? 0) >= 4)
    assert.deepEqual(await titles(), ['ask Noor', 'egg', 'ham', 'pie'])
    await page.waitForTimeout(600)
    await page.keyboard.type('e')
    assert.equal(await line.inputValue(), 'tea')

    const [plan, goal, task] = [crypto.randomUUID(), crypto.randomUUID(), crypto.randomUUID()]
    const start_date = new Date().toLocaleDateString('sv')
    await person.client.rpc('create_plan', {
      _plan: { id: plan, title: 'Out', duration_days: 3, start_date },
      _tasks: [{ day_number: 1, task_text: 'Walk' }],
    })
    await person.client.from('team_visions').insert({ id: goal, title: 'Learn to swim', category: 'friends' })
    await person.client.from('team_tasks').insert({ id: task, vision_id: goal, title: 'Pool' })
    for (const [path, opens, field, table, words] of [
      [`/plan/${plan}`, 'Add a daily habit to this plan', 'e.g. Walk 20 minutes', 'habits', ['nap', 'run']],
      [`/team/${goal}`, 'Add a task to To do', 'Task title', 'team_tasks', ['cap', 'map']],
      [`/team/task/${task}`, null, 'Add a subtask', 'team_tasks', ['bag', 'tea']],
    ] as const) {
      await open(path)
      if (opens) await press(opens)
      await page.getByPlaceholder(field).click()
      await enter(...words)
      const column = table === 'habits' ? 'name' : 'title'
      const added = async () =>
        (await person.client.from(table).select('*').in(column, words)).data?.map((row) => row[column]).sort()
      await until(added, (now) => now?.join() === words.join())
      // It stays open for the next one.
      await page.waitForTimeout(600)
      await page.keyboard.type('oat')
      assert.equal(await page.getByPlaceholder(field).inputValue(), 'oat')
    }
  },
)
