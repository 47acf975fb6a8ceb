import { deepEqual } from 'node:assert/strict'
import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey("Yesterday's lunch comes back with a tap, once, and hidden calories are hidden everywhere", async (stage) => {
  const { page, person, open, see, press, loseAnswer, offline, online } = stage
  const logs = () => person.client.from('food_logs')
  const [today, yesterday] = await page.evaluate(() =>
    [0, 86_400_000].map((ago) => new Date(Date.now() - ago).toLocaleDateString('sv')),
  )
  const lunch = { meal: 'lunch', local_date: yesterday }
  await logs().insert([
    { ...lunch, name: 'Lentil soup', kcal: 210 },
    { ...lunch, name: 'Bread', kcal: 180 },
  ])
  const names = async () => (await logs().select('name').eq('local_date', today).order('created_at')).data ?? []
  const both = [{ name: 'Lentil soup' }, { name: 'Bread' }]

  await open('/food')
  await see('Nothing eaten yet today')
  await press('Lunch as yesterday')
  await see('Lunch as yesterday: 2 things saved.')
  await see('390')
  deepEqual(await names(), both)
  await press('Undo')
  await see('Taken back.')
  await see('Nothing eaten yet today')
  deepEqual(await names(), [])
  await settled(page)

  // Left while it is being copied, the day offers the lunch until it has been read anew. It is eaten once all the same.
  const copied = await holdAnswer(stage, /food_logs\?columns/)
  await press('Lunch as yesterday')
  await press('The day before')
  await see('Lentil soup')
  await copied()
  const letRead = await holdRequests(stage, /food_logs\?select=id%2Cmeal/)
  await press('The day after')
  await press('Lunch as yesterday')
  letRead()
  await see('Lunch as yesterday: 2 things saved.')
  deepEqual(await names(), both)
  await press(/^Undo$/)
  await see('Taken back.')
  await loseAnswer(/rest\/v1\/food_logs/)
  await press('Lunch as yesterday')
  await see('Lunch as yesterday: 2 things saved.')
  deepEqual(await names(), both)
  // It went, and only the answer got lost: it can be put back all the same.
  await loseAnswer(/rest\/v1\/food_logs/)
  await press('Remove Bread')
  await see('Bread removed.')
  const undo = page.getByRole('button', { name: 'Undo' }).last()
  await offline()
  await undo.click()
  await see('Could not undo that. Check your connection and try again.')
  await online()
  await undo.click()
  await until(names, (left) => left.length === 2)
  await press('Remove Bread')
  await until(names, (left) => left.length === 1)

  // What was said not to be saved shows as soon as the day is read again: it was, and can be taken back.
  await loseAnswer(/rest\/v1\/food_logs/)
  await page.getByRole('button', { name: 'Bread', exact: true }).click()
  await see('Could not save this. Check your connection and try again.')
  await page.getByRole('button', { name: 'Refresh' }).first().press('Enter')
  await see(/^Saved to .*: Bread\.$/)
  await until(names, (left) => left.length === 2)
  await press(/^Undo$/)
  await see('Taken back.')
  await until(names, (left) => left.length === 1)

  // What was copied and then removed can be copied again.
  await press('Remove Lentil soup')
  await until(names, (left) => left.length === 0)
  await press('Lunch as yesterday')
  await see('Lunch as yesterday: 2 things saved.')
  await press('Remove Lentil soup')
  await press('Remove Bread')
  await see('Taken back.')
  await press('Lunch as yesterday')
  await until(names, (left) => left.length === 2)
  await press('Remove Bread')
  await until(names, (left) => left.length === 1)

  await open('/')
  await see('Lunch: Lentil soup · 210 kcal')
  await press(/Lentil soup/)
  await press('Show calorie numbers')
  await see('1 thing logged')
  // What stood on the screen before has no figures either, whether it can be loaded anew or not.
  await offline()
  await press('Back')
  await see(/^Lunch: Lentil soup$/)
  await online()
  for (const path of ['/food', '/', '/day']) {
    await open(path)
    await see(/Lentil soup/)
    if (await page.getByText(/kcal|210/).count()) throw new Error(`Calories show on ${path}`)
  }
})

journey('Foods to eat again keep their places while they are tapped', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const lunch = ['Bread', 'Bread', 'Apple', 'Apple', 'Apple'].map((name) => ({
    name,
    meal: 'lunch',
    local_date: today,
  }))
  await person.client.from('food_logs').insert(lunch)
  const chips = page.getByRole('button', { name: /^(Apple|Bread|Soup)$/ })
  const names = async () => {
    await settled(page)
    return chips.allTextContents()
  }

  await open('/')
  await press('Add to today')
  await see('I ate · Lunch')
  deepEqual(await names(), ['Apple', 'Bread'])
  await chips.last().click()
  await see('Saved to lunch: Bread.')
  deepEqual(await names(), ['Apple', 'Bread'])
  await write('What did you eat?', 'Soup')
  await press(/^Save$/)
  await see('Saved to lunch: Soup.')
  // It comes with the next opening: here it might push away what is pressed next.
  deepEqual(await names(), ['Apple', 'Bread'])

  await open('/food')
  await see('One tap saves it to lunch, as last time.')
  deepEqual(await names(), ['Bread', 'Apple', 'Soup'])
  await chips.nth(1).click()
  await see('Saved to lunch: Apple.')
  deepEqual(await names(), ['Bread', 'Apple', 'Soup'])

  // Left over night on the day before, the page is at the new day in the morning, unless food was being typed there.
  const now = Date.now()
  const ago = (days: number) => new Date(now - days * 86_400_000)
  await page.clock.install({ time: ago(2) })
  await open('/food')
  await press('The day before')
  await see('Yesterday')
  await press('Add food')
  await write('What did you eat?', 'Stew')
  await untilKept(page, 'Stew')
  await page.clock.setSystemTime(ago(1))
  await page.getByText('Yesterday', { exact: true }).first().waitFor({ state: 'detached' })
  await press(/^Add$/)
  await see('Stew')
  await page.clock.setSystemTime(now)
  await see('Today')
  await press('Add food')
  await write('What did you eat?', 'Porridge')
  await press(/^Add$/)
  await see('Porridge')
  const typed = person.client.from('food_logs').select('name, local_date').in('name', ['Stew', 'Porridge'])
  const { data } = await typed.order('local_date')
  deepEqual(data, [
    { name: 'Stew', local_date: ago(3).toLocaleDateString('sv') },
    { name: 'Porridge', local_date: today },
  ])
})
