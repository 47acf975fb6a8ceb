import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

const today = ({ page }: Stage) => page.evaluate(() => new Date().toLocaleDateString('sv'))

journey(
  'A face, two words and a line in the evening: the line is still there, and another phone keeps its own',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const rows = () => person.client.from('skin_checkins')
    const stored = async () => (await rows().select('feel, tags, factors, note')).data ?? []
    const field = page.getByLabel('A line about it, if you like')

    await open('/skincare')
    await press('Good')
    await see('Saved. Skin felt good.')
    await press('Undo')
    await see('Taken back.')
    deepEqual(await stored(), [])

    await press('Not great')
    await press('Dry')
    await press('Stress')
    await until(stored, ([row]) => row?.factors.length === 1)
    await write('A line about it, if you like', 'Windy all day')
    await see('Keep it as it was')
    // Another phone writes meanwhile.
    await rows()
      .update({ tags: ['Dry', 'Red'], note: 'New scarf' })
      .eq('local_date', await today(stage))
    await untilKept(page, 'Windy all day')
    await page.reload()
    await see('Keep it as it was')
    deepEqual(await field.inputValue(), 'Windy all day')
    await press('Rough')
    await until(stored, ([row]) => row?.feel === 1)
    await loseAnswer(/rest\/v1\/skin_checkins/)
    await press(/^Save$/)
    await press('Done')
    await see('Rough · dry, red')
    deepEqual(await stored(), [
      { feel: 1, tags: ['Dry', 'Red'], factors: ['Stress'], note: 'New scarf\nWindy all day' },
    ])

    // A face that isn't saved says so also when the card is closed by then.
    let fail = () => {}
    const failing = new Promise<void>((done) => {
      fail = done
    })
    const path = /rest\/v1\/skin_checkins/
    await press("Edit today's check-in")
    await page.route(path, (route) => failing.then(() => route.abort()))
    await press('Great')
    await press('Done')
    fail()
    await see('Not saved. Try again.')
    await press("Edit today's check-in")
    await press('Great')
    await press(/^Back$/)
    await see('Skin check-in: Not saved. Try again.')
    await page.unroute(path)
    await open('/day')
    await see('Skin felt rough · dry, red')
  },
)

journey('Of the faces that are tapped before and after a look elsewhere the last one counts', async (stage) => {
  const { page, person, open, see, press } = stage
  const follow = (path: string) =>
    page.evaluate((to) => {
      history.pushState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
  await person.client.from('skin_checkins').insert({ local_date: await today(stage), feel: 3 })
  await open('/skincare')
  await press("Edit today's check-in")
  const release = await holdRequests(stage, /rest\/v1\/skin_checkins\?on_conflict/)
  await press('Rough')
  await press('Good')
  await follow('/library')
  await page.getByText('How does your skin feel today?').waitFor({ state: 'detached' })
  await follow('/skincare')
  await see('Good')
  await press("Edit today's check-in")
  await press(/^Great$/)
  release()
  const feel = async () => (await person.client.from('skin_checkins').select('feel').single()).data?.feel
  await until(feel, (now) => now === 5)
  await atRest(page)
  deepEqual(await feel(), 5)
})

journey(
  'A word whose answer got lost stands beside the next one, and the shelf tells which product has it',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const shelf = person.client.from('skin_products')
    await shelf.insert({ name: 'Night cream', ingredients: 'AQUA•GLYCERIN•PARFUM' })
    await shelf.insert({ name: 'Peel', to_try: true })
    await open('/skincare')
    await press('I got it: Peel')
    await see('Want to remember something for later? Keep it here until you get it.')
    await press('Your avoid list')
    await loseAnswer(/rest\/v1\/skin_avoid/)
    await write('Word', 'perfume')
    await press(/^Add$/)
    await see('Not added. Try again.')
    // Whoever looks again finds it there. Until then other words would take its place.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await page.getByRole('button', { name: 'Remove perfume' }).waitFor()
    await write('Word', 'alcohol')
    await press(/^Add$/)
    await page.getByRole('button', { name: 'Remove alcohol' }).waitFor()
    await see('Perfume: in Night cream')
    const words = async () => (await person.client.from('skin_avoid').select('word').order('word')).data
    deepEqual(await words(), [{ word: 'alcohol' }, { word: 'perfume' }])
    await write('Word', 'Alcohol')
    await press(/^Add$/)
    await see("That's already on your list.")
    await press('Back')
    await see('On your avoid list: perfume')
  },
)
