import { atRest, settled } from '../scripts/tools/phone.ts'
import { hold } from './finger.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'
import { tapAt } from './tap-at.ts'

const DAY_MS = 86_400_000

journey('A first habit is made from an idea, and others are ticked, refused and skipped', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await open('/habits')
  await press('New habit')
  await see('Build your first habit')
  await press('Food and water')
  await press('💧 Drink water')
  await press('Add habit')
  await see('Remind me daily?')
  // The time is kept at once, however long the habits take.
  const habits = await holdRequests(stage, /rest\/v1\/habits\?/)
  await press(/^(0?8:00|8:00 AM)$/)
  await press(/^Allow$/)
  await page.getByText('Remind me daily?').waitFor({ state: 'detached' })
  habits()
  await press('Drink water: 0 of 8. Add one')
  await press('Drink water: 1 of 8. Add one')
  await see('2 of 8 today. Tap the ring for one more.')

  await press('New habit')
  await write('Habit (e.g. Read 20 min)', 'Read')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.reload()
  // Half typed it waits for whoever comes back.
  await press('New habit')
  await page.getByPlaceholder('Habit (e.g. Read 20 min)').and(page.locator('[value="Read"]')).waitFor()
  await press('Add habit')
  await press('Not now')
  await press('Read: mark done')
  await see('1 to go')
  // It shows ahead of the server.
  await settled(page)
  await offline()
  await press('Read: done, tap to undo')
  await see("Couldn't save that. Check your connection and try again.")
  await see('1 to go')
  await online()

  await hold(page.getByRole('checkbox', { name: 'Read: done, tap to undo' }), 'Skip Read today')
  await press(/^Ill$/)
  // What couldn't be saved stays there to be sent again, though somebody tried to close it meanwhile.
  const skip = await holdRequests(stage, /rest\/v1\/habit_logs/)
  await press('Mark skipped')
  await page.keyboard.press('Escape')
  await offline()
  skip()
  await page.getByRole('dialog').getByText("Couldn't save that. Check your connection and try again.").waitFor()
  await online()
  await press('Mark skipped')
  await see(/1 skipped/)
  await hold(page.getByRole('checkbox', { name: /^Read/ }), 'Skip Read today')
  await press('Mark skipped')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // Tapped by mistake, it is skipped again for the same reason.
  await page.getByRole('checkbox', { name: /^Read/ }).click()
  await see('Ticked. What you wrote about skipping it is gone.')
  const isBack = page.waitForResponse(
    (answer) => /habit_logs/.test(answer.url()) && answer.request().method() === 'POST',
  )
  await press(/^Undo$/)
  await isBack
  const { data: skipped } = await person.client.from('habit_logs').select('note').eq('status', 'skipped')
  if (skipped?.[0]?.note !== 'Ill') throw new Error(`Skipped for another reason: ${skipped?.[0]?.note}`)
  await page.reload()
  await see(/1 skipped/)
  await see('2 of 8 today. Tap the ring for one more.')

  // What was taken back isn't sent by a later save.
  await press('Edit Read')
  await write('Habit (e.g. Read 20 min)', 'Read a novel')
  await press('Cancel')
  await press('Edit Read')
  await page.getByPlaceholder('Habit (e.g. Read 20 min)').and(page.locator('[value="Read"]')).waitFor()
  await press('Cancel')

  await press('Archive Read')
  await see('Archived Read.')
  await press(/^Undo$/)
  await see(/1 skipped/)

  // On Today it isn't lost either.
  await open('/')
  await page.getByRole('checkbox', { name: 'Read', exact: true }).click()
  await see('Ticked. What you wrote about skipping it is gone.')
  await press(/^Undo$/)
  await see('Skipped today, streak safe')
})

journey('The form of a new habit whose answer got lost closes once the list shows it', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  await person.client.from('habits').insert({ name: 'Read' })
  await open('/habits')
  await press('New habit')
  await write('Habit (e.g. Read 20 min)', 'Walk')
  await loseAnswer(/rest\/v1\/habits/)
  await press('Add habit')
  await see("Couldn't save that. Check your connection and try again.")
  // The list is read again.
  await press('Read: mark done')
  await see('Walk')
  await page.getByPlaceholder('Habit (e.g. Read 20 min)').waitFor({ state: 'detached' })
})

journey('What is still being saved when the habits are left shows once they are opened again', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const openHabits = async () => {
    await press('Open menu')
    await press(/^Habits/)
    await see('Read')
  }
  const add = async (name: string) => {
    await press('New habit')
    await write('Habit (e.g. Read 20 min)', name)
    const letGo = await holdRequests(stage, /rest\/v1\/habits\?select=id$/)
    await press('Add habit')
    return letGo
  }
  const rows = ['Read', 'Walk'].map((name, sort_order) => ({ name, sort_order }))
  await person.client.from('habits').insert(rows)
  await open('/')
  await openHabits()
  const tick = await holdRequests(stage, /rest\/v1\/habit_logs\?on_conflict/)
  await press('Read: mark done')
  await press('Back')
  await page.getByRole('checkbox', { name: 'Read', exact: true, checked: true }).waitFor()
  await openHabits()
  const read = page.getByRole('checkbox', { name: 'Read: done, tap to undo' })
  await read.waitFor()
  // Nothing that is read from now on arrives: what was written stands all the same.
  const reading = await holdRequests(stage, /rest\/v1\/habits\?select/)
  tick()
  await page.waitForResponse(/habit_logs\?on_conflict/)
  await page.waitForTimeout(300)
  if (!(await read.isVisible())) throw new Error('It shows what was read before the tick')
  reading()

  const archive = await holdRequests(stage, /rest\/v1\/habits\?id=eq/)
  await press('Archive Walk')
  await press('Back')
  await openHabits()
  const walk = page.getByRole('button', { name: 'Edit Walk' })
  await walk.waitFor()
  archive()
  await walk.waitFor({ state: 'detached' })

  const swim = await add('Swim')
  await press('Back')
  await openHabits()
  await press('New habit')
  swim()
  await press('Swim: mark done')
  await page.getByPlaceholder('Habit (e.g. Read 20 min)').waitFor({ state: 'detached' })

  // Nothing opens over another habit's form.
  const cook = await add('Cook')
  await press('Edit Read')
  cook()
  await press('Cook: mark done')
  await atRest(page)
  if (await page.getByText('Remind me daily?').count()) throw new Error('It asks over the form')
})

journey('A reminder that is set late is told of, and set once', async (stage) => {
  const { page, person, open, see, press, write, keep } = stage
  const { data: habit } = await person.client.from('habits').insert({ name: 'Walk' }).select('id').single()
  const setting = page.getByRole('button', { name: 'Setting…' })
  await keep({ 'wendlow.browser.notices': 'granted' })
  await open(`/habit/${habit?.id}`)
  await press('Remind me at a time')
  const letGo = await holdRequests(stage, /rest\/v1\/todos/)
  await press('Tomorrow')
  await write('A time, like 7:30', '15:30')
  await press(/^Remind me$/)
  await setting.waitFor()
  await page.keyboard.press('Escape')
  await setting.waitFor({ state: 'detached' })
  await press('Remind me at a time')
  await setting.waitFor()
  letGo()
  await see(/^Set\. A reminder of “Walk” tomorrow at /)
  await setting.waitFor({ state: 'detached' })
  const { count } = await person.client.from('todos').select('*', { count: 'exact', head: true })
  if (count !== 1) throw new Error(`Set ${count} times`)
})

journey('A phone left open overnight asks for the new day', async ({ page, person, open, see, press }) => {
  await person.client.from('habits').insert({ name: 'Walk' })
  await open('/habits')
  // A double tap ticks it, and a later one takes that back.
  const ring = page.getByRole('checkbox', { name: /^Walk: / })
  await ring.waitFor()
  await tapAt(ring, 10_000)
  await see('All done today 🎉')
  await atRest(page)
  await tapAt(ring, 10_250)
  await atRest(page)
  await see('All done today 🎉')
  await tapAt(ring, 11_000)
  await see('Tap a ring to check one off')
  await atRest(page)
  await press('Walk: mark done')
  await see('All done today 🎉')
  await page.clock.setSystemTime(Date.now() + DAY_MS)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Tap a ring to check one off')
  await press('Walk: mark done')
  await see('All done today 🎉')
  // Both days are kept, each once.
  await until(
    async () => (await person.client.from('habit_logs').select('date')).data?.length,
    (days) => days === 2,
  )
})

journey('A habit has a page, where the days before today can still be set', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await person.client.from('habits').insert({ name: 'Walk' })
  // The day after, Today asks for what was left open.
  await page.clock.install({ time: Date.now() + DAY_MS })
  await open('/')
  await page.getByText("Today's habits").scrollIntoViewIfNeeded()
  await see('Yesterday?')
  const skipped = page.getByRole('button', { name: 'Skipped Walk yesterday' })
  await skipped.waitFor()
  const letGo = await holdRequests(stage, /habit_logs\?on_conflict/)
  await press('Kept Walk yesterday')
  // Another answer would be lost meanwhile.
  await skipped.waitFor({ state: 'detached' })
  letGo()
  await page.getByText('Yesterday?').waitFor({ state: 'detached' })

  await press('Walk')
  await see('Current streak')
  const streak = page.getByRole('img', { name: '1 in a row' })
  await streak.waitFor()
  const days = page.getByRole('slider', { name: 'Days of the last 17 weeks' })
  await days.press('ArrowLeft')
  await days.press('ArrowLeft')
  await press(/^Skipped, /)
  await streak.waitFor({ state: 'detached' })
  await press(/^Kept, /)
  await streak.waitFor()

  // What couldn't be saved is said, though the day is closed by then.
  const refuse = await holdRequests(stage, /rest\/v1\/habit_logs/)
  await press(/^Skipped, /)
  await press('Close the day')
  await stage.offline()
  refuse()
  await see(/That didn't save\. Check your connection and try again\.$/)
  await stage.online()

  // A finger takes the day it comes nearest to, here the oldest.
  await days.click({ position: { x: 3, y: 3 } })
  await see('Nothing logged')
  await press('Close the day')

  // A number may tick it. Only a sensible one is taken, however it is written.
  await press('Tick this from Health')
  await write('steps in a day', '50')
  await press('Save rule')
  await see('Between 100 and 100,000 steps.')
  await write('steps in a day', '8,420')
  await stage.loseAnswer(/rest\/v1\/habit_rules/)
  await press('Save rule')
  await see('When my steps reach 8,420 in a day, tick this.')

  await press('A week')
  await press('Pause from today for a week')
  await see(/Paused until/)
  await press('Resume now')
  await press('A week')
  await open(`/habit/${person.id}`)
  await see('Habit not found')

  // One part fails, of which the phone has no copy. Trying it again takes nothing else off the page.
  const { data: other } = await person.client.from('habits').insert({ name: 'Swim' }).select('id').single()
  const rules = /habit_rules/
  await page.route(rules, (route) => route.abort())
  await open(`/habit/${other?.id}`)
  await write('The small version', 'Around the block')
  await page.unroute(rules)
  await press('Try again')
  await see('Tick this from Health')
  await press(/^Save$/)
  await see('Around the block')
})

journey('What is known of a habit stays on its page when only that cannot be read anew', async (stage) => {
  const { page, person, open, see, press } = stage
  const words = { user_id: person.id, name: 'Drink water', kind: 'count', target_count: 8 }
  const { data: habit } = await person.client.from('habits').insert(words).select('id').single()
  // Ticked elsewhere without counting, and taken back, nothing was counted.
  await person.client.from('habit_logs').insert({ habit_id: habit?.id, date: new Date().toLocaleDateString('sv') })
  await open('/habits')
  await press('Drink water: done, tap to undo')
  await see('0 of 8 today. Tap the ring for one more.')
  await atRest(page)
  await page.route(/rest\/v1\/habits\?.*small_version/, (route) =>
    route.fulfill({ status: 500, json: { message: 'broken' } }),
  )
  await page.reload()
  await atRest(page)
  await see('0 of 8 today. Tap the ring for one more.')
})

journey('A day that somebody sets aside at midnight is the one on which they began', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await person.client.from('habits').insert({ name: 'Walk' })
  const late = new Date()
  late.setHours(23, 59, 20, 0)
  await page.clock.install({ time: late })
  await open('/habits')
  await hold(page.getByRole('checkbox', { name: /^Walk/ }), 'Skip Walk today')
  await write('Anything to add, for when you look back', 'Ill')
  await page.clock.fastForward(60_000)
  await see('Skip Walk yesterday')
  await press('Mark skipped')
  const logs = async () => (await person.client.from('habit_logs').select('date')).data ?? []
  const [log] = await until(logs, ({ length }) => length > 0)
  if (log?.date !== late.toLocaleDateString('sv')) throw new Error(`Skipped on ${log?.date}`)
})
