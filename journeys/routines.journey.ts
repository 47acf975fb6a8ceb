import { settled } from '../scripts/tools/phone.ts'
import { tap } from './finger.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

const dayAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)

const tick = ({ page }: Stage, name: string) => page.getByRole('checkbox', { name }).click()

/** A routine for any time, whose second step keeps a habit. */
async function aRoutine({ client }: Stage['person'], minutes: number | null = null) {
  const { data: habit } = await client.from('habits').insert({ name: 'Stretch' }).select('id').single()
  const { data: routine } = await client.from('routines').insert({ name: 'Tea', part: 'anytime' }).select('id').single()
  await client.from('routine_steps').insert([
    { routine_id: routine?.id, title: 'Boil water', minutes, sort_order: 0, habit_id: null },
    { routine_id: routine?.id, title: 'Stretch a little', minutes: null, sort_order: 1, habit_id: habit?.id },
  ])
  return routine?.id as string
}

journey('A routine is ticked on Today, taken back, new the next morning, and put away', async (stage) => {
  const { page, person, open, see, press, offline, online } = stage
  await aRoutine(person)
  await open('/')
  await see('First: Boil water')
  await offline()
  await tick(stage, 'Boil water')
  await see("That tick didn't save. Check your connection and try again.")
  await see('First: Boil water')
  await online()

  await tick(stage, 'Boil water')
  await see('Next: Stretch a little')
  await see('1 of 2')
  // Taken back and ticked again at once, it is ticked, and nothing has failed.
  const undo = await holdRequests(stage, /rest\/v1\/routine_run_steps/)
  await press('Undo')
  await tick(stage, 'Boil water')
  undo()
  await settled(page)
  await see('Next: Stretch a little')
  if (await page.getByText("Couldn't undo that").count()) throw new Error('It says that it failed')
  await page.getByText('Ticked.').waitFor({ state: 'detached' })
  await tick(stage, 'Stretch a little')
  await see('Ticked.')
  await press('Undo')
  await see('Next: Stretch a little')
  await see('Took back the tick on Stretch.')
  await page.reload()
  await see('Tea, 1 of 2 steps')
  await see('Next: Stretch a little')

  // What it said of the habit was about its day.
  await tick(stage, 'Stretch a little')
  await see('Ticked.')
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('First: Boil water')
  if (await page.getByText('Also kept Stretch').count()) throw new Error('A new day begins with a habit that was kept')

  await press('First: Boil water. Opens Tea')
  await press('Edit')
  await press('Put this routine away')
  await page.getByRole('button', { name: 'Put away', exact: true }).click()
  await see('You put this routine away.')
})

journey('Whoever ticks a whole routine on its own page, and leaves it, finds the next one on Today', async (stage) => {
  const { person, open, see, press } = stage
  await aRoutine(person)
  const walk = { name: 'Walk', part: 'anytime', sort_order: 1 }
  const { data: next } = await person.client.from('routines').insert(walk).select('id').single()
  await person.client.from('routine_steps').insert({ routine_id: next?.id, title: 'Shoes on' })
  // One that has nothing to do today takes nobody's place.
  await person.client.from('routines').insert({ name: 'Bins', part: 'anytime', sort_order: 2 })
  await open('/')
  await press('First: Boil water. Opens Tea')
  for (const step of ['Boil water', 'Stretch a little']) await tick(stage, step)
  await see("That's everything.")
  await press('Back')
  await see('First: Shoes on')
  // After the others it is there again, for "Finish".
  await tick(stage, 'Shoes on')
  await press('Continue Tea')
  await press('Finish')
})

journey(
  'On a slow line the last choice between all steps and the lighter ones counts, and Today knows of a tick',
  async (stage) => {
    const { page, person, open, see, press, keep } = stage
    await aRoutine(person)
    await person.client.from('routine_steps').update({ essential: true }).eq('title', 'Stretch a little')
    await keep({ [`wendlow:routine:lighter-until:${person.id}`]: dayAgo(-1) })
    await open('/')
    await press('First: Boil water. Opens Tea')
    await press('Lighter version')
    await tick(stage, 'Stretch a little')
    await see('Also kept Stretch for today.')
    await tick(stage, 'Stretch a little')
    await see('Took back the tick on Stretch.')
    const choose = await holdRequests(stage, /rest\/v1\/routine_runs/)
    for (const choice of ['Show all steps', 'Lighter version', 'Show all steps']) await press(choice)
    choose()
    await settled(page)
    const answer = await holdRequests(stage, /rest\/v1\/routine_run_steps/)
    await tick(stage, 'Boil water')
    await press('Back')
    await see('Next: Stretch a little')
    answer()
    await settled(page)
    await see('Next: Stretch a little')
    const { data } = await person.client.from('routine_runs').select('lighter, routine_run_steps(status)')
    if (JSON.stringify(data) !== '[{"lighter":false,"routine_run_steps":[{"status":"done"}]}]') {
      throw new Error(`Not what was pressed last: ${JSON.stringify(data)}`)
    }
  },
)

journey('A routine whose first steps never arrived gets them once, though it is left meanwhile', async (stage) => {
  const { page, person, open, see, press } = stage
  await person.client.from('routines').insert({ name: 'Morning', part: 'morning' })
  await open('/routine')
  await press(/^Start$/)
  await see('Add them again')
  const add = await holdRequests(stage, /rest\/v1\/routine_steps/)
  await press('Add them again')
  await press('Back')
  await press(/^Start$/)
  add()
  await see('Glass of water')
  await settled(page)
  const { data } = await person.client.from('routine_steps').select('title')
  if (data?.length !== 5) throw new Error(`Not each once: ${JSON.stringify(data)}`)
})

journey('A routine that is left while its form saves has the steps of its form, and no others', async (stage) => {
  const { page, person, open, see, press, keep } = stage
  await keep({ 'wendlow.browser.notices': 'granted' })
  await open('/routine')
  await press('Evening wind down')
  await press('Change it first')
  const save = await holdRequests(stage, /rest\/v1\/routine_steps/)
  await press('Save routine')
  await press('Back')
  await press(/^Start$/)
  await page.waitForTimeout(1000)
  if (await page.getByText('has no steps').count()) throw new Error('Steps on their way are said to be lost')
  await press('Back')
  await press('Use as is')
  save()
  await press(/^Start$/)
  await see('0 of 5 done')
  await settled(page)
  const { data } = await person.client.from('routines').select('remind_at, routine_steps(title)')
  if (data?.length !== 1 || data[0]?.remind_at || data[0]?.routine_steps.length !== 5) {
    throw new Error(`Not as its form has it: ${JSON.stringify(data)}`)
  }
})

journey('While the form of a routine begins anew, nothing is typed into it that would be lost', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const name = page.getByLabel('Name', { exact: true })
  await open(`/routine-edit?id=${await aRoutine(person)}`)
  await write('Name', 'Green tea')
  await untilKept(page, 'Green tea')
  await page.reload()
  await see('Picked up where you left off.')
  const answer = await holdAnswer(stage, /rest\/v1\/routines/)
  await press('Start over')
  await page.waitForTimeout(300)
  if (await name.isEditable()) throw new Error('It can still be typed into')
  await answer()
  await until(
    () => name.inputValue(),
    (now) => now === 'Tea',
  )
  await name.fill('Black tea')
})

journey('A run goes on past midnight with its own day, and begins anew once a laptop has slept', async (stage) => {
  const { page, person, open, see } = stage
  const id = await aRoutine(person)
  const [today, tomorrow] = [dayAgo(0), dayAgo(-1)]
  const days = async () => (await person.client.from('routine_runs').select('local_date').order('local_date')).data
  const isStored = (...wanted: string[]) =>
    until(days, (rows) => rows?.map(({ local_date }) => local_date).join() === wanted.join())
  await page.clock.install({ time: new Date(`${today}T23:30`) })
  await open(`/routine-run?id=${id}`)
  await see('0 of 2 done')
  await see('Any time')

  await page.clock.runFor(3_000_000)
  await see(/^Any time · /)
  await tick(stage, 'Boil water')
  await isStored(today)
  await page.clock.fastForward(7 * 3_600_000)
  await see('0 of 2 done')
  await see('Any time')
  await tick(stage, 'Boil water')
  await isStored(today, tomorrow)
})

journey("A routine's notice leads back to its running timer, and never to an earlier day", async (stage) => {
  const { page, person, open, see, press, keep } = stage
  const id = await aRoutine(person, 10)
  const data = { kind: 'routine', routineId: id, url: `/routine-run?id=${id}` }
  const content = { title: 'Tea', body: 'Time for tea', data, sticky: true }
  const notice = { identifier: 'tea', at: 0, content }
  const edit = async () => {
    // The notice stands over the button.
    await page.getByRole('button', { name: 'Edit' }).dispatchEvent('click')
    await see('Edit routine')
  }
  await keep({ 'wendlow.browser.notices': 'granted', 'wendlow.browser.notice:tea': JSON.stringify(notice) })
  await open(`/routine-run?id=${id}&date=${dayAgo(0)}`)
  await press('Start 10 min timer')
  await edit()
  await press('Time for tea')
  await page.getByRole('button', { name: 'Pause timer' }).filter({ visible: true }).waitFor()

  await keep({ 'wendlow.browser.notice:tea': JSON.stringify(notice) })
  await open(`/routine-run?id=${id}&date=${dayAgo(1)}`)
  await see('Boil water')
  await edit()
  await press('Time for tea')
  await page.waitForURL(({ pathname, searchParams }) => pathname === '/routine-run' && !searchParams.has('date'))
})

journey('A run is answered step by step, timed, finished with a line and opened again', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = await aRoutine(person, 1)
  await open(`/routine-run?id=${id}`)
  await tap(page.getByRole('button', { name: 'Start 1 min timer' }), 2)
  await press('Pause timer')
  await see('Tap to resume')
  // Two first answers at once make one run. (One mouse can't press two boxes in the same moment.)
  await page.getByRole('checkbox').evaluateAll((boxes) => {
    for (const box of boxes) (box as HTMLElement).click()
  })
  await see("That's everything.")
  await see('Also kept Stretch for today.')
  await write('A line about it, if you like', 'Slow, and good for it.')
  await untilKept(page, 'Slow, and good for it.')
  await page.reload()
  await press('Finish')
  await see(/^Done at /)
  await see('Slow, and good for it.')
  await press('Reopen')
  await tick(stage, 'Stretch a little')
  await see('Took back the tick on Stretch.')
  await press('Finish for today')
  await see(/^Done at /)
})

journey('A line about a run stays in view where another phone has finished that run meanwhile', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await open(`/routine-run?id=${await aRoutine(person)}`)
  await tick(stage, 'Boil water')
  await tick(stage, 'Stretch a little')
  await write('A line about it, if you like', 'The kettle sang')
  const finished_at = new Date().toISOString()
  await person.client.from('routine_runs').update({ finished_at, note: 'Quick' }).eq('user_id', person.id)
  await press('Finish')
  await see(/^Done at /)
  await see('Quick')
  await press('Keep mine')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await press('Reopen')
  await press('Finish')
  await see('The kettle sang')
  const { data } = await person.client.from('routine_runs').select('note')
  if (data?.[0]?.note !== 'The kettle sang') throw new Error(`Not what was kept: ${JSON.stringify(data)}`)
})

journey(
  'A line that is being written stays so, though the tick on Today that ends its run is answered',
  async (stage) => {
    const { page, person, open, see, press, write } = stage
    const field = 'A line about it, if you like'
    const note = async () => (await person.client.from('routine_runs').select('note')).data?.[0]?.note
    await aRoutine(person)
    await open('/')
    await tick(stage, 'Boil water')
    await see('Next: Stretch a little')
    await settled(page)
    const letGo = await holdRequests(stage, /rest\/v1\/routine_run_steps/)
    await tick(stage, 'Stretch a little')
    await press(/^Continue Tea/)
    await write(field, 'It was good to sit')
    await untilKept(page, 'It was good to sit')
    letGo()
    await see(/^Done at /)
    await settled(page)
    if (await note()) throw new Error('Half a line was sent')
    await write(field, 'It was good to sit by the window')
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    await press('Reopen')
    if ((await note()) !== 'It was good to sit by the window') throw new Error(`Not the whole line: ${await note()}`)
  },
)

journey('A break that is left while it is saved is found again at work, and begins once', async (stage) => {
  const { page, person, open, see, press, loseAnswer } = stage
  const start = page.getByRole('button', { name: 'Start the break' })
  await aRoutine(person)
  await open('/routine')
  await press("I'm away")
  const letGo = await holdRequests(stage, /rest\/v1\/routine_away$/)
  await start.click()
  await page.keyboard.press('Escape')
  await start.waitFor({ state: 'detached' })
  await press('Back')
  await press('Open menu')
  await press(/^Routine/)
  await press("I'm away")
  await start.and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
  letGo()
  await start.waitFor({ state: 'detached' })
  await see(/^All routines are resting/)
  await press("I'm back")
  await see("I'm away")
  const { data } = await person.client.from('routine_away').select('id')
  if (data?.length !== 0) throw new Error(`Still on a break: ${JSON.stringify(data)}`)

  // The sheet stays until the page shows the break: on one that doesn't yet, a second one would be started.
  await press("I'm away")
  const read = await holdRequests(stage, /rest\/v1\/routine_away\?/)
  const stored = page.waitForResponse(/rest\/v1\/routine_away$/)
  await start.click()
  await stored
  await page.waitForTimeout(1000)
  await start.and(page.locator(':disabled, [aria-disabled=true]')).waitFor({ timeout: 1000 })
  read()
  await start.waitFor({ state: 'detached' })
  await see(/^All routines are resting/)

  // One whose answer got lost is there as soon as the page is read again, and nobody is asked to start it once more.
  await press("I'm back")
  await press("I'm away")
  await loseAnswer(/rest\/v1\/routine_away$/)
  await start.click()
  await see("That didn't save. Try again.")
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await start.waitFor({ state: 'detached' })
  await see(/^All routines are resting/)
})

journey('One of two routines rests, and the other goes on', async (stage) => {
  const { page, person, open, press } = stage
  await aRoutine(person)
  const { data } = await person.client.from('routines').insert({ name: 'Bread', part: 'anytime' }).select('id').single()
  await person.client.from('routine_steps').insert({ routine_id: data?.id, title: 'Feed the dough' })
  await open('/routine')
  await press("I'm away")
  await page.getByRole('button', { name: 'Bread', exact: true }).click()
  await press('3 days')
  // On its way down the sheet still speaks of that one alone.
  const otherwise = page.waitForFunction(() => {
    const chosen = document.querySelector('[role=dialog] [aria-pressed=true]')?.textContent
    return chosen !== 'Bread' && `${chosen}`
  })
  await press('Start the break')
  if ((await (await otherwise).jsonValue()) === 'All routines') throw new Error('It says that all rest')
  await page.getByLabel("I'm back to Bread").waitFor()
  await page.getByRole('button', { name: 'Start Tea' }).waitFor()
  const { data: stored } = await person.client.from('routine_away').select('routine_id')
  if (stored?.map((away) => away.routine_id).join() !== data?.id) throw new Error(`Rests: ${JSON.stringify(stored)}`)
})

journey('A line that is deleted to write another keeps its field, though the run is finished', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await open(`/routine-run?id=${await aRoutine(person)}`)
  await tick(stage, 'Boil water')
  await tick(stage, 'Stretch a little')
  await write('A line about it, if you like', 'The kettle sang')
  await person.client.from('routine_runs').update({ finished_at: new Date().toISOString() }).eq('user_id', person.id)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see(/^Done at /)
  await write('A line about it, if you like', '')
  await page.waitForTimeout(300)
  await write('A line about it, if you like', 'Slow')
  await press(/^Save$/)
  await press('Reopen')
})

journey("A run that was begun before midnight ends as one run, also after an hour's sleep", async (stage) => {
  const { page, person, open, see, press } = stage
  const id = await aRoutine(person, 60)
  await page.clock.install({ time: new Date(`${dayAgo(0)}T23:50`) })
  await open(`/routine-run?id=${id}`)
  await press('Start 60 min timer')
  await page.clock.fastForward(4_200_000)
  await see("Time's up")
  await tick(stage, 'Boil water')
  await see('Finish for today')
  await page.clock.fastForward(4_200_000)
  await tick(stage, 'Stretch a little')
  await see('Also kept Stretch for today.')
  await press('Finish')
  await see(/^Done at /)
  const { data: runs } = await person.client.from('routine_runs').select('finished_at')
  if (runs?.length !== 1 || !runs[0]?.finished_at) throw new Error(`Not one finished run: ${JSON.stringify(runs)}`)
})

journey('A starting point is taken as it is, changed, and saved after a lost connection', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await open('/routine')
  await see('No routines yet')
  await press('Evening wind down')
  await see('Ten minute tidy')
  // It comes onto the list with its steps.
  const letGo = await holdRequests(stage, /rest\/v1\/routine_steps/)
  await press('Use as is')
  await press(/^Allow$/)
  await until(
    async () => (await person.client.from('routines').select('id')).data,
    (routines) => routines?.length === 1,
  )
  await page.waitForTimeout(1000)
  if (await page.getByText('No steps yet').count()) throw new Error('It is said to have no steps')
  letGo()
  await press('Edit Evening wind down')
  await write('Step 1, its name', 'Tidy for ten minutes')
  await page.getByRole('button', { name: 'Remove step' }).nth(1).click()
  await see("Removed Set out tomorrow's things.")
  await press('Add steps')
  await page.getByRole('checkbox', { name: 'Lock up' }).click()
  await press('Add 1 step')
  await offline()
  await press('Save routine')
  await see("Your routine didn't save. Check your connection and try again.")
  // The words wait on the phone, also when the form is left.
  await press('Back')
  await online()
  await press('Edit Evening wind down')
  await see('Picked up where you left off.')
  await press('Save routine')
  await press("I'm away")
  await press('3 days')
  await press('Start the break')
  await see(/^All routines are resting/)
  await press("I'm back")
  await see("I'm away")

  const { data } = await person.client
    .from('routines')
    .select('name, routine_steps(title, archived_at)')
    .order('sort_order', { referencedTable: 'routine_steps' })
  const steps = data?.[0]?.routine_steps.filter((step) => !step.archived_at).map(({ title }) => title)
  const wanted = ['Tidy for ten minutes', 'Screens away', "Write tonight's page", 'Read', 'Lock up']
  if (data?.length !== 1 || JSON.stringify(steps) !== JSON.stringify(wanted))
    throw new Error(`Not the routine that was saved: ${JSON.stringify(data)}`)
})

journey('A starting point that failed to save and is then changed first is there once', async (stage) => {
  const { page, person, open, see, press, write, offline, online, loseAnswer } = stage
  await open('/routine')
  await press('Evening wind down')
  await press('Use as is')
  await offline()
  await press(/^Allow$/)
  await see("That didn't save. Try again.")
  await online()
  await press('Change it first')
  await write('Name', 'Evening calm')
  await press('Save routine')
  await press('Edit Evening calm')
  await press('Back')
  await press('Use as is')
  await press('Edit Evening wind down')
  if (await page.getByText("That didn't save").count()) throw new Error('What was saved is said not to be')
  const { data } = await person.client.from('routines').select('name').order('sort_order')
  const names = data?.map(({ name }) => name).join()
  if (names !== 'Evening calm,Evening wind down') throw new Error(`Not these two: ${names}`)

  // Where the routine arrived without its steps, the form has them all the same.
  await press('Back')
  await press("Kids' bedtime")
  await loseAnswer(/rest\/v1\/routines/)
  await press('Use as is')
  await see("That didn't save. Try again.")
  await page.getByRole('button', { name: "Edit Kids' bedtime" }).waitFor()
  await press('Change it first')
  await write('Step 2, its name', 'Clean pyjamas')
  await press('Save routine')
  await press("Edit Kids' bedtime")
  const stored = await person.client.from('routines').select('routine_steps(title)').eq('name', "Kids' bedtime")
  const steps = stored.data?.[0]?.routine_steps.length
  if (stored.data?.length !== 1 || !steps || steps < 3) throw new Error(`Not one: ${JSON.stringify(stored.data)}`)
})

journey('A starting point whose answer got lost is there once, though its list brings it late', async (stage) => {
  const { page, person, open, see, press, loseAnswer } = stage
  await open('/routine')
  await press('Evening wind down')
  const list = /rest\/v1\/routines\?.*order=/
  const letGo = await holdRequests(stage, list)
  // The press looks there before it saves.
  await page.route(list, (route) => route.continue(), { times: 1 })
  await loseAnswer(/rest\/v1\/routines/)
  await press('Use as is')
  await press(/^Allow$/)
  await see("That didn't save. Try again.")
  await press('Back')
  await press('Open menu')
  await press(/^Routine/)
  await press('Evening wind down')
  await press('Use as is')
  letGo()
  await press('Edit Evening wind down')
  // Its steps are stored after it.
  const stored = async () => (await person.client.from('routines').select('name, routine_steps(title)')).data
  const routines = await until(stored, (found) => !!found?.[0]?.routine_steps.length)
  if (routines?.length !== 1) throw new Error(`Not one: ${JSON.stringify(routines)}`)

  // Left while it is saved, it is still at work there.
  await press('Back')
  await press("Kids' bedtime")
  const looked = await holdAnswer(stage, list)
  await press('Use as is')
  await press('Back')
  await press('Open menu')
  await press(/^Routine/)
  const use = page.getByRole('button', { name: 'Use as is' })
  await use.and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
  await looked()
  await press("Edit Kids' bedtime")

  // One that came without its steps can still be had whole after its screen was left.
  await press('Back')
  await press('Evening skincare')
  await loseAnswer(/rest\/v1\/routines/)
  await press('Use as is')
  await page.getByRole('button', { name: 'Edit Evening skincare' }).waitFor()
  await see("That didn't save. Try again.")
  await press('Back')
  await press('Open menu')
  await press(/^Routine/)
  await page.getByRole('button', { name: 'Evening skincare', exact: true }).click()
  await press('Change it first')
  await page.getByLabel('Step 2, its name').waitFor()
  const made = (await stored())?.filter(({ name }) => name === 'Evening skincare')
  if (made?.length !== 1 || !made[0]?.routine_steps.length) throw new Error(`Not one: ${JSON.stringify(made)}`)
})

journey('A step says nothing wrong of its habit while that is being kept', async (stage) => {
  const { page, person, open, see } = stage
  await open(`/routine-run?id=${await aRoutine(person)}`)
  await see('Also keeps Stretch')
  await settled(page)
  const answer = await holdRequests(stage, /rest\/v1\/routine_run/)
  await tick(stage, 'Stretch a little')
  await page.getByRole('checkbox', { name: 'Stretch a little', checked: true }).waitFor()
  await see('Also keeps Stretch')
  await holdRequests(stage, /rest\/v1\/habits/)
  answer()
  await see('Also kept Stretch for today.')
  await page.getByText('Kept Stretch', { exact: true }).waitFor({ timeout: 3000 })
  await tick(stage, 'Boil water')
  await page.getByRole('checkbox', { name: 'Boil water', checked: true }).waitFor()
  await page.getByText('Kept Stretch', { exact: true }).waitFor({ timeout: 3000 })
})
