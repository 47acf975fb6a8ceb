import { deepEqual, equal } from 'node:assert/strict'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('Lunch is added by search, from a pack and with a photo, each once', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  const add = () => press(/^Add$/)
  const entries = async () =>
    (await person.client.from('food_logs').select('name, meal, kcal, photo_path').order('created_at')).data ?? []
  await open('/food')
  await press('Add food')
  await write('What did you eat?', 'oat cake')
  await see('Nothing found for that.')
  await write('What did you eat?', 'honey bar')
  await press(/^Oat and honey bar/)
  await see('That works out at about 179 kcal')
  await add()
  await see('179')

  await press('Add to lunch')
  await write('What did you eat?', 'Mango chutny')
  await press('Add "Mango chutny" to My foods')
  await write('kcal per 100 g', '148,5')
  await write('One serving, in g', '20')
  // By its name alone it would lose what was read from the pack, also once that is corrected.
  await write('What did you eat?', 'Mango chutney')
  await add()
  await see('Save it to My foods first, or press Not now.')
  const stored = await holdAnswer(stage, /rest\/v1\/my_foods/)
  await press('Save to My foods')
  equal(await page.getByRole('button', { name: /^Add$/ }).isDisabled(), true)
  await stored()
  await see('That works out at about 30 kcal')
  await add()
  await see('209')

  await press('Add to lunch')
  await press('Add a photo')
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Choose one')])
  await chooser.setFiles('assets/pictures/icon.png')
  await see('Only you can see this photo.')
  await loseAnswer(/rest\/v1\/food_logs/)
  await add()
  await see('Could not save this. Check your connection and try again.')
  await write('What did you eat?', 'Rice')
  await add()
  const eaten = await until(entries, (rows) => rows.some(({ name }) => name === 'Rice'))
  await see('1 of 3 items has no calorie figure')
  await page.locator('img[src*="/food-photos/"]').first().waitFor()

  const photo = eaten.at(-1)?.photo_path
  deepEqual(eaten, [
    { name: 'Oat and honey bar', meal: 'lunch', kcal: 179.2, photo_path: null },
    { name: 'Mango chutney', meal: 'lunch', kcal: 29.7, photo_path: null },
    { name: 'Rice', meal: 'lunch', kcal: null, photo_path: photo },
  ])
  const kept = async () => {
    const { data } = await person.client.storage.from('food-photos').list(person.id)
    return data?.map(({ name }) => `${person.id}/${name}`).join()
  }
  equal(await kept(), photo)

  // The next day the whole lunch comes back, and goes again without taking the photo along.
  const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))
  await person.client.from('food_logs').update({ local_date: yesterday }).eq('user_id', person.id)
  await open('/food')
  await press('Lunch as yesterday')
  await see('Lunch as yesterday: 3 things saved.')
  await see('209')
  await press('Undo')
  await see('Taken back.')
  deepEqual(await entries(), eaten)
  equal(await kept(), photo)
})

journey('What is still being saved behind a closed sheet does not come back to be written over', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const names = async () => (await person.client.from('food_logs').select('name').order('created_at')).data ?? []
  const slow = Promise.withResolvers<void>()
  await page.route(/rest\/v1\/food_logs/, async (route) => {
    if (route.request().method() === 'POST') await slow.promise
    await route.fallback()
  })
  await open('/food')
  await press('Add food')
  await write('What did you eat?', 'Porridge')
  await press(/^Add$/)
  await press('Close')
  await press('The day before')
  slow.resolve()
  await until(names, (rows) => rows.length === 1)
  await press('The day after')
  await press('Add food')
  const typed = () => page.getByPlaceholder('What did you eat?').inputValue()
  await until(typed, (text) => text === '')
  await write('What did you eat?', 'Toast')
  const read = await holdRequests(stage, /food_logs\?select=id%2Cmeal/)
  await press(/^Add$/)
  deepEqual(await until(names, (rows) => rows.length === 2), [{ name: 'Porridge' }, { name: 'Toast' }])
  // Until the page shows it, it stays in its sheet. One that was opened since is there for the next thing.
  equal(await typed(), 'Toast')
  await press('Close')
  await press('Add food')
  read()
  await until(typed, (text) => text === '')

  // What is kept from its pack too late for its own entry isn't taken for the next one.
  await write('What did you eat?', 'Mango chutney')
  await press('Add "Mango chutney" to My foods')
  const kept = await holdAnswer(stage, /rest\/v1\/my_foods/)
  await press('Save to My foods')
  await press('Close')
  await press('Add food')
  await write('What did you eat?', 'Rice')
  await kept()
  await press(/^Add$/)
  equal((await until(names, (rows) => rows.length === 3)).at(-1)?.name, 'Rice')

  // What was read from a pack is there to be tried again.
  const figure = page.getByLabel('kcal per 100 g')
  await press('Add food')
  await write('What did you eat?', 'Dal')
  await press('Add "Dal" to My foods')
  await write('kcal per 100 g', '120')
  await offline()
  await press('Save to My foods')
  await see('Could not save that. Check your connection and try again.')
  await online()
  const unsaved = await holdRequests(stage, /rest\/v1\/my_foods/)
  await press('Save to My foods')
  await press('Close')
  await offline()
  unsaved()
  await see('Could not save that. Check your connection and try again.')
  await online()
  await press('Add food')
  await write('What did you eat?', 'Dal')
  await press('Add "Dal" to My foods')
  equal(await figure.inputValue(), '120')
  await press('Not now')
  await press('Close')

  // What couldn't be saved stays with its meal.
  await press('Add to dinner')
  await write('What did you eat?', 'Soup')
  await offline()
  await press(/^Add$/)
  await see('Could not save this. Check your connection and try again.')
  await press('Close')
  await online()
  await press('Add food')
  await press(/^Add$/)
  await until(names, (rows) => rows.length === 4)
  deepEqual((await person.client.from('food_logs').select('meal').eq('name', 'Soup')).data, [{ meal: 'dinner' }])

  // Each of two stars counts, though the first is still on its way.
  const kinds = async () => (await person.client.from('food_favourites').select('name').order('name')).data ?? []
  await press('Add food')
  await offline()
  await write('What did you eat?', 'honey')
  await see(/^Couldn't reach the food search/)
  await online()
  await page.getByPlaceholder('What did you eat?').press('Enter')
  await see(/^Oat and honey bar/)
  const starred = await holdRequests(stage, /food_favourites/)
  await press('Add Honey to favourites')
  await press('Add Oat and honey bar to favourites')
  starred()
  deepEqual(await until(kinds, (rows) => rows.length === 2), [{ name: 'Honey' }, { name: 'Oat and honey bar' }])
})
