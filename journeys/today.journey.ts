import { deepEqual } from 'node:assert/strict'
import { built } from './built.ts'
import { hold } from './finger.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf } from './phone-store.ts'
import { followPlace } from './place.ts'
import { journey, movingJourney } from './stage.ts'

journey('A mood is one tap, and never lost or doubled', async ({ open, see, press, write, person, page, ...net }) => {
  const saved = async () => (await person.client.from('mood_checkins').select('mood, note, tags').order('at')).data
  await open('/')
  await press('I feel Calm')
  await see(/Checked in at .* · Calm/)
  // Words that were left half typed are there again after a new start.
  await press('Add more')
  await write('A note, if you like', 'By the river')
  await write('Your own word', 'Swifts')
  await press('Not now')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.reload()
  await press('Add more')
  await until(
    () => page.getByLabel('A note, if you like').inputValue(),
    (note) => note === 'By the river',
  )
  // A word that nobody has pressed "Add" for is meant all the same.
  deepEqual(await page.getByLabel('Your own word').inputValue(), 'Swifts')
  await press(/^Save$/)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await until(saved, (all) => all?.[0]?.tags.join() === 'Swifts')

  await press('Check in again')
  await net.offline()
  await press('I feel Tired')
  if (!built.offlineWrites) {
    await see('Not saved. Try again.')
    await net.online()
    await press(/^Save$/)
    await see(/Checked in at .* · Tired/)
    return
  }
  await see(/Checked in at .* · Tired/)
  await press('Add more')
  await press('Sleep')
  await write('A note, if you like', 'Up at four')
  await press(/^Save$/)
  await page.getByRole('button', { name: 'Save', exact: true }).waitFor({ state: 'detached' })
  await press('Check in again')
  await press('I feel Lazy')
  await press('Undo')
  await see(/Checked in at .* · Tired/)
  await see(/^Saved on this phone\. 1 change will sync/)
  await net.online()
  // The phone is taken out again.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText(/saved on this phone/i).waitFor({ state: 'detached' })
  deepEqual(await saved(), [
    { mood: 'calm', note: 'By the river', tags: ['Swifts'] },
    { mood: 'tired', note: 'Up at four', tags: ['Sleep'] },
  ])

  // Without a connection Today shows what the phone kept.
  await net.offline()
  await page.reload()
  await see(/Checked in at .* · Tired/)
  await see(/You're offline. This is what your phone saved/)
  await see('Add a daily habit')
})

journey(
  'On a dead line a mood is kept at once, also when the app is closed, and one taken back stays away',
  async (stage) => {
    const { page, person, open, see, press } = stage
    if (!built.offlineWrites) return
    await open('/')
    await see('How are you right now?')
    const path = /rest\/v1\/mood_checkins/
    await holdRequests(stage, path)
    await press('I feel Calm')
    await see(/Checked in at .* · Calm/)
    await press('Check in again')
    await press('I feel Lazy')
    await see(/Checked in at .* · Lazy/)
    await press('Undo')
    await see(/Checked in at .* · Calm/)
    await see('Add more')
    deepEqual(await page.getByText(/saved on this phone/i).count(), 0)
    await page.unroute(path)
    await page.reload()
    const moods = async () => (await person.client.from('mood_checkins').select('mood')).data
    await until(moods, (kept) => kept?.length === 1)
    await see(/Checked in at .* · Calm/)
    deepEqual(await moods(), [{ mood: 'calm' }])
  },
)

journey('Holding the Today tab opens the quick log', async ({ open, see, press, page }) => {
  await open('/')
  await hold(page.getByRole('tab', { name: 'Today' }), 'What do you want to note?')
  await page.getByRole('dialog').getByRole('button', { name: 'How are you right now?' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'I feel Happy' }).click()
  await press(/^Save$/)
  await see('Checked in')
  await see(/Checked in at .* · Happy/)

  // Deleted on the day's page it is gone from Today as well, also before that is read anew.
  await press(/^\w+day,? \d/)
  await see('How you felt')
  await hold(page.getByText('Happy').filter({ visible: true }), 'Delete this check in?')
  await page.route(/rest\/v1\/mood_checkins/, (route) => route.request().method() !== 'GET' && route.fallback())
  await press(/^Delete$/)
  await page.getByText('How you felt').waitFor({ state: 'detached' })
  await press('Back')
  await see('How are you right now?')
  await page.getByText(/^Checked in at/).waitFor({ state: 'detached' })
})

journey('On a slow line what is ticked one right after another on Today is all kept', async (stage) => {
  const { page, open, press, person } = stage
  for (const name of ['Crew', 'Readers']) {
    const { data } = await person.client.rpc('create_circle_v2', { circle_name: name }).single<{ id: string }>()
    await person.client.from('circle_habits').insert({ circle_id: data?.id, name: `Keep ${name}` })
  }
  await person.client.from('habits').insert([{ name: 'Walk' }, { name: 'Read' }])
  const tick = async (table: string, names: (string | RegExp)[]) => {
    await page.getByRole('checkbox', { name: names[0] }).waitFor()
    const arrive = await holdRequests(stage, new RegExp(`/rest/v1/${table}`))
    for (const name of names) await press(name)
    arrive()
    await until(
      async () => (await person.client.from(table).select('habit_id')).data?.length,
      (kept) => kept === names.length,
    )
  }
  await open('/')
  await tick('circle_habit_checkins', [/^Tick: Keep Crew/, /^Tick: Keep Readers/])
  await page.clock.install({ time: Date.now() + 86_400_000 })
  await open('/')
  await tick('habit_logs', ['Kept Walk yesterday', 'Kept Read yesterday'])
})

journey('A phone left open over night shows the new day', async ({ open, see, press, page }) => {
  const evening = new Date()
  evening.setHours(23, 50, 0, 0)
  await page.clock.install({ time: evening })
  await open('/')
  await see('Winding down,')
  await press('I feel Calm')
  await see(/Checked in at 11:5\d pm · Calm/)
  await page.clock.runFor(20 * 60_000)
  await see('Still up,')
  await see('Overwhelmed')
})

movingJourney('What was done is added in a tap, and taken back in another', async (stage) => {
  const { open, see, press, write, person, page } = stage
  const sessions = async () => (await person.client.from('activity_sessions').select('kind, intensity')).data
  await open('/')
  await press('Add to today')
  await press(/^Walk$/)
  await press('30 min')
  await see('Saved to today: walk, 30 min.')
  await press('Steady')
  await press('Type it')
  await write('Your workout', 'bench 3x8 60')
  await see('Bench Press: 3 × 8 at 60 kg')
  await write('What did you eat?', 'Soup')
  await press(/^Save$/)
  await see(/^Saved to \w+: Soup\.$/)
  await press(/^Undo$/)
  await see('Taken back.')
  deepEqual(await sessions(), [{ kind: 'walk', intensity: 3 }])
  deepEqual((await person.client.from('food_logs').select('name')).data, [])
  // On a dead line the sheet closes all the same, and a toast says what became of it.
  let fail = () => {}
  const answer = new Promise<void>((done) => {
    fail = done
  })
  await page.route(/rest\/v1\/food_logs/, (route) => answer.then(() => route.abort()))
  await write('What did you eat?', 'Bread')
  await press(/^Save$/)
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  fail()
  await see('Not added to today. Check your connection and try again.')
  await press('Add to today')
  await page.getByPlaceholder('What did you eat?').and(page.locator('[value="Bread"]')).waitFor()
})

journey('What is hidden stays hidden while moods are out of reach, and they come back with a pull', async (stage) => {
  const { open, see, page, person } = stage
  const { data } = await person.client.from('habits').insert({ name: 'Read' }).select('id').single()
  const date = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  await person.client.from('habit_logs').insert({ habit_id: data?.id, date })
  await person.client.from('food_logs').insert({ name: 'Soup', meal: 'lunch', local_date: date })
  await person.client.from('day_settings').insert({ user_id: person.id, hidden_kinds: ['habit'] })
  await page.route(/rest\/v1\/mood_checkins/, (route) => route.fulfill({ status: 500, json: { message: 'down' } }))
  await open('/')
  await see('See the whole day')
  if (await page.getByText('Kept Read').count()) throw new Error('What was hidden shows')

  await page.unroute(/rest\/v1\/mood_checkins/)
  await person.client.from('todos').insert({ title: 'Milk, from another phone', due_date: date })
  await page.getByRole('button', { name: 'Refresh' }).first().press('Enter')
  await see('How are you right now?')
  await see('Milk, from another phone')
})

journey('A good day gets one idea, and a heavy one somebody to talk to, until they are put away', async (stage) => {
  const { open, see, press, page } = stage
  const isGone = (text: string) => page.getByText(text).waitFor({ state: 'detached' })
  await open('/')
  await press('I feel Calm')
  await see(built.hardDays ? /^Someone made a difference lately/ : 'Write down what made it good')
  await press('Not today')
  await isGone('Something that might help')

  for (const _ of ['once', 'twice']) {
    await press('Check in again')
    await press('I feel Down')
    await see(/Checked in at .* · Down/)
  }
  // Help doesn't wait for a save, and stays for whoever reads it.
  await press('Add more')
  await press('Low')
  const answer = await holdAnswer(stage, /rest\/v1\/mood_checkins/)
  await press(/^Save$/)
  await page.getByRole('dialog').getByText('Need to talk to someone? Get help now').click()
  await see("You're not alone")
  await answer()
  await see("You're not alone")
  await press(/^Back$/)
  await isGone("What's it about?")
  await see('For a heavy day')
  await press('Talk to someone now')
  await see('People who will listen')
  await page.keyboard.press('Escape')
  await isGone('People who will listen')
  await press('Not now')
  await isGone('For a heavy day')
  await page.reload()
  await see(/Checked in at .* · Down/)
  await see('Add a daily habit')
  if (await page.getByText('For a heavy day').count()) throw new Error('What was put away is back')
})

journey('Whom to call stays for whoever reads it, though the day has become lighter', async (stage) => {
  const { page, person, open, see, press } = stage
  const down = { mood: 'down', local_date: new Date().toLocaleDateString('sv') }
  await person.client.from('mood_checkins').insert([down, down])
  await open('/')
  await press('Talk to someone now')
  await see('People who will listen')
  await person.client.from('mood_checkins').delete().eq('user_id', person.id)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('How are you right now?')
  await see('People who will listen')
  await page.keyboard.press('Escape')
  await page.getByText('For a heavy day').waitFor({ state: 'detached' })
})

/** A year ago today, or a month ago on 29 February: no other day comes back then. */
function recalledToday(): string {
  const today = new Date().toISOString().slice(0, 10)
  return today.endsWith('02-29') ? today.replace('02-29', '01-29') : `${Number(today.slice(0, 4)) - 1}${today.slice(4)}`
}

journey('Whenever Today is opened, the page keeps its place below what comes later', async (stage) => {
  const { page, person, open, see, keep } = stage
  const date = recalledToday()
  await person.client.from('journal_entries').insert({ date, content: '<p>The heron stood on the ice.</p>' })
  await open('/')
  await see('“The heron stood on the ice.”')
  const rooms = async () => (await storeOf(page)).find(([key]) => key.endsWith('today:rooms'))
  const [key = '', kept = ''] = (await until(rooms, (found) => found !== undefined)) ?? []

  // The phone was last used yesterday.
  const copy = JSON.parse(kept)
  copy.value.day = '2026-01-01'
  await keep({ [key]: JSON.stringify(copy), [`wendlow:copy:${person.id}:on-this-day`]: 'null' })
  const moved = await followPlace(page, 'Write today')
  for (const opening of ['first', 'second']) {
    await page.reload()
    await see('“The heron stood on the ice.”')
    const by = await moved()
    if (by > 60) throw new Error(`On the ${opening} opening of the day it moved by ${by} points`)
    // By then the phone has kept how high the cards are.
    await page.waitForTimeout(1500)
  }
})

journey('On a new phone with a slow line nothing pushes "Write today" away once it is there', async (stage) => {
  const date = recalledToday()
  // What the page itself shows comes first, and the cards above it later: soon enough for it to wait, or not.
  const lines = [
    { phone: stage, late: /^(?!.*(users|mood_checkins))/, lateMs: 900 },
    { phone: await stage.another('Mina'), late: /journal_media|health_metrics/, lateMs: 3500 },
  ]
  for (const { phone, late, lateMs } of lines) {
    const { page, person, open, see } = phone
    await person.client.from('journal_entries').insert({ date, content: '<p>The heron stood on the ice.</p>' })
    await page.route(/rest\/v1/, async (route) => {
      await new Promise((done) => setTimeout(done, late.test(route.request().url()) ? lateMs : 300))
      await route.fallback()
    })
    const moved = await followPlace(page, 'Write today')
    await open('/')
    await see('“The heron stood on the ice.”')
    await see('Not counting yet')
    await see('Write today')
    await page.waitForTimeout(500)
    const by = await moved()
    if (by > 15) throw new Error(`With cards after ${lateMs} ms it moved by ${by} points`)
  }
})

journey("A page that isn't saved yet stands on Today with the first cards, and pushes no mood away", async (stage) => {
  const { page, open, see, press, write } = stage
  // The phone knows by then how high the other cards are.
  await open('/')
  await see('Not counting yet')
  await page.waitForTimeout(1500)
  await open('/diary?date=2026-05-01')
  await see('Delete page')
  await write('Your page', 'Too tired to press anything')
  await press('Close')
  await see(/isn't saved yet/)
  const moved = await followPlace(page, 'I feel Calm')
  await open('/')
  await see(/isn't saved yet/)
  await see('Overwhelmed')
  await page.waitForTimeout(500)
  const by = await moved()
  if (by > 15) throw new Error(`The moods moved by ${by} points`)
})
