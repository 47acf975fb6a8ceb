import { deepEqual } from 'node:assert/strict'
import type { Route } from 'playwright-core'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('A typed line becomes two things, each saved by its own tap and taken back again', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  await person.client.from('money_prefs').insert({ currency: 'PKR' })
  const stored = async () => {
    const [money, workouts] = await Promise.all([
      person.client.from('money_entries').select('amount_minor, category, local_date'),
      person.client.from('activity_sessions').select('kind, duration_s, local_date'),
    ])
    return [...(money.data ?? []), ...(workouts.data ?? [])]
  }
  const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))

  await open('/logbook')
  await write('spent 500 on lunch', 'kal petrol 3000 aur gym 1 ghanta')
  await press('Send')
  await see('I found 2 things. Tap Save on the ones that are right.')
  await see('Rs 3,000 · 🚗 Getting around · yesterday')
  for (const place of [0, 0]) await page.getByText('Yesterday?').nth(place).click()

  const save = page.getByRole('button', { name: 'Save', exact: true })
  await save.last().click()
  await see('Saved with your workouts.')
  // The answer of the first try gets lost: pressed again, it is one entry.
  await loseAnswer(/rest\/v1\/money_entries/)
  await save.click()
  await see('Your line is still here; try again.')
  await save.click()
  await see('Saved in Money.')
  const workout = { kind: 'gym', duration_s: 3600, local_date: yesterday }
  deepEqual(await stored(), [{ amount_minor: 300000, category: 'transport', local_date: yesterday }, workout])

  // The one that was saved last goes, though it stands above the other.
  await write('spent 500 on lunch', '/undo')
  await press('Send')
  await see('Taken back. Nothing is saved.')
  deepEqual(await stored(), [workout])
  await page.getByRole('button', { name: 'Undo', exact: true }).click()
  await until(stored, (rows) => rows.length === 0)

  // Stored though its answer was lost: what is let go then is not saved, as its card says.
  await write('spent 500 on lunch', 'dinner 900')
  await press('Send')
  await see('Rs 900 · 🍽️ Eating out · today')
  await loseAnswer(/rest\/v1\/money_entries/)
  await save.last().click()
  await see('Your line is still here; try again.')
  await press('Ignore')
  await see('Not saved.')
  deepEqual(await stored(), [])
})

journey('Of two workouts one is taken back: the other one still counts for the circle', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { client } = person
  const { data: crew } = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await client.rpc('set_circle_kind', { _circle_id: crew?.id, _kind: 'fitness' })
  await client.from('circle_habits').insert({ circle_id: crew?.id, name: 'Move', source: 'workout' })
  const ticks = async () => (await client.from('circle_habit_checkins').select('habit_id')).data ?? []

  await open('/logbook')
  for (const line of ['gym 45 min', 'ran 5k in 30 min']) {
    await write('spent 500 on lunch', line)
    await press('Send')
    await press(/^Save$/)
    await page.getByRole('button', { name: 'Save', exact: true }).waitFor({ state: 'detached' })
    if (line.startsWith('gym')) await press('Yes')
    await until(ticks, ({ length }) => length === 1)
  }
  const undo = page.getByRole('button', { name: 'Undo', exact: true })
  await undo.first().click()
  await see('Taken back. Nothing is saved.')
  await page.waitForTimeout(500)
  deepEqual((await ticks()).length, 1)
  await undo.first().click()
  await until(ticks, ({ length }) => length === 0)
})

journey('Whoever leaves before a line is saved hears that it was not, and finds it where it stood', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  await person.client.from('money_prefs').insert({ currency: 'PKR' })
  await open('/messages')
  await press(/^Log by typing/)
  await write('What you did', 'dinner 900')
  await press('Send')
  await see('Rs 900 · 🍽️ Eating out · today')
  const left = Promise.withResolvers<void>()
  await page.route(/rest\/v1\/money_entries/, (route) => left.promise.then(() => route.abort()))
  await press(/^Save$/)
  await press('Back')
  left.resolve()
  await see('Not saved yet. Your line is still there in Log by typing.')
  // Also once the app was closed.
  await untilKept(page, '"dinner 900"')
  await page.unroute(/rest\/v1\/money_entries/)
  await press(/^Log by typing/)
  await press(/^Save$/)
  await see('Saved in Money.')

  // What is still being saved is the last one, and not the one before it.
  await write('spent 500 on lunch', 'tea 50')
  await press('Send')
  await see('Rs 50 · 🍽️ Eating out · today')
  const saved = await holdAnswer(stage, /rest\/v1\/money_entries/)
  await press(/^Save$/)
  const undo = async () => {
    await write('spent 500 on lunch', '/undo')
    await press('Send')
  }
  const answers = page.getByText('Still taking the last one back.')
  await undo()
  await undo()
  await answers.waitFor()
  // Nor does the one before it go while it is being taken back.
  const takeBack = await holdRequests(stage, /rest\/v1\/money_entries/)
  const taking = page.waitForRequest((request) => request.method() === 'DELETE')
  const isSaved = saved()
  await taking
  await undo()
  await answers.nth(1).waitFor()
  takeBack()
  await isSaved
  await see('Taken back. Nothing is saved.')
  const stored = async () => (await person.client.from('money_entries').select('amount_minor').order('created_at')).data
  deepEqual(await stored(), [{ amount_minor: 90_000 }])

  // Nor is it the one before where the answer gets lost.
  await write('spent 500 on lunch', 'bus 70')
  await press('Send')
  await see(/^Rs 70 · /)
  const lost = Promise.withResolvers<void>()
  const lose = async (route: Route) => {
    await route.fetch()
    await lost.promise
    await route.abort()
  }
  await page.route(/rest\/v1\/money_entries/, lose, { times: 1 })
  await press(/^Save$/)
  await undo()
  lost.resolve()
  await see('Not saved.')
  deepEqual(await stored(), [{ amount_minor: 90_000 }])

  // Stored though its answer was lost: saved once more by whoever left and came back, it is one entry.
  await write('spent 500 on lunch', 'taxi 40')
  await press('Send')
  await see(/^Rs 40 · /)
  await loseAnswer(/rest\/v1\/money_entries/)
  await press(/^Save$/)
  await see('Your line is still here; try again.')
  await press('Back')
  await press(/^Log by typing/)
  await press(/^Save$/)
  await page.getByText('Saved in Money.').nth(1).waitFor()
  deepEqual(await stored(), [{ amount_minor: 90_000 }, { amount_minor: 4000 }])

  // What was sent and not saved yet, or only typed, is there for whoever comes back.
  await write('spent 500 on lunch', 'coffee 300')
  await press('Send')
  await see(/^Rs 300 · /)
  await write('spent 500 on lunch', 'juice')
  await press('Back')
  await press(/^Log by typing/)
  await until(
    () => page.getByPlaceholder('spent 500 on lunch').inputValue(),
    (text) => text === 'juice',
  )
  await write('spent 500 on lunch', '')
  await press('coffee 300')
  await see(/^Rs 300 · /)

  // A habit that a workout has ticked by its rule isn't unticked with it.
  const { data } = await person.client.from('habits').insert({ name: 'Move' }).select('id').single()
  await person.client.from('habit_rules').insert({ habit_id: data?.id, metric: 'active_min', threshold: 20 })
  await write('spent 500 on lunch', 'gym 45 min')
  await press('Send')
  await see('Gym · 45 min · today')
  await page.getByRole('button', { name: 'Save', exact: true }).last().click()
  await see('Your rule ticked a habit for today. Undo it on the habit if that is wrong.')

  // While amounts are hidden, the last lines tell none.
  await person.client.from('money_prefs').update({ hide_amounts: true }).eq('user_id', person.id)
  await open('/logbook')
  await see(/^taxi ••••$/)
  await see(/^gym 45 min$/)
})

journey('The weekly report is as it was pressed last, also for whoever left and came back', async (stage) => {
  const { page, person, open, press } = stage
  await open('/messages')
  await press(/^Log by typing/)
  const goOn = await holdRequests(stage, /rpc\/set_weekly_report/)
  await press('Weekly report')
  await press('Back')
  const read = page.waitForResponse(/rest\/v1\/weekly_report_prefs/)
  await press(/^Log by typing/)
  await read
  await press('Weekly report')
  goOn()
  await until(
    async () => (await person.client.from('weekly_report_prefs').select('is_on')).data ?? [],
    ([prefs]) => prefs?.is_on === false,
  )
})
