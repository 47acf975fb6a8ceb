import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'
import { tapAt } from './tap-at.ts'

journey('Of the taps on a tick the last one counts, while an earlier one is still on its way', async (stage) => {
  const { page, person, open } = stage
  const { client } = person
  await client.from('habits').insert({ name: 'Read' })
  const { data: circle } = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await client.from('circle_habits').insert({ circle_id: circle?.id, name: 'Walk' })

  for (const [path, name, table] of [
    ['/habits', /^Read: /, 'habit_logs'],
    ['/circles', /^I did it: Walk/, 'circle_habit_checkins'],
    [`/circle/${circle?.id}`, /today$/, 'circle_habit_checkins'],
    [`/chat/${circle?.id}?kind=circle`, /: Walk$/, 'circle_habit_checkins'],
  ] as const) {
    await open(path)
    const box = (checked: boolean) => page.getByRole('checkbox', { name, checked }).filter({ visible: true })
    await box(false).waitFor()
    await atRest(page)
    const release = await holdRequests(stage, new RegExp(`rest/v1/${table}`))
    await tapAt(box(false), 10_000)
    await tapAt(box(true), 11_000)
    await box(false).waitFor()
    release()
    await atRest(page)
    await box(false).waitFor()
    deepEqual((await client.from(table).select('user_id')).data, [], path)
  }
})

journey('Of the answers to how it felt the last one counts', async (stage) => {
  const { page, person, open, see, press } = stage
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  await person.client.from('activity_sessions').insert({ kind: 'gym', local_date: today, duration_s: 2700 })
  await open('/workout')
  await press('Your workouts')
  await see('Easy')
  await atRest(page)
  const release = await holdRequests(stage, /activity_sessions/)
  await press('Easy')
  await page.getByRole('button', { name: 'Saving' }).waitFor()
  await press('Back')
  await press('Your workouts')
  await page.getByRole('button', { name: 'Saving' }).waitFor()
  await press('Hard')
  release()
  const felt = async () => (await person.client.from('activity_sessions').select('intensity').single()).data?.intensity
  await until(felt, (intensity) => intensity === 4)
  await page.getByRole('button', { name: 'Hard', pressed: true }).waitFor()
})

journey('A tick that was not saved says so until it is pressed again, whatever is ticked after it', async (stage) => {
  const { page, person, open, see, press } = stage
  const { data } = await person.client
    .from('habits')
    .insert([{ name: 'Draw' }, { name: 'Read' }])
    .select('id')
  const isRefused = (body: string | null) => !!body?.includes(data?.[0]?.id)
  await page.route(/rest\/v1\/habit_logs/, (route) =>
    isRefused(route.request().postData())
      ? route.fulfill({ status: 500, json: { message: 'broken' } })
      : route.fallback(),
  )
  for (const [path, said] of [
    ['/', "That tick didn't save. Try again."],
    ['/habits', "Couldn't save that. Try again."],
  ] as const) {
    await open(path)
    await page.getByRole('checkbox', { name: /^Draw/ }).click()
    await page.getByRole('checkbox', { name: /^Read/ }).click()
    await see(said)
    await atRest(page)
    await see(said)
  }
  await page.unroute(/rest\/v1\/habit_logs/)
  await press('Draw: mark done')
  await page.getByText("Couldn't save that. Try again.").waitFor({ state: 'hidden' })
})
