import { equal } from 'node:assert/strict'
import { until } from './notices.ts'
import { scrollTo } from './scroll-to.ts'
import { journey } from './stage.ts'

journey(
  'Two photos of the skin are added, one though its answer is lost, compared, and deleted for good',
  async (stage) => {
    const { page, person, open, see, press, loseAnswer } = stage
    const photos = async () => (await person.client.from('skin_photos').select('path, small_path, area')).data ?? []
    const choose = async () => {
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Choose from your photos')])
      await chooser.setFiles('assets/pictures/icon.png')
    }
    await open('/skincare-photos')
    await see('No photos yet')
    await choose()
    await until(photos, (rows) => rows.length === 1)
    await page.getByRole('button', { name: /^Photo from / }).waitFor()

    await press('Left side')
    await loseAnswer(/rest\/v1\/skin_photos/)
    await loseAnswer(/rest\/v1\/skin_photos/)
    await choose()
    await see("That photo didn't save. Try again.")
    // It has arrived, and goes again.
    await press('Leave this photo out')
    await until(photos, (rows) => rows.length === 1)

    await loseAnswer(/rest\/v1\/skin_photos/)
    await loseAnswer(/rest\/v1\/skin_photos/)
    await choose()
    await see("That photo didn't save. Try again.")
    await press(/^Try again$/)
    await see('Started: none. Stopped: none.')
    const rows = await photos()
    equal(rows.length, 2)

    const kept = async () => (await person.client.storage.from('skin-photos').list(person.id)).data?.length
    const address = await page.locator('img[src*="/skin-photos/"]').first().getAttribute('src')

    // One that can't be loaded is still one button.
    await page.route(/\/skin-photos\/.*token=/, (route) => route.abort())
    await page.reload()
    await see('Compare')
    await scrollTo(page, page.getByLabel(/2\d{3}\. Photo did not load/).first())
    equal(await page.locator('button button').count(), 0)

    await press('Delete all skin photos')
    await see('Delete all 2 skin photos?')
    await loseAnswer(/rest\/v1\/skin_photos/)
    await press(/^Delete all$/)
    await see('No photos yet')
    equal(await until(kept, (count) => count === 0), 0)
    equal((await fetch(address ?? '')).ok, false)
  },
)
