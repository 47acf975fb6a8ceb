import { deepEqual, equal, match } from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('A misspelt book comes onto its shelf once, and a move that is undone leaves no trace', async (stage) => {
  const { person, open, see, press, write, loseAnswer } = stage
  const books = async () =>
    (await person.client.from('library_items').select('title, cover_url, status, started_on, finished_on')).data ?? []
  const story = async () =>
    ((await person.client.from('library_events').select('to_status').order('created_at')).data ?? []).map(
      (row) => row.to_status,
    )

  await open('/library')
  await press('Make a shelf')
  await press('Books')
  await write('Search books', 'midelmarch')
  await see('Tap to add')
  await loseAnswer(/rest\/v1\/library_items/)
  await press(/^Middlemarch, George Eliot/)
  await see('On your shelf as interested')
  const [book, ...others] = await books()
  deepEqual(others, [])
  match(book?.cover_url ?? '', /covers\.openlibrary\.org/)

  await press(/^Open$/)
  await see('Where you are with it')
  await press('Done')
  await see('Moved to done.')
  await open('/day')
  await press('Finished Middlemarch')
  await see('Where you are with it')
  await press('Doing')
  await see('Moved to doing.')
  const [begun] = await books()
  await press('Done')
  await see('Moved to done.')
  await until(story, (moves) => moves.length === 4)
  await press('Undo')
  await see(/^Reading since/)
  await until(story, (moves) => moves.join() === 'interested,done,doing')
  deepEqual(await books(), [begun])
})

journey(
  'A thing of one’s own is added with its note, and a second one like it only when that is meant',
  async (stage) => {
    const { page, person, open, see, press, write } = stage
    await open('/library')
    await press('Add a book, show or anything')
    await write('Or your own shelf', 'Slow Teas')
    await write('What is it called', 'Sencha')
    await write('A note, optional', 'The tin from Mina')
    await untilKept(page, 'The tin from Mina')
    // Left with a swipe or a call, the words are there again.
    await open('/library')
    await press('Add a book, show or anything')
    await see('Your unsaved words from last time are back.')
    await press('Add it')
    await see('1 thing')

    await press(/^Add$/)
    await write('Or your own shelf', 'slow teas')
    await write('What is it called', 'The Sencha')
    await press('Add it')
    await see('You already have "Sencha" in Slow Teas. Tap Add it again to keep both.')
    await press(/^Add it$/)
    await see('2 things')
    const { data } = await person.client.from('library_items').select('title, niche, note').order('created_at')
    deepEqual(data, [
      { title: 'Sencha', niche: 'slow_teas', note: 'The tin from Mina' },
      { title: 'The Sencha', niche: 'slow_teas', note: null },
    ])
  },
)

journey(
  'A thing that had arrived after all isn’t added twice, and a note outlives the search for another one',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer, offline, online } = stage
    const books = ['Kim', 'Emma', 'Sula', 'Persuasion'].map((title) => ({
      id: crypto.randomUUID(),
      niche: 'books',
      title,
    }))
    await person.client.from('library_items').insert(books)
    const title = page.getByLabel('What is it called')
    const close = async () => {
      await page.mouse.click(180, 8)
      await title.waitFor({ state: 'detached' })
    }
    await open('/library')
    await press(/^Add$/)
    await write('What is it called', 'Dune')
    await loseAnswer(/rest\/v1\/library_items/)
    await press('Add it')
    await see('No connection right now. Nothing was lost. Try again.')
    await offline()
    await close()
    // It is typed again before its shelf has brought it.
    const letGo = await holdRequests(stage, /library_items\?.*order=updated_at/)
    await online()
    await press(/^Add$/)
    await until(
      () => title.inputValue(),
      (now) => now === '',
    )
    await write('What is it called', 'Dune')
    await press('Add it')
    letGo()
    await see(/^You already have "Dune"/)

    await write('A note, optional', 'Sand everywhere')
    await close()
    await write('Search everything you have', 'Arrival')
    await press('Find it to add')
    await until(
      () => title.inputValue(),
      (now) => now === 'Arrival',
    )
    const note = page.getByLabel('A note, optional')
    equal(await note.inputValue(), 'Sand everywhere')

    // What is looked for next waits until this one is there: it isn't written over it.
    await loseAnswer(/rest\/v1\/library_items/)
    const send = await holdRequests(stage, /rest\/v1\/library_items/)
    await press('Add it')
    await close()
    await write('Search everything you have', 'Solaris')
    await press('Find it to add')
    await title.waitFor()
    send()
    await see('No connection right now. Nothing was lost. Try again.')
    equal(await title.inputValue(), 'Arrival')
    await press('Add it')
    await until(
      () => title.inputValue(),
      (now) => now === 'Solaris',
    )
    equal(await note.inputValue(), '')
    const { data } = await person.client.from('library_items').select('title, note').not('note', 'is', null)
    deepEqual(data, [{ title: 'Arrival', note: 'Sand everywhere' }])
  },
)

journey(
  'A kept line comes back on Today, but no heavy one on a hard day, and none that was sent away',
  async (stage) => {
    const { page, person, open, see, press, offline, online } = stage
    const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
    const keep = async (title: string, body: string, heads_up: string[]) => {
      const id = crypto.randomUUID()
      await person.client.from('library_items').insert({ id, niche: 'books', title, heads_up })
      await person.client.from('library_quotes').insert({ item_id: id, body, local_date: today })
      return id
    }
    const hospital = await keep('The Hospital', 'Nobody came that night.', ['illness'])
    await person.client.rpc('library_set_up_next', { _ids: [hospital] })
    await open('/')
    await see('“Nobody came that night.”')
    await press('I feel Down')
    await page.getByText('“Nobody came that night.”').waitFor({ state: 'detached' })

    await press('Undo')
    await see('“Nobody came that night.”')

    await keep('The Garden', 'The whole world is a garden.', [])
    await press('Not again')
    await see("That one won't come back.")
    await press(/^Undo$/)
    await see('“Nobody came that night.”')
    await press('Not again')
    await see("That one won't come back.")
    // Whoever comes back isn't given another one that they didn't ask for.
    await press(/^Journal$/)
    await page.getByRole('tab', { name: 'Today' }).click()
    await settled(page)
    await see("That one won't come back.")
    await offline()
    await open('/')
    await see(/^You're offline/)
    await settled(page)
    equal(await page.getByText('From your library', { exact: true }).count(), 0)
    await see('1. The Hospital')
    await online()
    await open('/')
    await see('“The whole world is a garden.”')
  },
)

journey('A status that was chosen just now holds for a book that another phone has added meanwhile', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const shelf = () => person.client.from('library_items')
  await open('/library?shelf=books')
  await write('Search books', 'middlemarch')
  await press(/^Middlemarch, George Eliot/)
  await see('On your shelf as interested')
  const { data } = await shelf().select('id, niche, title, status, external_source, external_id').single()
  await shelf().delete().eq('title', 'Middlemarch')

  await open('/library?shelf=books')
  await see('This shelf is empty')
  await press(/^Add$/)
  await write('What is it called', 'middlemarch')
  await press('Middlemarch, 1871')
  await page.getByRole('dialog').getByRole('button', { name: 'Done' }).click()
  await shelf().insert(data as never)
  await press('Add it')
  await see('1 thing')
  const stored = async () => (await shelf().select('status')).data
  await until(stored, (books) => books?.[0]?.status === 'done')
  deepEqual(await stored(), [{ status: 'done' }])
})

journey('Two search results that are tapped one right after another both come onto the shelf', async (stage) => {
  const { person, open, see, press, write, page } = stage
  await open('/library?shelf=books')
  await write('Search books', 'the')
  await page.getByRole('button', { name: /^The Wind in the Willows/ }).waitFor()
  const goOn = await holdRequests(stage, /library_items/)
  await press(/^The Wind in the Willows/)
  await press(/^The Secret Garden/)
  goOn()
  const books = async () => (await person.client.from('library_items').select('status')).data ?? []
  await until(books, (all) => all.length === 2)
  // Their answers have taken no other result from under the finger.
  await settled(page)
  await press(/^The Book of Tea/)
  await until(books, (all) => all.length === 3)
  await see('On your shelf as interested')
  equal(await page.getByText('Tap to add').count(), 0)
  deepEqual(new Set((await books()).map(({ status }) => status)), new Set(['interested']))
})
