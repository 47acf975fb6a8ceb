import { equal } from 'node:assert/strict'
import { journey } from './stage.ts'

journey('Prayers are turned on, have the times of a city, and are marked for oneself alone', async (stage) => {
  const { page, person, open, see, press, write } = stage
  // As a build with the switch on tells it.
  await page.addInitScript(() => {
    let told: object = {}
    Object.defineProperty(window, 'WENDLOW', { get: () => told, set: (next) => (told = { ...next, faith: '1' }) })
  })
  await open('/faith')
  await press('Show prayers on my Day page')
  await see('Only for you. Never shared. Times are worked out on your phone. Nothing is counted against you.')
  await press('Turn on')
  await press('Choose my city')
  await write('Type a city', 'karachi')
  await press(/^Karachi/)
  await see('Change my city')
  await see(/^Fajr {2}\d/)
  await press('Fajr a minute later')
  await see('+1 min')
  await press("Keep a list of prayers I'd like to make up")
  await press('Open my list')
  await press('Add one')
  await press('Witr')
  // The page's own button lies below the sheet.
  await page.getByRole('button', { name: 'Add one' }).last().click()
  await see('Made up')

  await open('/')
  await press('Fajr')
  await page.waitForTimeout(500)
  const marks = await person.client.from('prayer_log').select('prayer, state')
  equal(JSON.stringify(marks.data), '[{"prayer":"fajr","state":"prayed"}]')
})
