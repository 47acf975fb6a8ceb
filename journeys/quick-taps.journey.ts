import { deepEqual, equal } from 'node:assert/strict'
import { openKeyboard, setTextSize, settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { pressTwice } from './next-tap.ts'
import { until } from './notices.ts'
import { journey, movingJourney } from './stage.ts'
import { followControls } from './still.ts'

const LONG = "Grandmother's slow-cooked lentil and spinach stew with roasted garlic, lemon and parsley"

movingJourney('No save and no undo in "Add to today" moves what is pressed next', async (stage) => {
  const { page, person, open, see, press, offline, online } = stage
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const eaten = ['Omelette', 'Omelette', LONG].map((name) => ({ name, meal: 'lunch', local_date: today }))
  await person.client.from('food_logs').insert(eaten)
  // As long as the next tap takes.
  await page.route(/rest\/v1\/(activity_sessions|food_logs)/, async (route) => {
    if (route.request().method() !== 'GET') await new Promise((done) => setTimeout(done, 400))
    await route.fallback()
  })
  const button = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
  const foods = async () => (await person.client.from('food_logs').select('name')).data?.length

  for (const [width, height, text] of [
    [390, 844, 1],
    [360, 640, 1.3],
  ] as const) {
    await page.setViewportSize({ width, height })
    await setTextSize(page, text)
    await open('/')
    await press('Add to today')
    await see('I ate · Lunch')
    await settled(page)
    await button('Omelette').scrollIntoViewIfNeeded()
    const moved = await followControls(page)
    await button('30 min').click()
    await button('Omelette').click()
    await see('Saved to lunch: Omelette.')
    await button(LONG).click()
    await see(/^Saved to lunch: Grandmother/)
    await button('Undo').click()
    await see('Taken back.')
    await button('45 min').click()
    await see(/^Saved to today: gym, 45 min\./)
    const alsoMoved = await followControls(page)
    await button('Steady').click()
    await settled(page)
    await offline()
    await button('Omelette').click()
    await see('Omelette: Could not save this. Check your connection and try again.')
    await settled(page)
    deepEqual(await alsoMoved(), [])
    await online()
    await button('Omelette').click()
    await see('Saved to lunch: Omelette.')
    await settled(page)
    deepEqual(await moved(), [])
    const field = page.getByPlaceholder('What did you eat?')
    for (const name of ['Egg', 'Pie']) {
      // Nobody's next letter comes sooner.
      await page.waitForTimeout(100)
      await field.pressSequentially(name)
      await field.press('Enter')
    }
    await see('Saved to lunch: Pie.')
  }
  await until(foods, (count) => count === eaten.length + 8)
  const sessions = await person.client.from('activity_sessions').select('duration_s, intensity').order('created_at')
  const each = [
    { duration_s: 1800, intensity: null },
    { duration_s: 2700, intensity: 3 },
  ]
  deepEqual(sessions.data, [...each, ...each])
})

journey('A small phone with very large letters shows what is written in "Add to today"', async (stage) => {
  const { page, open, press } = stage
  await page.setViewportSize({ width: 320, height: 568 })
  await setTextSize(page, 1.6)
  await open('/')
  await press('Add to today')
  await settled(page)
  await openKeyboard(page, 260)
  const field = page.getByPlaceholder('What did you eat?')
  await field.pressSequentially('Egg')
  await settled(page)
  const isSeen = (element: Element) =>
    new Promise<boolean>((done) => {
      new IntersectionObserver(([entry]) => {
        const { top = 0, height = 0 } = entry?.intersectionRect ?? {}
        done(height > 30 && top + height < innerHeight - 260 + 1)
      }).observe(element)
    })
  equal(await field.evaluate(isSeen), true)
})

journey('"Add to today" says which food was not saved, also once the next one is', async (stage) => {
  const { page, person, open, see, press } = stage
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const eaten = ['Apple', 'Bread', 'Dates']
  await person.client.from('food_logs').insert(eaten.map((name) => ({ name, meal: 'lunch', local_date: today })))
  let refused = 'Bread'
  await page.route(/rest\/v1\/food_logs/, (route) =>
    refused && route.request().postData()?.includes(refused) ? route.abort() : route.fallback(),
  )
  await open('/')
  await press('Add to today')
  await see('I ate · Lunch')
  await settled(page)
  const release = await holdRequests(stage, /rest\/v1\/food_logs/)
  const eat = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  for (const name of eaten) await eat(name)
  release()
  await see('Saved to lunch: Dates.')
  await see('Bread: Could not save this. Check your connection and try again.')
  refused = ''
  await eat('Bread')
  await see('Saved to lunch: Bread.')
  await page.getByText(/^Bread: /).waitFor({ state: 'detached' })
})

movingJourney("Yesterday's meals are copied with quick taps, each to its own place", async (stage) => {
  const { page, person, open, see, press } = stage
  const yesterday = await page.evaluate(() => new Date(Date.now() - 86_400_000).toLocaleDateString('sv'))
  const figures = { kcal: 200, protein_g: 10, carbs_g: 20, fat_g: 5 }
  const unknown = { kcal: null, protein_g: null, carbs_g: null, fat_g: null }
  const meals = { breakfast: unknown, lunch: figures, dinner: unknown, snack: figures }
  const rows = Object.entries(meals).map(([meal, known]) => ({ meal, name: meal, local_date: yesterday, ...known }))
  await person.client.from('food_logs').insert(rows)
  const eaten = async () => {
    const { data } = await person.client
      .from('food_logs')
      .select('meal')
      .gt('local_date', yesterday)
      .order('created_at')
    return data?.map(({ meal }) => meal)
  }
  await open('/food')
  await settled(page)
  const moved = await followControls(page)
  await press('Lunch as yesterday')
  await press('Dinner as yesterday')
  await see('Dinner as yesterday: 1 thing saved.')
  await settled(page)
  deepEqual(await eaten(), ['lunch', 'dinner'])
  // What an empty day says stands below, and makes room for the first entry.
  deepEqual(
    (await moved()).filter((name) => !name.startsWith('Add food')),
    [],
  )
  equal(await page.getByRole('button', { name: 'Lunch as yesterday' }).isDisabled(), true)
  await press('Undo')
  await see('Taken back.')
  await press('Dinner as yesterday')
  await see('Dinner as yesterday: 1 thing saved.')
  deepEqual(await eaten(), ['lunch', 'dinner'])
})

movingJourney('What is tapped one by one keeps its place: amounts, habits and words for the skin', async (stage) => {
  const { page, person, open, see, press } = stage
  const { client } = person
  const [earlier, lastMonth] = await page.evaluate(() =>
    [2, 40].map((days) => new Date(Date.now() - days * 86_400_000).toLocaleDateString('sv')),
  )
  const paid = [320, 450, 290, 320, 450, 290].map((amount_minor) => ({ amount_minor, category: 'food' }))
  await client.from('money_prefs').insert({ currency: 'EUR' })
  await client.from('money_entries').insert(paid.map((one) => ({ ...one, currency: 'EUR', local_date: lastMonth })))
  const { data: habits } = await client
    .from('habits')
    .insert([{ name: 'Draw' }, { name: 'Read' }, { name: 'Walk' }])
    .select('id')
  await client.from('habit_logs').insert((habits ?? []).slice(1).map(({ id }) => ({ habit_id: id, date: earlier })))

  // A finger goes to where it has seen them.
  const tapEach = async (names: string[], said: (name: string) => string) => {
    await settled(page)
    const moved = await followControls(page)
    const named = (name: string) =>
      page.getByRole('button', { name, exact: true }).or(page.getByRole('checkbox', { name, exact: true }))
    const controls = names.map((name) => named(name).first())
    const places = await Promise.all(controls.map((control) => control.boundingBox()))
    for (const [at, place] of places.entries()) {
      if (place) await page.mouse.click(place.x + place.width / 2, place.y + place.height / 2)
      await see(said(names[at] ?? ''))
      await page.waitForTimeout(300)
    }
    deepEqual(
      (await moved()).filter((one) => names.some((name) => one.startsWith(name))),
      [],
    )
  }
  await open('/money')
  await tapEach(['Eating out, €3.20', 'Eating out, €4.50', 'Eating out, €2.90'], (name) => `Added ${name.slice(12)}`)
  await open('/habits')
  await tapEach(['Draw: mark done', 'Read: mark done', 'Walk: mark done'], (name) => name.slice(0, 4))
  await open('/skincare')
  await press('Good')
  await tapEach(['Calm', 'Dull'], (name) => name)
})

movingJourney('Rows that leave as they are pressed bring no other one under the next tap', async (stage) => {
  const { page, person, open } = stage
  const { client } = person
  const [today, yesterday] = await page.evaluate(() =>
    [0, 1].map((days) => new Date(Date.now() - days * 86_400_000).toLocaleDateString('sv')),
  )
  const names = ['Ale', 'Bun', 'Cod', 'Dal', 'Egg']
  const weekday = new Date(`${yesterday}T12:00Z`).getUTCDay()
  const due = { amount_minor: 1000, currency: 'EUR', category: 'bills', every: 'week', weekday, starts_on: yesterday }
  await client.from('money_prefs').insert({ currency: 'EUR' })
  await client.from('money_recurring').insert(names.map((note) => ({ ...due, note })))
  await client.from('food_logs').insert(names.map((name) => ({ name, meal: 'breakfast', local_date: today })))
  const lent = { direction: 'lent', amount_minor: 1000, currency: 'EUR', local_date: today }
  for (const name of names.toReversed()) {
    await client.from('money_owe').insert({ ...lent, person: name })
    await client.from('skin_products').insert({ name, category: 'serum', to_try: true })
  }

  // A finger goes to where it has seen them.
  const named = (name: string) =>
    page.getByRole('button', { name, exact: true }).or(page.getByRole('checkbox', { name, exact: true }))
  const tapThree = async (path: string, control: (name: string) => string, gap = 400) => {
    await open(path)
    await settled(page)
    const three = names.slice(0, 3).map((name) => named(control(name)))
    // Clear of the note that tells of each.
    await three[1]?.evaluate((control) => control.scrollIntoView({ block: 'center' }))
    await settled(page)
    for (const place of await Promise.all(three.map((one) => one.boundingBox()))) {
      if (place) await page.mouse.click(place.x + place.width / 2, place.y + place.height / 2)
      await page.waitForTimeout(gap)
    }
  }
  // So long it takes to read each.
  await tapThree('/money', (name) => `Add it: ${name}`, 2300)
  const added = async () =>
    (await client.from('money_entries').select('note').order('note')).data?.map(({ note }) => note)
  deepEqual(await until(added, (notes) => notes?.length === 3), names.slice(0, 3))
  await tapThree('/skincare', (name) => `I got it: ${name}`)
  const got = async () =>
    (await client.from('skin_products').select('name').eq('to_try', false).order('name')).data?.map(({ name }) => name)
  deepEqual(await until(got, (products) => products?.length === 3), names.slice(0, 3))
  await tapThree('/food', (name) => `Remove ${name}`)
  const left = async () => (await client.from('food_logs').select('name').order('name')).data?.map(({ name }) => name)
  deepEqual(await until(left, (foods) => foods?.length === 2), names.slice(3))
  // Nobody has read yet whom the note's "Undo" brings back by now.
  await settled(page)
  await named(`Remove ${names[3]}`).click()
  const undo = await page.getByRole('button', { name: 'Undo' }).boundingBox()
  await page.waitForTimeout(600)
  await named(`Remove ${names[4]}`).click()
  await page.waitForTimeout(150)
  if (undo) await page.mouse.click(undo.x + undo.width / 2, undo.y + undo.height / 2)
  await page.waitForTimeout(600)
  deepEqual(await until(left, (foods) => foods?.length === 0), [])
  // The sums above them get shorter meanwhile.
  await tapThree('/money-owe', (name) => `Settled, ${name}`)
  const paidBack = async () =>
    (await client.from('money_owe').select('person').not('settled_on', 'is', null).order('person')).data?.map(
      ({ person }) => person,
    )
  deepEqual(await until(paidBack, (people) => people?.length === 3), names.slice(0, 3))
})

journey('Two taps on one spot do only what the first one was for', async (stage) => {
  const { person, open, press } = stage
  const { client } = person
  const three = ['Ale', 'Bun', 'Cod'].map((name) => ({ name }))

  await client.from('habits').insert(three.map((habit, sort_order) => ({ ...habit, sort_order })))
  await open('/habits')
  await pressTwice(stage, 'Archive Ale')
  const habits = async () => (await client.from('habits').select('id').is('archived_at', null)).data?.length
  equal(await until(habits, (left) => left !== 3), 2)

  const favourite = ({ name }: { name: string }) => ({ name, fav_key: `name:${name.toLowerCase()}|`, source: 'manual' })
  await client.from('food_favourites').insert(three.map(favourite))
  await open('/food')
  await press('Add food')
  await pressTwice(stage, /from favourites$/)
  const favourites = async () => (await client.from('food_favourites').select('fav_key')).data?.length
  equal(await until(favourites, (left) => left !== 3), 2)

  const circle = (await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()).data?.id
  const messages = three.map(({ name }) => ({ circle_id: circle, user_id: person.id, content: name }))
  const { data: said } = await client.from('circle_messages').insert(messages).select('id')
  for (const { id } of said ?? []) await client.rpc('set_circle_message_pin', { _message: id, _pinned: true })
  await open(`/chat/${circle}?kind=circle`)
  await press('All pinned messages')
  await pressTwice(stage, 'Unpin')
  const pins = async () => (await client.from('circle_messages').select('id').not('pinned_at', 'is', null)).data?.length
  equal(await until(pins, (left) => left !== 3), 2)
})

journey('Checking in for one goal of a circle moves no other one', async ({ page, person, open }) => {
  const { client, id: created_by } = person
  const { data: circle } = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  for (const title of ['Walk', 'Read', 'Rest']) {
    await client.from('circle_goals').insert({ circle_id: circle?.id, title, action: 'Daily', created_by })
  }
  await setTextSize(page, 1.3)
  await open(`/circle/${circle?.id}`)
  const goal = (name: string) => page.getByRole('checkbox', { name, exact: true })
  await goal('Walk').scrollIntoViewIfNeeded()
  const place = await goal('Read').boundingBox()
  await goal('Rest').click()
  await goal('Rest').and(page.locator('[aria-checked=true]')).waitFor()
  await settled(page)
  deepEqual(await goal('Read').boundingBox(), place)
})
