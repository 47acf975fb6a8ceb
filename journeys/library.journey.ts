import { deepEqual, match } from 'node:assert/strict'
import { until } from './notices.ts'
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
  await see('No connection right now. Nothing was lost. Try again.')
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
