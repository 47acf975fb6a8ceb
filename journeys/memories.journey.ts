import { equal } from 'node:assert/strict'
import sharp from 'sharp'
import { holdAnswer } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

const dayAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)
/** The last years had no 29 February to come back: there the next day is played. */
const ahead = dayAgo(0).endsWith('02-29') ? 1 : 0
const yearsAgo = (years: number) => `${Number(dayAgo(0).slice(0, 4)) - years}${dayAgo(-ahead).slice(4)}`

async function addPhotos({ client, id }: Stage['person'], day: string, count: number): Promise<string[]> {
  const picture = await sharp({ create: { width: 60, height: 60, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer()
  const rows = Array.from({ length: count }, (_, n) => ({ local_date: day, path: `${id}/${day}-${n}.jpg` }))
  await client.storage.from('day-photos').upload(rows[0]?.path ?? '', picture, { contentType: 'image/jpeg' })
  const { data, error } = await client.from('day_photos').insert(rows).select('id')
  if (error) throw error
  return data.map((row) => row.id)
}

journey('A day of a year ago comes back, until nobody wants to see it again', async (stage) => {
  const { page, person, open, see, press } = stage
  await page.clock.install({ time: Date.now() + ahead * 86_400_000 })
  const write = async (date: string, content: string, mood: string) => {
    const { error } = await person.client.from('journal_entries').insert({ user_id: person.id, date, content, mood })
    if (error) throw error
  }
  await write(yearsAgo(1), '<p>Ran 5.2 km along the river without stopping once.</p>', 'happy')
  await write(yearsAgo(2), '<p>Two years ago the move was finally behind us.</p>', 'down')
  await addPhotos(person, yearsAgo(1), 2)
  await addPhotos(person, yearsAgo(2), 2)
  await open('/')
  await see('“Ran 5.2 km along the river without stopping once.”')
  await see(/^2 photos from/)
  await press('More for these photos')
  await press("Don't show this day again")
  await see('“Two years ago the move was finally behind us.”')
  await page.reload()
  await see('“Two years ago the move was finally behind us.”')
  // That day was a hard one.
  if (await page.getByText(/photos? from/).count()) throw new Error('Photos of a hard day came back')
  await press('Answer today')
  await see(/^2 years ago today, you wrote: “Two years ago the move was finally behind us.” Is this still true\?$/)
})

journey("A photo keeps its owner's words and moves to another day", async (stage) => {
  const { page, person, open, see, press, write, another } = stage
  const [photo] = await addPhotos(person, dayAgo(1), 1)
  await addPhotos(person, dayAgo(2), 24)
  await open(`/day?date=${dayAgo(1)}`)
  await see("That's the day.")
  await press('Photo from this day')
  await write('Your words', 'The harbour before the rain')
  await page.goBack()
  const kept = await holdAnswer(stage, /rest\/v1\/day_photos/)
  await press(/^Keep$/)
  // Gone by themselves, and back at it, nobody is led away when the words are kept.
  await press('Back')
  await press('Photo from this day')
  await see('Move to another day')
  await kept()
  await press('Move to another day')
  await press('The day before')
  await press('Move it here')
  await see('That day already holds 24 photos.')
  await press('The day before')
  await press('Move it here')
  await see(/^Moved to/)

  const stranger = await another('Ben')
  await stranger.open(`/memory?id=${photo}`)
  await stranger.see('This photo is no longer here.')

  // One thing after another: no second press is swallowed.
  const hidden = await holdAnswer(stage, /rest\/v1\/day_photos/)
  await press('Hide from On this day')
  equal(await page.getByRole('button', { name: 'Delete photo' }).isDisabled(), true)
  await hidden()
  await press('Delete photo')
  await press(/^Delete$/)
  await page.getByText('Delete photo').waitFor({ state: 'detached' })
})
