import { deepEqual, equal } from 'node:assert/strict'
import type { Page } from 'playwright-core'
import { operate } from '../backend/testing.ts'
import { holdAnswer } from './hold-answer.ts'
import { journey } from './stage.ts'

/** A photo as a camera makes them. */
async function jpeg(page: Page) {
  const address = await page.evaluate(() => document.createElement('canvas').toDataURL('image/jpeg'))
  return { name: 'lunch.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(address.split(',')[1] ?? '', 'base64') }
}

journey("A photo's dishes are named, put right and saved as one meal", async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  await operate(
    `insert into app_config (key, value) values ('feature.photo_estimates.enabled', 'true') on conflict do nothing`,
    [],
    (person.client as unknown as { supabaseUrl: string }).supabaseUrl,
  )
  await open('/food')
  await press('Add food')
  await press('Add a photo')
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Choose one')])
  await chooser.setFiles(await jpeg(page))

  await press('Name the dishes')
  await press('I am 18 or older')
  // Whoever leaves while their yes is still being saved sends nothing.
  let sent = 0
  page.on('request', (request) => {
    if (request.url().includes('photo-dishes')) sent += 1
  })
  const left = Promise.withResolvers<void>()
  const read = Promise.withResolvers<void>()
  await page.route(/rest\/v1\/body_prefs/, async (route) => {
    await (route.request().method() === 'POST' ? left : read).promise
    await route.fallback()
  })
  await press('Send this photo')
  await press('Not now')
  left.resolve()
  await see(/This photo is sent to an AI service/)
  equal(sent, 0)
  // From then on nobody is asked again, also before their choice has been read anew.
  await press('Name the dishes')
  read.resolve()
  await see('Is this right? Fix anything that is off.')

  for (const remove = page.getByRole('button', { name: /^Remove (?!the photo)/ }); await remove.count(); ) {
    await remove.first().click()
  }
  await write('Add a dish, like daal or naan', 'bhindi')
  await press('Bhindi (okra)')
  await press('More')
  await write('Add a dish, like daal or naan', 'Mango pickle')
  // What was typed and not tapped is part of the meal, too.
  await press('Looks right')
  await see('How much oil or ghee was in this meal?')
  await press('A lot')
  await see('No figure for these yet')
  await see('Bhindi (okra), 1 and a quarter katori')
  await loseAnswer(/rest\/v1\/food_logs/)
  await press('Save to my day')
  await see('Could not save this. Your dishes are kept here. Check your connection and try again.')
  // What is on its way can't be changed any more.
  const saved = await holdAnswer(stage, /rest\/v1\/food_logs/)
  await press('Save to my day')
  equal(await page.getByRole('button', { name: 'Change something' }).isDisabled(), true)
  await saved()
  await see('Bhindi (okra), Mango pickle')

  const { data } = await person.client.from('food_logs').select('name, kcal, est_source, dishes')
  const kept = { oil: 'a_lot', table: '0-unfilled' }
  deepEqual(data, [
    {
      name: 'Bhindi (okra), Mango pickle',
      kcal: null,
      est_source: 'photo',
      dishes: [
        { id: 'bhindi', unit: 'katori', count: 1.25, ...kept },
        { id: 'other', unit: 'piece', count: 1, ...kept },
      ],
    },
  ])
})
