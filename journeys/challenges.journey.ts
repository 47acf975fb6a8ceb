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
  await press('Save')
  await see('You showed up on 1 day.')

  await bo.open(`/circle/${made.data?.id}`)
  await bo.press('Join Everyone writes 20 of 30 days')
  await bo.press(/^Cheer .* on$/)
  await bo.see('Cheered')
  await page.reload()
  await see('Bo cheered you on today.')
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
  await press('Log today')
  await write('Amount in km', '12,25')
  await page.clock.setSystemTime(Date.now() + DAY_MS)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await press('Save')
  await see('You added 12.3 km over 1 day.')
  const stored = await person.client.from('challenge_logs').select('local_date, amount')
  if (JSON.stringify(stored.data) !== JSON.stringify([{ local_date: day(0), amount: 12.25 }])) {
    throw new Error(`Stored was ${JSON.stringify(stored.data)}`)
  }
})
