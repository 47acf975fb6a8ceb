import { deepEqual } from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { hold } from './finger.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const today = () => new Date().toLocaleDateString('sv')

/** Puts things on somebody's shelves, as another phone of theirs would. */
async function shelve({ person }: Stage, ...rows: object[]): Promise<string[]> {
  const { data, error } = await person.client
    .from('library_items')
    .insert(rows.map((row) => ({ niche: 'books', status: 'planned', ...row })))
    .select('id')
  if (error) throw new Error(error.message)
  return data.map(({ id }) => id)
}

const stored = async ({ person }: Stage, id: string) =>
  (await person.client.from('library_items').select('*').eq('id', id).single()).data

journey('Forty pages in one go tick the reading habit once, and the day tells of the half', async (stage) => {
  const { person, open, see, press, write, page } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await person.client.from('circle_habits').insert({ circle_id: circle?.id, name: 'Read', source: 'reading' })
  const [id = ''] = await shelve(stage, { title: 'Dune', status: 'doing', started_on: today(), progress_total: 80 })

  await open(`/library/${id}`)
  await press('Page 0 of 80 pages, change it')
  await write('Which page are you on?', '40')
  await press('Save')
  await see('Tick Crew when you log?')
  await press(/^Yes$/)
  await see(/^Also ticked in Crew/)
  for (let taps = 0; taps < 3; taps += 1) await press('One page on')
  // Taps that aren't on their way yet are saved when the page is left.
  await press(/^Back$/)
  await until(
    () => stored(stage, id),
    (item) => item?.progress === 43,
  )
  const { data: ticks } = await person.client.from('circle_habit_checkins').select('local_date')
  deepEqual(ticks?.length, 1)

  await open('/day')
  await see('Halfway through Dune')
  await press('Halfway through Dune')
  await see('Page 43')

  // Marked done and taken back: its dates, its story and the day agree.
  await press(/^Done$/)
  await see('Moved to done.')
  await see('Finished reading')
  await see('Started and finished the same day.')
  await press('Undo')
  await page.getByText('Finished reading').waitFor({ state: 'detached' })
  await see('Day 1.')

  // A slip leaves the story, and the thing stays where it is.
  await press(/^Dropped$/)
  await hold(page.getByText('Dropped it', { exact: true }), /^Take it out$/)
  await press(/^Take it out$/)
  await page.getByText('Dropped it', { exact: true }).waitFor({ state: 'detached' })
  deepEqual((await stored(stage, id))?.status, 'dropped')
  // What goes back to where it was isn't said to be safe.
  await stage.offline()
  await press(/^Doing$/)
  await see('Could not move it. Check your connection and try again.')
  await stage.online()
  await open('/day')
  await see('Halfway through Dune')
  deepEqual(await page.getByText('Finished Dune').count(), 0)
})

journey('Two chosen words take no more room, and push none beside them from under the finger', async (stage) => {
  const { open, press, page } = stage
  const [id = ''] = await shelve(stage, { title: 'Dune' })
  await open(`/library/${id}`)
  const rowOf = async (name: string) => (await page.getByRole('button', { name, exact: true }).boundingBox())?.y
  await press('Hopeful')
  await press('Funny')
  deepEqual(await rowOf('Light'), await rowOf('Comforting'))
})

journey("Two phones write about a thing, and neither's words are lost", async (stage) => {
  const { person, open, see, press, write, page, loseAnswer } = stage
  const [id = '', ...others] = await shelve(stage, ...['Dune', 'Emma', 'Stoner', 'Kim', 'Ulysses', 'Sula'].map(named))
  await open(`/library/${id}`)
  await write('What did you make of it? Only you can read this.', 'Sand everywhere.')

  // Meanwhile, on another phone.
  await person.client
    .from('library_items')
    .update({ note: 'Worms!', labels: ['rewatch'] })
    .eq('id', id)
  await person.client.rpc('library_set_up_next', { _ids: others })

  await press('Save')
  await see('Worms!\n\nSand everywhere.')
  await write('Add a label', 'stalled')
  await press('Add this label')
  await see('rewatch')
  await see('stalled')

  await press('Put it in Up next')
  await see('Up next holds five')
  await press(/^2 Stoner/)
  await see('Number 5 in Up next')
  const { data } = await person.client
    .from('library_items')
    .select('title')
    .not('up_next_pos', 'is', null)
    .order('up_next_pos')
  deepEqual(
    data?.map(({ title }) => title),
    ['Emma', 'Kim', 'Ulysses', 'Sula', 'Dune'],
  )

  // A thought whose answer got lost is one thought.
  await write('What is it doing to you right now?', 'Thirsty.')
  await loseAnswer(/library_notes/)
  await press(/^Add$/)
  await see('No connection right now. Nothing was lost. Try again.')
  await press(/^Add$/)
  await page.getByText('Thirsty.').and(page.locator(':not(textarea)')).waitFor()
  const { data: notes } = await person.client.from('library_notes').select('body')
  deepEqual(notes, [{ body: 'Thirsty.' }])
  deepEqual(await stored(stage, id).then((item) => [item?.note, item?.labels]), [
    'Worms!\n\nSand everywhere.',
    ['rewatch', 'stalled'],
  ])

  // Nobody else finds it, and taken off it is gone for its owner too.
  const stranger = await stage.another('Ben')
  await stranger.open(`/library/${id}`)
  await stranger.see('Not on your shelves')
  await press('Take off the shelf')
  await press('Take it off')
  await until(
    () => stored(stage, id),
    (item) => item === null,
  )
})

journey('A thought that was left while it saved, and failed, keeps its mood and its day', async (stage) => {
  const { person, open, see, press, write, page } = stage
  const [id = ''] = await shelve(stage, { title: 'Dune', status: 'doing' })
  await open('/library')
  await press(/^Dune/)
  await press('Grateful')
  await write('What is it doing to you right now?', 'Sand everywhere.')
  await write('Add a label', 'rewat')
  await press('Which day: Today')
  await press('Yesterday')
  const goOn = await holdRequests(stage, /library_notes/)
  await press(/^Add$/)
  await press(/^Back$/)
  await press(/^Dune/)
  await page.getByRole('button', { name: 'Which day: Yesterday' }).waitFor()
  await page.getByPlaceholder('Add a label').and(page.locator('[value="rewat"]')).waitFor()
  await stage.offline()
  goOn()
  await see('No connection right now. Nothing was lost. Try again.')
  await stage.online()
  await press(/^Add$/)
  const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))
  const notes = async () => (await person.client.from('library_notes').select('item_id, mood, local_date')).data ?? []
  await until(notes, (all) => all.length > 0)
  deepEqual(await notes(), [{ item_id: id, mood: 'grateful', local_date: yesterday }])
  await page.getByRole('button', { name: 'Which day: Today' }).waitFor()
})

journey(
  'Pages go on from what was pressed last on a page that was left, and a date that was picked stays',
  async (stage) => {
    const { see, press, open, page } = stage
    const [id = ''] = await shelve(stage, { title: 'Dune', status: 'doing', started_on: '2025-01-01', progress: 40 })
    await open('/library')
    await press(/^Dune/)
    await see('Page 40')
    const goOn = await holdRequests(stage, /library_items/)
    await press('4 of 5')
    for (const far of ['Page 43', 'Page 46']) {
      for (let taps = 0; taps < 3; taps += 1) await press('One page on')
      await press(/^Back$/)
      await press(/^Dune/)
      await see(far)
    }
    await see('Loved it')
    goOn()
    await until(
      () => stored(stage, id),
      (item) => item?.progress === 46 && item.rating === 4,
    )

    // A page that is stored leaves the field open in which the next one is typed.
    const store = await holdRequests(stage, /library_items/)
    const field = page.getByLabel('Which page are you on?')
    await press(/^Page 46 .*change it$/)
    await field.fill('50')
    await press(/^Save$/)
    await press(/^Page 50 .*change it$/)
    await field.waitFor({ state: 'detached' })
    await press(/^Page 50 .*change it$/)
    await field.fill('60')
    store()
    await until(
      () => stored(stage, id),
      (item) => item?.progress === 50,
    )
    await settled(page)
    deepEqual(await field.inputValue(), '60')

    // The move is stored while the date that was picked since is still on its way.
    let release = () => {}
    const held = new Promise<void>((done) => {
      release = done
    })
    await page.route(/library_items/, async (route) => {
      const body = route.request().postData() ?? ''
      if (body.includes('finished_on') && !body.includes('status')) await held
      await route.fallback()
    })
    const move = await holdRequests(stage, /library_items/)
    await press(/^Done$/)
    await page.getByRole('button', { name: /^Finished/ }).click()
    await press('Yesterday')
    const day = page.getByRole('button', { name: /^Finished.*Yesterday/ })
    await day.waitFor()
    move()
    await see('Moved to done.')
    await day.waitFor({ timeout: 100 })
    release()
    const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))
    await until(
      () => stored(stage, id),
      (item) => item?.status === 'done' && item.finished_on === yesterday,
    )
  },
)

journey('Whoever leaves before Up next turns out to be full reads it in a note', async (stage) => {
  const { person, open, see, press } = stage
  await shelve(stage, { title: 'Dune' })
  const others = await shelve(stage, ...['Emma', 'Stoner', 'Kim', 'Ulysses', 'Sula'].map(named))
  await person.client.rpc('library_set_up_next', { _ids: others })
  await open('/library')
  await press(/^Planned/)
  await press(/^Dune/)
  const goOn = await holdRequests(stage, /library_items/)
  await press('Put it in Up next')
  await press(/^Back$/)
  goOn()
  await see('Up next holds five. Move one back to its shelf first.')
})

const named = (title: string) => ({ title })
