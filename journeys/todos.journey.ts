import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { laid, until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

/** The local day so many days from today. */
function dayIn(days: number): string {
  const day = new Date()
  day.setDate(day.getDate() + days)
  return day.toLocaleDateString('sv')
}

const tick = ({ page }: Stage, name: string) => page.getByRole('checkbox', { name }).click()

const add = async ({ person }: Stage, ...rows: object[]) => {
  const same = { due_date: null, due_time: null, remind: false, link_kind: null, link_id: null }
  const { error } = await person.client.from('todos').insert(rows.map((row) => ({ ...same, ...row })))
  if (error) throw new Error(error.message)
}

journey('A typed to-do reminds, until it is ticked, and again when that is taken back', async (stage) => {
  const { page, person, open, see, press, write, keep, offline, online } = stage
  await keep({ 'wendlow.browser.notices': 'granted' })
  await open('/')
  await press('Open menu')
  await press(/^To do/)
  await see('Nothing on your list')
  await write('Add to your list', 'call ammi tomorrow at 6')
  await see('Not sure')
  await write('Add to your list', 'call ammi tomorrow 6pm')
  await press(/^Add$/)
  await see(/^Tomorrow, /)
  const count = async (wanted: number) => {
    await until(
      () => laid(page),
      (notices) => notices.filter(({ content }) => content.body === 'call ammi').length === wanted,
    )
  }
  await count(1)

  await offline()
  await tick(stage, 'call ammi')
  await see("That tick didn't save. Check your connection and try again.")
  await online()
  await tick(stage, 'call ammi')
  await see('Done today')
  await count(0)
  // It keeps its place, also when the list has been loaded anew.
  await see(/^Tomorrow, /)
  await tick(stage, 'call ammi')
  await count(1)
  // The note of its tick goes with it, long before its time is up.
  await page.getByText('Done.', { exact: true }).waitFor({ state: 'hidden', timeout: 2000 })
  await tick(stage, 'call ammi')
  await count(0)
  // Whoever takes it back may put the phone away before the list has been read.
  const read = await holdRequests(stage, /rest\/v1\/todos\?select=/)
  await press('Undo')
  await page.getByText('Done today').waitFor({ state: 'detached' })
  await count(1)
  read()
  // Done on another phone, it reminds here no more once the list has read that.
  await atRest(page)
  await person.client
    .from('todos')
    .update({ status: 'done', done_at: new Date().toISOString(), done_on: dayIn(0) })
    .eq('title', 'call ammi')
  await press(/^Back$/)
  await press('Open menu')
  await press(/^To do/)
  await count(0)
})

journey('Old to-dos are moved to today or let go, and a habit is kept along', async (stage) => {
  const { page, person, open, see, press } = stage
  const { data: habit } = await person.client.from('habits').insert({ name: 'Stretch' }).select('id').single()
  await add(
    stage,
    { title: 'Write to Daniel', due_date: dayIn(-2), due_time: '09:00', remind: true },
    { title: 'Old gym card', due_date: dayIn(-9) },
    { title: 'Stretch at noon', link_kind: 'habit', link_id: habit?.id },
  )
  await open('/todo')
  await see('Nothing on your list for today.')
  await press('From earlier')
  await press('Move to today, Write to Daniel')
  await page.getByText('Nothing on your list for today.').waitFor({ state: 'detached' })
  await press('Let it go, Old gym card')
  await see('Let go.')
  await press('Undo')
  await see('Old gym card')
  await press('Let it go, Old gym card')
  await page.getByText('From earlier').waitFor({ state: 'detached' })

  await tick(stage, 'Stretch at noon')
  await see('Mark Stretch as kept too?')
  await stage.offline()
  await press('Yes')
  await see("Couldn't mark Stretch as kept. Check your connection and try again.")
  await stage.online()
  await tick(stage, 'Stretch at noon')
  await page.getByRole('checkbox', { name: 'Stretch at noon', checked: false }).waitFor()
  await tick(stage, 'Stretch at noon')
  await press('Yes')
  await until(
    async () => (await person.client.from('habit_logs').select('status')).data,
    (logs) => logs?.[0]?.status === 'done',
  )
  const { data } = await person.client.from('todos').select('title, due_date, due_time, remind, status').order('title')
  deepEqual(data, [
    { title: 'Old gym card', due_date: dayIn(-9), due_time: null, remind: false, status: 'let_go' },
    { title: 'Stretch at noon', due_date: null, due_time: null, remind: false, status: 'done' },
    { title: 'Write to Daniel', due_date: dayIn(0), due_time: null, remind: false, status: 'open' },
  ])
})

journey("At midnight tomorrow's to-dos are today's, on the list and on Today", async (stage) => {
  const { page, open, see, press } = stage
  await add(stage, { title: 'Call Ammi', due_date: dayIn(1) }, { title: 'Buy milk', due_date: dayIn(0) })
  await open('/')
  // Its card is drawn once the view nears it.
  await see('Overwhelmed')
  await page.getByText('Overwhelmed').scrollIntoViewIfNeeded()
  await see('To do today')
  await tick(stage, 'Buy milk')
  // One that was ticked here keeps its place.
  await page.getByRole('checkbox', { name: 'Buy milk', checked: true }).waitFor()
  await press('All to do')
  await see(/^Tomorrow, /)
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText(/^Tomorrow, /).waitFor({ state: 'detached' })
  await press('Back')
  await see('To do today')
  await page.getByRole('checkbox', { name: 'Call Ammi' }).waitFor()
})

journey('To-dos typed one after another are two, also when the answer about the first is lost', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await stage.loseAnswer(/rest\/v1\/todos/)
  await open('/todo')
  await write('Add to your list', 'call ammi tomorrow 6pm')
  await press(/^Add$/)
  await see('Not saved. Check your connection and try again.')
  // Whoever looks again finds it there. Until then other words would take its place.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('call ammi')
  await page.getByLabel('Add to your list').and(page.locator('input[value=""]')).waitFor()
  await write('Add to your list', 'dentist friday')
  await page.keyboard.press('Enter')
  await see('Added.')
  const { data } = await person.client.from('todos').select('title, due_time, remind').order('title')
  deepEqual(data, [
    { title: 'call ammi', due_time: '18:00:00', remind: true },
    { title: 'dentist', due_time: null, remind: false },
  ])

  // Pressed again, or found on the list, it is the one that is there.
  await stage.loseAnswer(/rest\/v1\/todos/)
  await write('Add to your list', 'buy milk')
  await press(/^Add$/)
  await see('Not saved. Check your connection and try again.')
  await open('/todo')
  await see('buy milk')
  await page.getByLabel('Add to your list').and(page.locator('input[value=""]')).waitFor()
  const { count } = await person.client.from('todos').select('*', { count: 'exact', head: true })
  deepEqual(count, 3)

  // "In 45 min" is another time when it is pressed again, and still the same to-do, also when reminders were laid meanwhile.
  await stage.loseAnswer(/rest\/v1\/todos/)
  await write('Add to your list', 'tea in 45 min')
  await press(/^Add$/)
  await see('Not saved. Check your connection and try again.')
  await page.clock.setSystemTime(Date.now() + 600_000)
  await press(/^Add$/)
  await press(/^Allow$/)
  await until(
    () => laid(page),
    (notices) => notices.some(({ content }) => content.body === 'tea'),
  )
  deepEqual((await person.client.from('todos').select('title').eq('title', 'tea')).data, [{ title: 'tea' }])
})

journey('A to-do is changed in its sheet, and what was not saved is there again', async (stage) => {
  const { page, person, open, see, press } = stage
  const what = page.getByLabel('What', { exact: true })
  const openRow = (name: string) => page.getByRole('button', { name }).click()
  await add(stage, { title: 'Letters', due_date: dayIn(1) })
  await open('/todo')
  await openRow('Letters')
  await what.fill('Two letters')
  await what.blur()
  await page.keyboard.press('Escape')
  await what.waitFor({ state: 'detached' })
  await openRow('Letters')
  await what.and(page.locator('input[value="Two letters"]')).waitFor()
  await press('Morning 9 am')
  await press('Save')
  await see('Two letters')
  await see('9 am')
  await what.waitFor({ state: 'detached' })

  // An answer that comes late leaves the next one's sheet open.
  await add(stage, { title: 'Stamps', due_date: dayIn(1) })
  await page.reload()
  await openRow('Two letters')
  await what.fill('Three letters')
  const saved = await holdAnswer(stage, /rest\/v1\/todos/)
  await press('Save')
  await page.keyboard.press('Escape')
  await what.waitFor({ state: 'detached' })
  await openRow('Stamps')
  await what.fill('Ten stamps')
  await saved()
  await press('Save')
  await see('Ten stamps')
  await see('Three letters')
  await what.waitFor({ state: 'detached' })
  await person.client.from('todos').delete().eq('title', 'Ten stamps')

  await openRow('Three letters')
  await press('Delete')
  await see('Delete this?')
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  await page.getByRole('button', { name: 'Delete' }).last().click()
  await page.keyboard.press('Escape')
  await what.waitFor({ state: 'detached' })
  await openRow('Three letters')
  await what.waitFor()
  letGo()
  await what.waitFor({ state: 'detached' })
  await page.getByText('Three letters').waitFor({ state: 'detached' })
  deepEqual((await person.client.from('todos').select('id')).data, [])
})

journey('On a slow line the last tap on a to-do counts', async (stage) => {
  const { page, person, open, see } = stage
  await person.client.from('todos').insert({ title: 'Call the bank' })
  await open('/todo')
  const box = page.getByRole('checkbox', { name: 'Call the bank' })
  await box.waitFor()
  const sent: unknown[] = []
  page.on('request', (request) => request.method() === 'PATCH' && sent.push(request.postDataJSON().status))
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  for (const _ of [1, 2]) await box.click()
  letGo()
  await atRest(page)
  await see('Call the bank')
  const { data } = await person.client.from('todos').select('status').single()
  if (sent.join() !== 'done,open' || data?.status !== 'open' || (await box.isChecked())) {
    throw new Error(`Sent ${sent.join()}, stored is ${data?.status}`)
  }
})

journey('A to-do that is still being ticked shows as done wherever somebody goes', async (stage) => {
  const { page, open, see, press } = stage
  const isDone = (name: string) => page.getByRole('checkbox', { name, checked: true }).waitFor()
  await add(stage, { title: 'Buy milk', due_date: dayIn(0) }, { title: 'Call Ammi', due_date: dayIn(0) })
  await open('/')
  await see('Overwhelmed')
  await page.getByText('Overwhelmed').scrollIntoViewIfNeeded()
  await press('All to do')
  await page.getByLabel('Add to your list').waitFor()
  await see('Buy milk')
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  await tick(stage, 'Buy milk')
  await press('Back')
  await isDone('Buy milk')
  await tick(stage, 'Call Ammi')
  await press('All to do')
  await see('Nothing on your list for today.')
  await press('Back')
  letGo()
  await press('Undo')
  await page.getByRole('checkbox', { name: 'Buy milk', checked: false }).waitFor()
  await isDone('Call Ammi')

  // The next visit begins with what is open by now.
  await press('All to do')
  await see('Done')
  await atRest(page)
  const readAnew = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Back')
  await page.getByRole('checkbox', { name: 'Buy milk', checked: false }).waitFor()
  await page.getByRole('checkbox', { name: 'Call Ammi' }).waitFor({ state: 'detached' })

  // The list knows of a tick on Today before it is read again.
  readAnew()
  await tick(stage, 'Buy milk')
  await atRest(page)
  await holdRequests(stage, /rest\/v1\/todos/)
  await press('All to do')
  await see('Nothing on your list for today.')
})

const openRow = ({ page }: Stage, name: RegExp) => page.getByRole('button', { name }).click()
const sheetClosed = ({ page }: Stage) => page.getByLabel('What', { exact: true }).waitFor({ state: 'detached' })

journey('An old to-do is moved to today at once, and given another day while that is being saved', async (stage) => {
  const { page, person, open, press } = stage
  // The line that adds has the same words, below the sheet.
  const day = (name: string) => page.getByRole('button', { name, exact: true }).last()
  await add(stage, { title: 'Old gym card', due_date: dayIn(-2) })
  await open('/todo')
  await press('From earlier')
  // Of what was changed and not saved the day is over once it is moved. Its words stay.
  await openRow(stage, /^Old gym card/)
  await page.getByLabel('What', { exact: true }).fill('Gym card')
  await day('Tomorrow').click()
  await page.keyboard.press('Escape')
  await sheetClosed(stage)
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Move to today, Old gym card')
  await openRow(stage, /^Old gym card/)
  await day('Today').and(page.locator('[aria-pressed=true], [aria-selected=true]')).waitFor()
  await day('Tomorrow').click()
  await press('Save')
  letGo()
  await sheetClosed(stage)
  const { data } = await person.client.from('todos').select('title, due_date, moved_count')
  deepEqual(data, [{ title: 'Gym card', due_date: dayIn(1), moved_count: 1 }])
})

journey('A to-do that is let go while its tick is taken back can be brought back', async (stage) => {
  const { page, open, see, press } = stage
  await add(stage, { title: 'Old gym card', due_date: dayIn(0) })
  await open('/todo')
  await see('Old gym card')
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  for (const _ of [1, 2]) await tick(stage, 'Old gym card')
  await openRow(stage, /^Old gym card/)
  await press('Let it go')
  await sheetClosed(stage)
  letGo()
  await see('Let go.')
  await page.getByText('Old gym card').waitFor({ state: 'detached' })
  await press('Undo')
  await see('Old gym card')
})

journey('"Undo" of a tick shows at once on a slow line', async (stage) => {
  const { page, person, open, see, press } = stage
  await add(stage, { title: 'Buy milk', due_date: dayIn(0) })
  await open('/todo')
  await tick(stage, 'Buy milk')
  await see('Done.')
  const undo = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Undo')
  await page.getByRole('checkbox', { name: 'Buy milk', checked: false }).waitFor({ timeout: 3000 })
  undo()
  await atRest(page)
  deepEqual((await person.client.from('todos').select('status')).data, [{ status: 'open' }])
})

journey('"Undo" on the list that fails is said once, and what was let go is there at once', async (stage) => {
  const { page, open, see, press, offline, online } = stage
  await add(stage, { title: 'Buy milk', due_date: dayIn(0) }, { title: 'Old gym card', due_date: dayIn(-9) })
  await open('/todo')
  await tick(stage, 'Buy milk')
  await see('Done.')
  await offline()
  await press('Undo')
  await see(/^Could not undo that/)
  // So long a row's own sentence would wait.
  await page.waitForTimeout(1500)
  deepEqual(await page.getByText(/didn't save/).count(), 0)
  await online()

  await press('From earlier')
  const again = page.waitForResponse(
    (answer) => /todos\?select=id/.test(answer.url()) && answer.request().method() === 'GET',
  )
  await press('Let it go, Old gym card')
  await again
  await page.getByText('Old gym card').waitFor({ state: 'detached' })
  const undo = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Undo')
  await page.getByText('Old gym card').waitFor({ timeout: 3000 })
  await offline()
  undo()
  await page.getByText('Old gym card').waitFor({ state: 'detached' })
  await online()
  await press(/^Undo$/)
  await see('Old gym card')
})

journey('A to-do that is ticked while its new words are saved keeps its place', async (stage) => {
  const { page, open, see, press } = stage
  await add(stage, { title: 'Buy milk', due_date: dayIn(0) })
  await open('/todo')
  await openRow(stage, /^Buy milk/)
  await page.getByLabel('What', { exact: true }).fill('Buy oat milk')
  const edit = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Save')
  await page.keyboard.press('Escape')
  await sheetClosed(stage)
  await tick(stage, 'Buy milk')
  edit()
  await see('Done.')
  await atRest(page)
  await page.getByRole('checkbox', { name: 'Buy oat milk', checked: true }).waitFor({ timeout: 3000 })
})

journey('What was ticked on the list just before does not come back to Today', async (stage) => {
  const { page, open, see, press } = stage
  await add(stage, { title: 'Buy milk', due_date: dayIn(0) }, { title: 'Call Ammi', due_date: dayIn(0) })
  await open('/')
  await see('Overwhelmed')
  await page.getByText('Overwhelmed').scrollIntoViewIfNeeded()
  await press('All to do')
  await page.getByLabel('Add to your list').waitFor()
  await see('Buy milk')
  const answer = await holdAnswer(stage, /rest\/v1\/todos/)
  await tick(stage, 'Buy milk')
  await press('Back')
  await page.getByRole('checkbox', { name: 'Buy milk' }).waitFor({ state: 'detached' })
  await answer()
  if (await page.getByRole('checkbox', { name: 'Buy milk' }).count()) throw new Error('It is there again')
})

journey('Nobody is asked about a habit while they write the next to-do', async (stage) => {
  const { page, person, open, see } = stage
  const { data: habit } = await person.client.from('habits').insert({ name: 'Stretch' }).select('id').single()
  await add(stage, { title: 'Stretch at noon', link_kind: 'habit', link_id: habit?.id })
  await open('/todo')
  await see('Stretch at noon')
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  await tick(stage, 'Stretch at noon')
  const field = page.getByLabel('Add to your list')
  await field.fill('Buy')
  letGo()
  await see('Done.')
  await atRest(page)
  await field.pressSequentially(' milk')
  await field.and(page.locator('input[value="Buy milk"]')).waitFor({ timeout: 3000 })
  if (await page.getByText('Mark Stretch as kept too?').count()) throw new Error('Asked while writing')
  await field.blur()
  await see('Mark Stretch as kept too?')
})
