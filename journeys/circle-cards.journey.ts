import assert from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

/** Ada's circle, in which Ben is as well. */
async function withBen(ada: Stage) {
  const ben = await ada.another('Ben')
  const { data } = await ada.person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const { id = '', join_code: code = '' } = data ?? {}
  await ben.person.client.rpc('join_circle', { code })
  return { ben, id, path: `/circle/${id}` }
}

journey('An answer that was begun before midnight belongs to its own question', async (ada) => {
  const { page, open, see, press, write } = ada
  const { ben, id, path } = await withBen(ada)
  const answer = { circle_id: id, date: new Date().toLocaleDateString('sv'), answer: 'The rain on the roof' }
  await ben.person.client.from('circle_prompt_answers').insert(answer)
  await open(path)
  await see('1 answered, sealed until you do')
  await write(/^Answer first/, 'My sister singing')
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see("Yesterday's question")
  await press(/^Answer$/)
  await see('The rain on the roof')
  await see('My sister singing')
  await press("Go on to today's")
  await see("Today's question")
  await see('Be the first to answer')
})

journey('An answer that was given is not asked for again, though the others could not be read', async (ada) => {
  const { page, open, see, press, write } = ada
  const { path } = await withBen(ada)
  await open(path)
  await write(/^Answer first/, 'My sister singing')
  const answers = '**/rest/v1/circle_prompt_answers*'
  await page.route(answers, (route) => (route.request().method() === 'POST' ? route.continue() : route.abort()))
  await press(/^Answer$/)
  await see("Couldn't load today's answers")
  await page.unroute(answers)
  await press(/try again/i)
  await see('1 still writing. Their answer appears here.')
})

journey('A circle finds a habit and a goal, and its members cheer each other on', async (ada) => {
  const { page, open, see, press, write } = ada
  const { ben, path } = await withBen(ada)
  await open(path)
  await press(/^Pick one habit/)
  await press(/Write one line$/)
  await press('Start keeping it')
  await press('I did it today')
  await see('1 of 2 have done it today')
  await press('Nudge Ben')
  await see('Sent to Ben.')

  await press('New goal')
  await write(/^Title/, 'Morning walks')
  await write(/^Daily action/, 'Walk 15 min')
  // It stands there before the list is read again.
  const read = await holdRequests(ada, /circle_goal_days/)
  await press('Add goal')
  await see('Morning walks')
  read()
  await page.getByRole('checkbox', { name: 'Morning walks' }).click()
  await see('1 done today')
  await ben.open(path)
  await ben.page.getByRole('checkbox', { name: 'Morning walks' }).click()
  await ben.see('2 done today')
  await ben.see('1 together')

  await press('Change the habit')
  await write(/^The habit$/, 'Write two lines')
  await see(/^Changing this starts a new streak/)
  // Whoever closes the sheet while it saves finds the words there, should that fail.
  const habits = '**/rest/v1/circle_habits*'
  let fail = () => {}
  const closed = new Promise<void>((done) => {
    fail = done
  })
  await page.route(habits, (route) => closed.then(() => route.fulfill({ status: 500, json: { message: 'broken' } })))
  await press('Change it')
  await page.keyboard.press('Escape')
  await page.getByLabel('The habit', { exact: true }).waitFor({ state: 'detached' })
  fail()
  await see(/^Could not save the shared habit/)
  await page.unroute(habits)
  await press('Change the habit')
  assert.equal(await page.getByLabel('The habit', { exact: true }).inputValue(), 'Write two lines')
  await press('Change it')
  await page.getByRole('heading', { name: 'Write two lines' }).waitFor()
  await see('Nobody has yet today')
})

journey("A goal's check-in stands there for whoever comes back, and says so where it failed", async (ada) => {
  const { page, person, open, see, press, offline } = ada
  const { id: circle_id } = await withBen(ada)
  const goal = { circle_id, title: 'Walks', action: 'Every day', created_by: person.id }
  await person.client.from('circle_goals').insert(goal)
  const box = (checked: boolean) => page.getByRole('checkbox', { name: 'Walks', checked }).filter({ visible: true })
  await open('/circles')
  await press(/^Crew/)
  const fail = await holdRequests(ada, /rpc\/circle_check_in/)
  await box(false).click()
  await box(true).waitFor()
  await press('Back')
  const read = page.waitForResponse(/rpc\/circle_goal_days/)
  await press(/^Crew/)
  await read
  await page.waitForTimeout(300)
  assert.equal(await box(true).count(), 1)
  await press('Back')
  await offline()
  fail()
  await see('That check-in did not save. Try again.')
  await press(/^Crew/)
  await box(false).waitFor()
})

journey('The chat leads to the box for an answer, and words that another phone was quicker than stay', async (ada) => {
  const { page, person, open, see, press } = ada
  const { id: circle_id } = await withBen(ada)
  await person.client.from('circle_habits').insert({ circle_id, name: 'Walk 30 minutes', source: 'walk' })
  await open(`/chat/${circle_id}?kind=circle&title=Crew`)
  await page.getByRole('link', { name: /Answer$/ }).click()
  const box = page.getByPlaceholder(/^Answer first/)
  await box.waitFor()
  await settled(page)
  // The keyboard would cover it further down.
  const { y = 0 } = (await box.boundingBox()) ?? {}
  assert.ok(y > 0 && y < 400, `The box stands at ${y}`)

  await box.fill('The rain on the roof, and my sister singing')
  const date = new Date().toLocaleDateString('sv')
  await person.client.from('circle_prompt_answers').insert({ circle_id, date, answer: 'Rain' })
  await press(/^Answer$/)
  await see('Your first answer is there already.')
  await see('The rain on the roof, and my sister singing')
  await press('Delete what you wrote')
  await page.getByText('Your first answer is there already.').waitFor({ state: 'detached' })
  await see('Rain')
})
