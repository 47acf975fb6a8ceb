import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

const DAY_MS = 86_400_000

journey('A circle fills one bar: one starts it, the other joins and cheers them on', async (stage) => {
  const { person, page, open, see, press } = stage
  const made = await person.client
    .rpc('create_circle_v2', { circle_name: 'Writers' })
    .single<{ id: string; join_code: string }>()
  const bo = await stage.another('Bo')
  await bo.person.client.rpc('join_circle', { code: made.data?.join_code })

  await open(`/circle/${made.data?.id}`)
  await press('Start a challenge')
  await press('Everyone writes 20 of 30 days')
  // Twenty days for each of the two.
  await page.getByLabel('Days together').and(page.locator('[value="40"]')).waitFor()
  await press('Start the challenge')
  await see('Nobody has logged yet today.')
  await press('Log today')
  // It counts before the board is read anew.
  const letRead = await holdRequests(stage, /rpc\/challenge_board/)
  await press('Save')
  await see('You showed up on 1 day.')
  const me = page.getByText('You', { exact: true })
  await me.waitFor()
  await press("Change today's log")
  await press('Take it back')
  await page.getByText('Take it back').last().click()
  await see('Nobody has logged yet today.')
  await press('Log today')
  await press('Save')
  await me.waitFor()
  letRead()

  await bo.open(`/circle/${made.data?.id}`)
  await bo.press('Join Everyone writes 20 of 30 days')
  await bo.press(/^Cheer .* on$/)
  await bo.see('Cheered')
  await page.reload()
  await see('Bo cheered you on today.')
})

journey('Three fill one bar: one stays off the list, and one who is removed neither logs nor looks', async (ann) => {
  const made = await ann.person.client
    .rpc('create_circle_v2', { circle_name: 'Writers' })
    .single<{ id: string; join_code: string }>()
  const circle = made.data
  const [bo, cy] = await Promise.all([ann.another('Bo'), ann.another('Cy')])
  for (const { person } of [bo, cy]) await person.client.rpc('join_circle', { code: circle?.join_code })
  const day = (later: number) => new Date(Date.now() + later * DAY_MS).toISOString().slice(0, 10)
  const days = { starts_on: day(-1), ends_on: day(5) }
  const { data: challenge } = await ann.person.client
    .from('challenges')
    .insert({ circle_id: circle?.id, created_by: ann.person.id, title: 'Write', kind: 'days', target: 20, ...days })
    .select('id')
    .single()
  const path = `/challenge/${challenge?.id}`

  await cy.open(path)
  await cy.press('Keep me off Here today')
  for (const who of [bo, cy]) {
    if (who === bo) await bo.open(path)
    await who.press('Join this challenge')
  }
  for (const who of [ann, bo, cy]) {
    if (who === ann) await ann.open(path)
    await who.press('Log today')
    await who.press('Save')
    await who.see('You showed up on 1 day.')
  }
  const isOff = cy.page.getByText('You are kept off this list. Your logs still count.')
  await isOff.waitFor()
  // Of two presses the last one counts, also before the first is saved.
  const save = await holdRequests(cy, /challenge_members\?/)
  await cy.press('Keep me off Here today')
  await isOff.waitFor({ state: 'detached' })
  await cy.page.waitForTimeout(500)
  await cy.press('Keep me off Here today')
  await isOff.waitFor()
  save()
  await atRest(cy.page)
  await isOff.waitFor()
  await cy.press('Leave this challenge')
  await cy.press(/^Leave$/)
  await cy.press('Join again')
  await isOff.waitFor()
  await ann.page.reload()
  await ann.page.getByLabel('3', { exact: true }).waitFor()
  await ann.see('Bo')
  const cheers = await ann.page.getByRole('button', { name: /^Cheer .* on$/ }).allTextContents()
  if (cheers.length !== 1) throw new Error(`${cheers.length} people could be cheered on`)

  await ann.open(`/circle/${circle?.id}`)
  await ann.press('Remove Bo')
  await ann.press(/^Remove$/)
  // His page still stands open.
  await bo.press("Change today's log")
  await bo.write('A note, if you like', 'Late, but done')
  await bo.press('Save')
  await bo.see(/no longer yours to change/)
  await bo.page.reload()
  await bo.see("This challenge isn't here")
  await cy.page.reload()
  await cy.page.getByLabel('3', { exact: true }).waitFor()
})

journey('An amount stays as it was typed, and belongs to the day on which it was begun', async (stage) => {
  const { person, page, open, see, press, write } = stage
  const day = (later: number) => new Date(Date.now() + later * DAY_MS).toISOString().slice(0, 10)
  const days = { starts_on: day(-1), ends_on: day(5) }
  const { data } = await person.client
    .from('challenges')
    .insert({ created_by: person.id, title: 'Walk', kind: 'amount', unit: 'km', target: 100, ...days })
    .select('id')
    .single()
  await open(`/challenge/${data?.id}`)
  await see('Nothing logged yet.')
  // Meanwhile another phone logs the day: what was written there is there to change, and not lost.
  const elsewhere = { challenge_id: data?.id, local_date: day(0), amount: 3.5, note: 'By the river' }
  await person.client.from('challenge_logs').insert(elsewhere)
  await press('Log today')
  await page.getByLabel('Amount in km').and(page.locator('[value="3.5"]')).waitFor()
  await write('Amount in km', '12,25')
  await page.clock.setSystemTime(Date.now() + DAY_MS)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await press('Save change')
  await see('You added 12.3 km over 1 day.')
  const stored = await person.client.from('challenge_logs').select('local_date, amount, note')
  if (JSON.stringify(stored.data) !== JSON.stringify([{ local_date: day(0), amount: 12.25, note: 'By the river' }])) {
    throw new Error(`Stored was ${JSON.stringify(stored.data)}`)
  }
})

journey('A challenge that was started, though its answer got lost, goes on beside the next one', async (stage) => {
  const { person, page, open, see, press } = stage
  await open('/plans')
  await press('Start a challenge')
  await press('Walk 100 km')
  const starting = '**/rest/v1/challenges*'
  await page.route(starting, async (route) => {
    if (route.request().method() === 'GET') return route.continue()
    await route.fetch()
    await route.abort()
  })
  await press('Start the challenge')
  await see("Couldn't start it. Check your connection and try again.")
  await page.unroute(starting)

  await open('/plans')
  await see('0 of 100 km, 29 days left')
  await press('Start a challenge')
  await page.getByLabel('Name', { exact: true }).and(page.locator('[value=""]')).waitFor()
  await press('Read 300 pages')
  await press('Start the challenge')
  await see('of 300 pages')
  const { data } = await person.client.from('challenges').select('title, archived_at').order('title')
  const running = [
    { title: 'Read 300 pages', archived_at: null },
    { title: 'Walk 100 km', archived_at: null },
  ]
  if (JSON.stringify(data) !== JSON.stringify(running)) throw new Error(`Stored was ${JSON.stringify(data)}`)
})

journey('A challenge for a circle starts only once the circle stands on its form again', async (stage) => {
  const { person, page, open, see, press } = stage
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Writers' })
    .single<{ id: string }>()
  await open('/plans')
  await press('Start a challenge')
  await press(/^Writers$/)
  await press('Read 1,000 pages together')
  await untilKept(page, 'Read 1,000 pages together')

  const letRead = await holdRequests(stage, /rpc\/circles_today/)
  await open('/plans')
  await press('Start a challenge')
  const start = page.getByRole('button', { name: 'Start the challenge' })
  await page.getByLabel('Name', { exact: true }).and(page.locator('[value="Read 1,000 pages together"]')).waitFor()
  await start.and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
  letRead()
  await page.getByRole('button', { name: 'Writers', exact: true }).and(page.locator('[aria-pressed=true]')).waitFor()
  await start.click()
  await see('of 1,000 pages')
  const { data } = await person.client.from('challenges').select('circle_id')
  if (data?.length !== 1 || data[0]?.circle_id !== circle?.id) throw new Error(`Stored was ${JSON.stringify(data)}`)
})
