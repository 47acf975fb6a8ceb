import sharp from 'sharp'
import { holdRequests } from './hold-answer.ts'
import { scrollTo } from './scroll-to.ts'
import { journey, type Stage } from './stage.ts'

const dayAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)

async function writePages({ client, id }: Stage['person'], count: number) {
  const rows = Array.from({ length: count }, (_, n) => ({
    user_id: id,
    date: dayAgo(n + 1),
    content: `<p>Page ${n + 1} &amp; more</p>`,
    mood: 'calm',
  }))
  const { error } = await client.from('journal_entries').insert(rows)
  if (error) throw error
}

/** A photo that a camera took on this day. */
async function photo(color: string, date?: string) {
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: color } }).jpeg()
  if (date) picture.withExif({ IFD2: { DateTimeOriginal: `${date.replaceAll('-', ':')} 10:00:00` } })
  return { name: `${color}.jpg`, mimeType: 'image/jpeg', buffer: await picture.toBuffer() }
}

journey('Years of pages are scrolled through, and stand there without a connection', async (stage) => {
  const { page, person, open, see, press, offline } = stage
  await open('/journal')
  await see('Your journal starts here')
  await writePages(person, 70)
  await page.reload()
  await see('Page 1 & more')
  await page.mouse.move(200, 400)
  await scrollTo(page, page.getByText('Show older days', { exact: true }))
  await press('Show older days')
  await scrollTo(page, page.getByText('Page 70 & more', { exact: true }))
  await offline()
  await page.reload()
  await see("You're offline.")
  await see('Page 1 & more')
})

journey('A deleted page comes back nowhere, also where the network is gone the moment after', async (stage) => {
  const { page, person, open, see, press, offline } = stage
  await writePages(person, 2)
  const findToday = async (words: string) => {
    await open('/')
    await page.mouse.move(200, 400)
    await scrollTo(page, page.getByText(words, { exact: true }))
  }
  await findToday('Page 1 & more')
  await open('/journal')
  await see('Page 1 & more')
  await press('Page 1 & more')
  await see('Delete page')
  // Nobody tells the lists that it is gone.
  await page.route(/journal_entries\?select/, (route) =>
    route.request().method() === 'GET' ? route.abort() : route.fallback(),
  )
  await press('Delete page')
  await press(/^Delete$/)
  const isGone = async () => {
    await see('Page 2 & more')
    if (await page.getByText('Page 1 & more').isVisible()) throw new Error('The deleted page is still quoted')
  }
  await isGone()
  await offline()
  await page.reload()
  await isGone()
  await findToday('Page 2 & more')
  await isGone()
})

journey('Photos are added to a day, each once, and go where they belong', async (stage) => {
  const { page, person, open, see, press } = stage
  await writePages(person, 3)
  await open('/journal')
  await see('Page 1 & more')
  await press(/^See the day$/)
  await see('Your page')

  const add = async (name: string, ...photos: Awaited<ReturnType<typeof photo>>[]) => {
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(name)])
    await chooser.setFiles(photos)
  }
  const [red, blue] = [await photo('red', dayAgo(1)), await photo('blue', dayAgo(2))]
  // Whoever goes on to another page hears of a photo that wasn't stored.
  const store = await holdRequests(stage, /storage\/v1\/object\/day-photos/)
  await add('Add photos from this day', red)
  await see('Adding 1 photo')
  await press('Continue writing')
  await see('How are you feeling?')
  await stage.offline()
  store()
  await see(/^Not added\./)
  await stage.online()
  await press('Close')
  await add('Add photos from this day', red)
  await see('1 photo added.')
  await add('Add photos', red)
  await see('1 was already on its day.')
  await add('Add photos', blue, await photo('green'))
  await see('Where should these go?')
  await press('Put them on their days')
  await see('2 photos added. Photos from other days are on those days.')
  const photos = page.getByLabel('Photo from this day')
  await photos.nth(1).waitFor()
  if ((await photos.count()) !== 2) throw new Error(`${await photos.count()} photos are on the day`)
  // Also whoever has joined today comes to the days before.
  await press('The day before')
  await see('Page 2 & more')
  await page.reload()
  await see('Page 2 & more')
  await photos.first().waitFor()
  if ((await photos.count()) !== 1) throw new Error('The photo of the day before is not there')
})

journey(
  'Who was part of a day is named on its page, and taken off again',
  async ({ page, person, open, see, press, write }) => {
    const friends = ['Sana', 'Daniel'].map((name) => ({ name, owner_id: person.id }))
    const { error } = await person.client.from('friend_pages').insert(friends)
    if (error) throw error
    await open('/day')
    await press('Add someone')
    await write('Find a name', 'san')
    await press(/^Sana$/)
    await see('Add someone')
    await page.reload()
    await press('Remove Sana')
    await page.getByLabel('Remove Sana').waitFor({ state: 'detached' })
    await press('Add someone')
    await see('Daniel')
  },
)
