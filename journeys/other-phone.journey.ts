/*
 * Plays conflicts between two devices: a form is filled in, the same row is written directly
 * through the person's client, and then the form is saved. That order matters, since a row written
 * before the page loads would simply be shown in it. The page must offer both versions, and in the
 * first two journeys the table is read back to see whose words won. The last one asks whether the
 * choice can be reached on a small screen.
 */
import { deepEqual } from 'node:assert/strict'
import type { Page } from 'playwright-core'
import { openKeyboard } from '../scripts/tools/phone.ts'
import { journey } from './stage.ts'

/**
 * The Swedish locale writes year-month-day, as the date columns take it. The day is that of the
 * machine running the journey, not of the browser.
 */
const today = () => new Date().toLocaleDateString('sv')

journey('What another phone has written stands beside the words from here, until one has chosen', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { client } = person
  // Without exact, names match by part and in any case, so 'Check in' would also find "Change
  // today's check in".
  const save = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const id = crypto.randomUUID()
  const plan = { id, title: 'Walk', type: 'custom', duration_days: 5, start_date: today() }
  await client.rpc('create_plan', { _plan: plan, _tasks: [], _habits: [] })

  // The first words of a day.
  await open(`/plan/${id}`)
  await press('Good')
  await write('One line about it, if you want', 'Cold, but out')
  // This lands after the form was filled in, so the page doesn't know of it yet. Its feel of 1
  // differs from the 3 that Good is stored as, which shows at the end whose row was kept.
  const row = { plan_id: id, local_date: today(), feel: 1, note: 'Rain all day' }
  const { error } = await client.from('plan_checkins').insert(row)
  if (error) throw error
  await save('Check in')
  await see('Since you began here, this was saved on another phone:')
  await see('Rain all day')
  await press('Keep mine')
  // Keep mine only settles which words stand in the form; they still need a save of their own.
  await save('Save change')
  await see(/^Checked in at .* · Good$/)
  const said = async () => (await client.from('plan_checkins').select('feel, note')).data
  deepEqual(await said(), [{ feel: 3, note: 'Cold, but out' }])

  // What is changed later.
  await press("Change today's check in")
  await write('One line about it, if you want', 'Cold')
  await client.from('plan_checkins').update({ note: 'Cold, and worth it' }).eq('plan_id', id)
  await save('Save change')
  await see('Cold, and worth it')
  await press('Take the other')
  await press('Cancel')
  await see(/^Checked in at .* · Good$/)
  deepEqual(await said(), [{ feel: 3, note: 'Cold, and worth it' }])
})

journey("A challenge's day and a week's review go over nothing that another phone has written", async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { client } = person
  const id = crypto.randomUUID()
  const pages = { id, title: 'Read', kind: 'amount', unit: 'pages', target: 300, starts_on: today(), ends_on: today() }
  await client.from('challenges').insert(pages)
  await open(`/challenge/${id}`)
  await press('Log today')
  await write('Amount in pages', '3')
  const { error } = await client
    .from('challenge_logs')
    .insert({ challenge_id: id, local_date: today(), amount: 50, note: 'To the last page' })
  if (error) throw error
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await see('50 pages')
  await press('Take the other')
  // Both locators must meet in one element: the note field itself has to hold the other text, not
  // just some line on the page.
  await page.getByRole('textbox', { name: 'A note, if you like' }).and(page.getByText('To the last page')).waitFor()
  deepEqual((await client.from('challenge_logs').select('amount')).data, [{ amount: 50 }])

  // Opens the review afresh each time. By the second call a week is already saved, so that round
  // changes a row instead of making the first.
  const reviewWith = async (note: string) => {
    await open('/review')
    await press('Next')
    await press('Next')
    await write('A note to yourself', note)
  }
  await reviewWith('Slower')
  await press('Save the week')
  await see('Saved. See you next week.')
  await reviewWith('Slower, and earlier')
  await client.from('weekly_reviews').update({ note: 'The sea was warm' }).eq('user_id', person.id)
  await press('Save the week')
  await see('The sea was warm')
  await press('Keep mine')
  await press('Save the week')
  await see('Saved. See you next week.')
  deepEqual((await client.from('weekly_reviews').select('note')).data, [{ note: 'Slower, and earlier' }])
})

/** Neither below the page's end nor behind the keyboard or the buttons. */
const chooses = (page: Page) =>
  page.waitForFunction(() => {
    const links = [...document.querySelectorAll('[role=link], [role=button], button')]
    const keep = links.filter((link) => link.textContent === 'Keep mine').at(-1)
    if (!keep) return false
    const { x, y, width, height } = keep.getBoundingClientRect()
    // The point is counted from the viewport's corner, and outside it there is no element: in a
    // view 640 high, a button from 700 to 740 has its centre at 720, so the wait goes on.
    const top = document.elementFromPoint(x + width / 2, y + height / 2)
    // The hit may be a part of the button or a wrapper around it. Comparing the text refuses a
    // larger container, which holds the button but other words too.
    return !!top && (keep.contains(top) || top.contains(keep)) && top.textContent === 'Keep mine'
  })

journey('On a small phone with its keyboard up, the choice between two versions comes into view', async (stage) => {
  const { page, person, open, press, write } = stage
  const { client, id: user_id } = person
  await page.setViewportSize({ width: 360, height: 640 })
  // Throws when an insert fails, so that a missing row isn't mistaken for a choice that never came
  // up. The id lets the next row refer to this one.
  const add = async (table: string, row: object) => {
    const { data, error } = await client.from(table).insert(row).select('id').single()
    if (error) throw error
    return data.id as string
  }
  const save = (name: string) => page.getByRole('button', { name, exact: true }).last().click()

  const walk = await add('activity_sessions', { kind: 'walk', local_date: today(), duration_s: 600, distance_m: 900 })
  await open(`/walks/${walk}`)
  await write('Note', 'Along the canal')
  await openKeyboard(page)
  await client.from('activity_sessions').update({ note: 'To the sea' }).eq('id', walk)
  await save('Save note')
  await chooses(page)

  const gym = await add('activity_sessions', { kind: 'gym', local_date: today(), duration_s: 600 })
  const lift = await add('activity_exercises', { session_id: gym, name: 'Bench Press' })
  await add('activity_sets', { exercise_id: lift, set_number: 1, reps: 8, weight_kg: 40 })
  await open('/workouts')
  await press('Name this workout')
  await write('Like Push day or Legs A', 'Push day')
  await openKeyboard(page)
  await client.from('activity_sessions').update({ label: 'Legs' }).eq('id', gym)
  await save('Save the name')
  await chooses(page)

  await open('/settings')
  await write('Bio', 'I swim')
  await openKeyboard(page)
  await client.from('users').update({ bio: 'I run' }).eq('id', user_id)
  await save('Save')
  await chooses(page)

  const routine = await add('routines', { name: 'Morning', part: 'morning' })
  await add('routine_steps', { routine_id: routine, title: 'Stretch' })
  await open(`/routine-edit?id=${routine}`)
  await write('Name', 'Early')
  await openKeyboard(page)
  await client.from('routines').update({ name: 'Sunrise' }).eq('id', routine)
  await save('Save routine')
  await chooses(page)
  await press('Keep mine')
  // With the choice made, the second save must go through, which shows in the editor's address
  // being left.
  await save('Save routine')
  await page.waitForURL((url) => !url.pathname.includes('routine-edit'))

  const todo = await add('todos', { title: 'Milk' })
  await open('/todo')
  await page.getByRole('button', { name: 'Milk' }).click()
  await page.getByLabel('What', { exact: true }).fill('Milk and tea')
  await openKeyboard(page)
  await client.from('todos').update({ title: 'Bread' }).eq('id', todo)
  await save('Save')
  await chooses(page)
})
