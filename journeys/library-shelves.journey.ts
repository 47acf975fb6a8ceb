import { deepEqual, equal } from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey("A thing is moved, labelled and found again, and another phone's words about it stay", async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  const { client } = person
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const named = (title: string) => ({ id: crypto.randomUUID(), niche: 'books', title, status: 'planned' })
  const books = ['Kim', 'Emma', 'Sula', 'Dune'].map(named)
  const dune = books[3]?.id
  await client.from('library_items').insert(books)
  await client.from('library_quotes').insert({ item_id: dune, body: 'Fear is the mind-killer.', local_date: today })
  const stored = async () =>
    (await client.from('library_items').select('status, started_on, note, labels').eq('id', dune).single()).data

  await open('/library')
  await press(/^Books/)
  await see('4 things')
  await page.getByRole('group', { name: 'Move Dune' }).getByText('Doing').click()
  await see('Dune moved to doing')
  await loseAnswer(/rest\/v1\/library_items/)
  await press('Undo')
  await until(stored, (item) => item?.status === 'planned' && item.started_on === null)

  // Moved on from its page meanwhile, it isn't said to have come to where it was.
  const goOn = await holdRequests(stage, /rest\/v1\/library_items/)
  await page.getByRole('group', { name: 'Move Emma' }).getByText('Doing').click()
  await press(/^Emma/)
  await press('Its dates, story and rating')
  await press(/^Done$/)
  goOn()
  await see('Moved to done.')
  equal(await page.getByText('Emma moved to doing').count(), 0)
  await press(/^Back$/)

  // A label that was added on the sheet goes along to the thing's page.
  await press(/^Sula/)
  await write('Add a label', 'for June')
  await page.getByPlaceholder('Add a label').press('Enter')
  await press('Its dates, story and rating')
  await page.getByRole('button', { name: 'Remove for June' }).waitFor()
  await press(/^Back$/)

  // The sheet is open while another phone writes a note and a label.
  await press(/^Dune/)
  await write('Add a label', 'rewatch')
  await write('What did you make of it? Only you can read this.', 'Sand everywhere.')
  await client
    .from('library_items')
    .update({ note: 'Worms!', labels: ['stalled'] })
    .eq('id', dune)
  await page.route(/rest\/v1\/library_items/, (route) =>
    route.request().method() === 'PATCH'
      ? route.fulfill({ status: 500, json: { message: 'broken' } })
      : route.fallback(),
  )
  await press(/^Save$/)
  await see(/^Could not save the labels/)
  await page.unroute(/rest\/v1\/library_items/)
  await page.mouse.click(180, 8)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press(/^Dune/)
  await page.getByRole('button', { name: 'Take off the label rewatch' }).waitFor()
  await press(/^Save$/)
  const item = await until(stored, (now) => now?.note !== 'Worms!')
  deepEqual([item?.note, item?.labels], ['Worms!\n\nSand everywhere.', ['stalled', 'rewatch']])
  await see('rewatch')

  await press(/^Back$/)
  await see('Planned')
  await stage.offline()
  await write('Search everything you have', 'mind killer')
  await see('“Fear is the mind-killer.”')
  await stage.online()
  await write('Search everything you have', 'mind kiler')
  await see('Nothing matches')
  await write('Search everything you have', 'rewtch')
  await see('1 match')
  await press(/^Dune/)
  await press('Take off the shelf')
  await see(/^Dune leaves your Books shelf/)
  await press('Take it off')
  await see('Nothing matches')
  deepEqual(await stored(), null)

  // What was just put on a shelf and taken off again isn't said to stand there.
  await open('/library?shelf=books')
  await write('Search books', 'Our own cookbook')
  await press('Add Our own cookbook by hand')
  await settled(page)
  equal(await page.getByPlaceholder('Search books').inputValue(), '')
  await see('On your shelf as interested')
  await page.getByText('Our own cookbook').last().click()
  await press('Take off the shelf')
  await press('Take it off')
  await page.getByText('On your shelf as interested').waitFor({ state: 'detached' })

  // Its answer comes when the next one is being looked for: nothing pushes away what was found.
  await write('Search books', 'Our second cookbook')
  const release = await holdAnswer(stage, /rest\/v1\/library_items/)
  await press('Add Our second cookbook by hand')
  await write('Search books', 'midelmarch')
  await see('Tap to add')
  await release()
  equal(await page.getByText('On your shelf as interested').count(), 0)
  await write('Search books', '')
  await see('On your shelf as interested')
})
