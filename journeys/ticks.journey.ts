import { deepEqual } from 'node:assert/strict'
import type { Route } from 'playwright-core'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const NAMES = ['Ale', 'Bun', 'Cod']

/** Three of everything that is ticked in a list, and where it stands. */
async function fillLists({ page, person: { client, id: owner_id } }: Stage) {
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const [plan, goal] = [crypto.randomUUID(), crypto.randomUUID()]
  await client.from('todos').insert(NAMES.map((title) => ({ title })))
  await client.rpc('create_plan', {
    _plan: { id: plan, title: 'Fish', duration_days: 9, start_date: today },
    _tasks: NAMES.map((task_text, sort_order) => ({ day_number: 1, task_text, sort_order })),
  })
  await client.from('team_visions').insert({ id: goal, owner_id, title: 'Supper' })
  const tasks = NAMES.map((title, sort_order) => ({ id: crypto.randomUUID(), vision_id: goal, title, sort_order }))
  await client.from('team_tasks').insert(tasks)
  await client.from('team_task_assignees').insert(tasks.map(({ id }) => ({ task_id: id, user_id: owner_id })))
  const { data: routine } = await client.from('routines').insert({ name: 'Tea', part: 'anytime' }).select('id').single()
  await client
    .from('routine_steps')
    .insert(NAMES.map((title, sort_order) => ({ routine_id: routine?.id, title, sort_order })))
  const count = (table: string, done: object) => async () =>
    (await client.from(table).select('*', { count: 'exact', head: true }).match(done)).count
  return [
    { path: '/todo', table: /rest\/v1\/todos/, done: count('todos', { status: 'done' }) },
    { path: '/plans', table: /rest\/v1\/plan_tasks/, done: count('plan_tasks', { is_done: true }) },
    { path: '/teams', table: /rest\/v1\/team_tasks/, done: count('team_tasks', { status: 'done' }) },
    {
      path: `/routine-run?id=${routine?.id}`,
      table: /rest\/v1\/routine_run_steps/,
      done: count('routine_run_steps', { status: 'done' }),
    },
  ]
}

journey('A tick that could not be saved says so beside its row until that is pressed again', async (stage) => {
  const { page, open } = stage
  const error = page.getByText(/^(That tick didn't save|Couldn't save that)\./).filter({ visible: true })
  for (const { path, table, done } of await fillLists(stage)) {
    await open(path)
    const [ale, bun, cod] = NAMES.map((name) => page.getByRole('checkbox', { name }))
    const refuse = (route: Route) =>
      route.request().method() === 'GET' ? route.fallback() : route.fulfill({ status: 400, json: { message: 'no' } })
    await page.route(table, refuse)
    await ale?.click()
    await bun?.click()
    await atRest(page)
    await page.unroute(table, refuse)
    await cod?.click()
    await until(done, (count) => count === 1)
    await until(
      () => error.count(),
      (count) => count === 2,
    )
    await ale?.click()
    await until(done, (count) => count === 2)
    await until(
      () => error.count(),
      (count) => count === 1,
    )
  }
})

journey('On a slow line the last tap on a row counts', async (stage) => {
  const { page, open } = stage
  for (const { path, table, done } of await fillLists(stage)) {
    await open(path)
    const box = page.getByRole('checkbox', { name: 'Ale' })
    await box.waitFor()
    await settled(page)
    const letGo = await holdRequests(stage, table)
    await box.click()
    await page.getByRole('checkbox', { name: 'Ale', checked: true }).waitFor()
    await page.waitForTimeout(450)
    await box.click()
    letGo()
    await atRest(page)
    deepEqual([path, await box.isChecked(), await done()], [path, false, 0])
  }
})

journey('A tick that arrived stands, though its answer got lost', async (stage) => {
  const { page, open, loseAnswer } = stage
  for (const { path, table, done } of await fillLists(stage)) {
    await open(path)
    const box = page.getByRole('checkbox', { name: 'Ale' })
    await box.waitFor()
    await settled(page)
    await loseAnswer(table)
    await box.click()
    await until(done, (count) => count === 1)
    await atRest(page)
    deepEqual([path, await box.isChecked()], [path, true])
  }
})
