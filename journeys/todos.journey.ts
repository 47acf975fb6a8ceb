import { deepEqual } from 'node:assert/strict'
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

journey('A to-do is ticked, which ends its reminder, and taken back', async (stage) => {
  const { page, open, see, press, keep, offline, online } = stage
  await keep({ 'wendlow.browser.notices': 'granted' })
  await add(stage, { title: 'Call Ammi', due_date: dayIn(1), due_time: '18:00', remind: true })
  await open('/')
  await press('Open menu')
  await press(/^To do/)
  await see(/^Tomorrow, /)
  const count = async (wanted: number) => {
    await until(
      () => laid(page),
      (notices) => notices.filter(({ content }) => content.body === 'Call Ammi').length === wanted,
    )
  }
  await count(1)

  await offline()
  await tick(stage, 'Call Ammi')
  await see("That tick didn't save. Check your connection and try again.")
  await online()
  await tick(stage, 'Call Ammi')
  await see('Done today')
  await count(0)
  // It keeps its place, also when the list has been loaded anew.
  await see(/^Tomorrow, /)
  await press('Undo')
  await see('6 pm')
  await count(1)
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
