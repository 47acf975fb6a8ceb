import { settled } from '../scripts/tools/phone.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'
import { tapAt } from './tap-at.ts'

const MINUTE = 60_000
const DEGREE_M = 111_195

/** Goes in a straight line: each place is so many metres north of the first. */
async function walker({ context, see }: Stage) {
  await context.grantPermissions(['geolocation'])
  // Each report is a little more or less exact than the last, which tells when it has arrived.
  let accuracy = 8
  const place = (metres: number) => ({ latitude: 51.5 + metres / DEGREE_M, longitude: -0.12, accuracy })
  await context.setGeolocation(place(0))
  return async (...metres: number[]) => {
    for (const next of metres) {
      accuracy = accuracy === 8 ? 9 : 8
      await context.setGeolocation(place(next))
      await see(`good signal, ${accuracy}m accuracy`)
    }
  }
}

/** A second tap soon after the one that began the walk ends nothing. */
async function finish({ page, press }: Stage) {
  await page.waitForTimeout(1200)
  await press('Finish walk')
}

/** Turns the phone's screen off and on. */
const light = ({ page }: Stage, state: 'hidden' | 'visible') =>
  page.evaluate((now) => {
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: now })
    document.dispatchEvent(new Event('visibilitychange'))
  }, state)

/** Whoever closes the page in the middle of a walk is asked by the browser itself. */
const closeAnyway = ({ page }: Stage) => page.on('dialog', (dialog) => void dialog.accept().catch(() => {}))

journey('A walk over midnight with a tunnel in it is saved once, though it ended without a network', async (stage) => {
  const { page, person, open, see, press } = stage
  closeAnyway(stage)
  const habit_id = crypto.randomUUID()
  await person.client.from('habits').insert({ id: habit_id, name: 'Get out' })
  await person.client.from('habit_rules').insert({ habit_id, metric: 'distance_m', threshold: 250 })
  const late = new Date()
  late.setHours(0, -10, 0, 0)
  await page.clock.install({ time: late })
  const go = await walker(stage)

  await open('/walk')
  await press('Start walk')
  await see('good signal, 8m accuracy')
  await go(60, 120)
  await page.clock.setSystemTime(late.getTime() + 20 * MINUTE)
  // For a moment the phone thinks that it is far away.
  await go(5000, 180)
  // A tunnel: on its other side the walk goes on, and what lies between adds nothing.
  await go(1200, 1230, 1260, 1290)
  await see('Your route on the map, 8 points')
  await stage.offline()
  await finish(stage)
  await see(/^The walk is kept on this phone, and goes to your day/)

  await stage.online()
  await page.reload()
  // It goes by itself, and the next one can begin.
  await see('Start walk')
  const walks = await until(
    async () => (await person.client.from('activity_sessions').select('id, local_date, distance_m, route')).data ?? [],
    (rows) => rows.length > 0,
  )
  const [walk] = walks
  const today = new Date(late.getTime() + 20 * MINUTE).toLocaleDateString('en-CA')
  if (
    walks.length !== 1 ||
    Math.round(walk?.distance_m) !== 270 ||
    walk?.route.length !== 8 ||
    walk.local_date !== today
  )
    throw new Error(`Another walk was saved: ${JSON.stringify(walks)}`)

  await press('Your walks')
  await see('1 walk, 0.27 km')
  await press(/^Today/)
  await see('Only you can see this route.')
  await open(`/day?date=${today}`)
  await see(/^Walked 270 m/)
  await see('Kept Get out')

  const eve = await stage.another('Eve')
  await eve.open(`/walks/${walk.id}`)
  await eve.see('This walk is not here any more.')
  const { data: seen } = await eve.person.client.from('activity_sessions').select('id')
  if (seen?.length !== 0) throw new Error('A stranger sees the walk')
})

journey('A walk that the phone cut short waits to be saved, and gets a note before it is deleted', async (stage) => {
  const { page, person, open, see, press } = stage
  closeAnyway(stage)
  const go = await walker(stage)
  await open('/walks')
  await press('Start a walk')
  await settled(page)
  const button = (name: string) => page.getByRole('button', { name }).filter({ visible: true })
  await tapAt(button('Start walk'), 10_000)
  await see('good signal, 8m accuracy')
  await tapAt(button('Finish walk'), 10_700)
  await go(50)
  await press('Back')
  await see('Leaving stops the tracking.')
  await press('Keep walking')
  await page.clock.install()
  await light(stage, 'hidden')
  await page.clock.fastForward(MINUTE)
  await stage.context.setGeolocation({ latitude: 51.5 + 100 / DEGREE_M, longitude: -0.12, accuracy: 8 })
  // The walk itself goes on.
  await untilKept(page, '"distance_m":100')
  if (await page.getByText('0.10').count()) throw new Error('The walk is drawn though nobody looks')
  await light(stage, 'visible')
  await see('0.10')
  // Whoever looks for the walk in the list finds it.
  await open('/walks')
  await press('A walk waits to be saved')
  await see('This walk did not save yet. It is kept here. Tap Save walk to try again.')
  // The server stores it, but nobody hears of that.
  await stage.loseAnswer(/\/activity_sessions/)
  await press(/^Save walk$/)
  await see(/^The walk is kept on this phone, and goes to your day/)
  await press('Start walk')
  // The app is closed before the next one has reached the server: it goes by itself, wherever the app is opened again.
  await page.route(/\/activity_sessions/, () => {}, { times: 1 })
  await finish(stage)
  await untilKept(page, '"saving":true')
  await open('/activity')
  const stored = await until(
    async () => (await person.client.from('activity_sessions').select('distance_m').order('created_at')).data ?? [],
    (rows) => rows.length === 2,
  )
  if (stored.map(({ distance_m }) => Math.round(distance_m)).join() !== '100,0') throw new Error(JSON.stringify(stored))

  await open('/walks')
  await see('2 walks, 0.10 km')
  if (await page.getByText('A walk waits to be saved').count()) throw new Error('A stored walk can be discarded')
  await press(/0\.10 km · /)
  await stage.write('Note', 'Along the canal')
  await press('Save note')
  await see(/^Saved$/)
  await press('Back')
  await press(/Along the canal/)
  await press('Delete this walk')
  await press(/^Delete$/)
  await see('1 walk, 0.00 km')
})
