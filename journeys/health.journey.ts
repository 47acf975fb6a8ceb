import { healthEntries } from '../scripts/sample/phone-health.ts'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'
import { tapAt } from './tap-at.ts'

journey("A day's number and the goals are typed as people write them, also without a connection", async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await open('/health')
  await see('Health Connect is not on this phone, so tap any card to type a number in.')
  await press('Your goals')
  await write('Steps a day', '10,000')
  await press('Save goals')
  await press('Steps today')
  await write('8420', '8,420')
  await offline()
  await press('Save for today')
  await see('Not saved. Check your connection and try again.')
  await online()
  await press('Save for today')
  await see('8,420')
  await see('of 10,000')
  await see('1,580 to your goal.')
  await press('Weight')
  await write('72.5', '71')
  await press('Save for today')
  await press(/^Weight/)
  await write('72.5', '74')
  await person.client.from('health_metrics').update({ value: 73 }).eq('metric_type', 'weight_kg')
  await press('Save for today')
  await see('Another number was saved for this day meanwhile. Save again to put yours in its place.')
  await see('73 kg')
  await press('Save for today')
  await press(/^Weight/)
  const removed = await holdRequests(stage, /health_metrics/)
  await press('Remove my number')
  await page.getByRole('button', { name: 'Save for today', disabled: true }).waitFor()
  removed()
  await see('Tap to add it, only if you want to.')
  await open('/day')
  await see('8,420 steps')
  await open('/health/sleep')
  await press('Type last night')
  await page.getByLabel('Went to bed').pressSequentially('11:30 pm')
  await page.getByLabel('Got up').pressSequentially('７：３０')
  await press('Save last night')
  await see('8 h')

  // Left open over midnight.
  await open('/health')
  await see('8,420')
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Not counted yet. Tap to type it in.')
})

journey('Two taps are a night, and a night closed elsewhere is said so', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await open('/health/sleep')
  const nights = () => person.client.from('sleep_logs')
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  const button = (name: string) => page.getByRole('button', { name }).filter({ visible: true })
  await press('Type last night')
  await press('Save last night')
  await see('Type both times like 23:30 and 7:00.')
  await settled(page)
  await tapAt(button('Going to bed'), 10_000)
  await see(/In bed since/)
  // That was about another night.
  await page.getByText(/^Type both times/).waitFor({ state: 'hidden' })
  // The same spot once more, which was meant for the same.
  await tapAt(button("I'm up"), 10_700)
  await nights()
    .update({ bed_at: hoursAgo(7.5) })
    .is('wake_at', null)
  await open('/health/sleep')
  const up = await holdRequests(stage, /sleep_logs\?id=eq/)
  await press("I'm up")
  await press('Back')
  await press(/^Open Sleep log/)
  up()
  await see('How was it? Only if you want to say.')
  // What is said then is said of the night as it was typed.
  const clock = (hours: number) => new Date(hoursAgo(hours)).toTimeString().slice(0, 5)
  await press('Type last night')
  await write('Went to bed', clock(7.5))
  await write('Got up', clock(0))
  await press('Save last night')
  await see('Type last night')
  const release = await holdRequests(stage, /sleep_logs/)
  await press('Rough')
  await press('Good')
  release()
  await see('7 h 30 min')
  await see(/· Good$/)

  await nights().insert({ bed_at: hoursAgo(2) })
  await open('/health')
  await press(/^Open Sleep log/)
  await see('Tap when you get up and the night is kept.')
  await atRest(page)
  await nights()
    .update({ wake_at: hoursAgo(1) })
    .is('wake_at', null)
  await press("I'm up")
  await see('That night was already closed.')
  await see('Tap when you go to bed, and again when you get up.')
  // It was read there.
  await press('Back')
  await page.getByText('That night was already closed.').first().waitFor({ state: 'detached' })
})

journey('A session of quiet that is let go leaves the day, and a choice keeps one on the page', async (stage) => {
  const { page, person, open, see, press, loseAnswer } = stage
  const sessions = async () => (await person.client.from('activity_sessions').select('id')).data?.length
  const sit = async () => {
    await press('Begin')
    await see('Breathe in')
    await page.clock.fastForward(40_000)
  }
  await page.clock.install()
  await open('/health')
  await press(/^Open Breathe/)
  await sit()
  await loseAnswer(/activity_sessions/)
  await press(/^End$/)
  await press('Let it go')
  await until(sessions, (count) => count === 0)

  await sit()
  const letGo = await holdRequests(stage, /activity_sessions/)
  await press(/^End$/)
  await press('Back')
  await press('Sit quietly')
  letGo()
  await see(/^Kept on today's page/)
  await atRest(page)
  await see(/^Sit, and let the time pass/)
})

journey('A tap that is still being saved is at work on the hub and on the page of its tool', async (stage) => {
  const { page, person, open, see, press } = stage
  const atWork = (name: string | RegExp) =>
    page.getByRole('button', { name, disabled: true }).filter({ visible: true }).waitFor()
  await person.client.from('body_profile').upsert({ user_id: person.id, fasting_on: true })
  await open('/health')
  const slept = await holdRequests(stage, /sleep_logs$/)
  const fasted = await holdRequests(stage, /fasts$/)
  await press('Sleep log: Going to bed')
  await press('Fasting: Start')
  await press(/^Open Sleep log/)
  await atWork('Going to bed')
  await press('Back')
  await press(/^Open Fasting/)
  await atWork('Start fasting')
  fasted()
  await see(/^Since /)
  await press('Back')
  await atWork('Sleep log: Going to bed')
  slept()
  await see(/^In bed since/)
})

journey('A typed night stands for the tapped one until it is removed, and a nap for neither', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const day = new Date().toLocaleDateString('sv')
  const log = (local_date: string, from: string, to: string) =>
    person.client
      .from('sleep_logs')
      .insert({ local_date, bed_at: new Date(from).toISOString(), wake_at: new Date(to).toISOString() })
  await log(day, `${day}T00:05:07`, `${day}T10:35:07`)
  await log(day, `${day}T13:00:07`, `${day}T13:40:07`)
  await open('/health/sleep')
  await see('10 h 30 min')
  await press('Type last night')
  await write('Went to bed', '0:00')
  await write('Got up', '7:00')
  await press('Save last night')
  await see('7 h')
  await see('Nap · 13:00 to 13:40')
  await open('/day')
  await see('Slept 7 h')
  await see('00:00 to 07:00')
  await see('Napped 40 min')

  await open('/health/sleep')
  await press('Remove: Last night, 00:00 to 07:00')
  await see("It comes off your sleep log and that day's page. What you tapped counts again: 00:05 to 10:35.")
  await page.getByRole('button', { name: 'Remove', exact: true }).last().click()
  await see('10 h 30 min')
  await press('Remove: Last night, 13:00 to 13:40')
  await see('Remove this nap?')
})

journey('Some health records are shared, tick a habit, and their copies end for good', async (stage) => {
  const { page, person, keep, open, see, press } = stage
  const { data } = await person.client.from('habits').insert({ name: 'Walk' }).select('id').single()
  await person.client.from('habit_rules').insert({ habit_id: data?.id, metric: 'steps', threshold: 500 })
  await keep(healthEntries(Date.now(), []))
  await open('/health')
  await press("Connect your phone's health data")
  await press('Only steps and sleep')
  await see('Not shared from Health Connect: heart rate, resting heart rate, weight, workouts and distance. Change')
  await see('Your rule ticked a habit for you. Undo it on the habit if that is wrong.')

  const copies = async () => (await person.client.from('health_metrics').select('id')).data?.length ?? 0
  await until(copies, (count) => count >= 4)
  await press('Stop and delete the copies')
  await press(/^Stop and delete$/)
  await see('No copies. Health Connect numbers show here while you look, and are not kept by Wendlow.')
  await open('/health')
  await see('Keep copies again')
  if ((await copies()) > 0) throw new Error('Copies came back')

  // What was taken back on the habit isn't spoken of any longer.
  await person.client.from('habit_logs').delete().eq('habit_id', data?.id)
  await open('/')
  const note = 'Your rule ticked a habit for today. Undo it on the habit if that is wrong.'
  await see(note)
  await page.getByRole('checkbox', { name: 'Walk' }).click()
  await page.getByText(note).waitFor({ state: 'detached' })
})

journey('Whoever was refused by the phone twice is led to its settings', async (stage) => {
  const { page, person, keep, open, see, press } = stage
  await keep(healthEntries(Date.now(), []))
  await open('/health')
  for (const _time of [1, 2]) {
    await press("Connect your phone's health data")
    await press("Don't allow")
  }
  await press("Connect your phone's health data")
  await press('Everything')
  await see('Manage Health Connect')
  await see('Evening run')

  // Until the list has it from the log, it isn't offered a second time.
  const offered = () => page.getByRole('button', { name: 'Keep Evening run in your log' }).count()
  const before = await offered()
  const read = await holdRequests(stage, /journal_entries/)
  const sessions = async () => (await person.client.from('activity_sessions').select('id')).data?.length
  await press('Keep Evening run in your log')
  await until(sessions, (count) => count === 1)
  await page.waitForTimeout(500)
  await see('Keeping')
  read()
  await until(offered, (count) => count === before - 1)
})

journey('A glass of water is drunk and taken back, a fast begun and ended', async (stage) => {
  const { page, open, see, press, offline, online } = stage
  await open('/health')
  const poured = await holdRequests(stage, /water_logs\?select=id$/)
  await press('Water: A glass')
  await see('1 glass, 250 ml')
  await press('Open Water')
  await see("Today's glasses")
  await page.waitForTimeout(500)
  await see('1 glass, 250 ml')
  poured()
  await press('500 ml')
  await see('3 glasses, 750 ml')
  await offline()
  await press('A glass, 250 ml')
  await see('Not saved. Check your connection and try again.')
  await see('3 glasses, 750 ml')
  await online()
  const undone = await holdRequests(stage, /water_logs/)
  await press('Undo')
  await page.getByRole('button', { name: 'A glass, 250 ml', disabled: true }).waitFor()
  undone()
  await see('1 glass, 250 ml')

  await open('/health/fasting')
  await press('Turn fasting on')
  await press('16:8')
  await press('Start fasting')
  await see(/^Since /)
  await open('/health')
  await see('Fasting 0 min')
  await press('Fasting: End')
  await see('Start, as last time: 16 h')
})

journey('A number that was typed before midnight is saved for its day', async (stage) => {
  const { page, person, open, press, write } = stage
  const late = new Date()
  late.setHours(23, 59, 20, 0)
  await page.clock.install({ time: late })
  await open('/health')
  await press('Steps today')
  await write('8420', '8420')
  await page.clock.fastForward(60_000)
  await press('Save for yesterday')
  const steps = async () => (await person.client.from('health_metrics').select('date')).data ?? []
  const [saved] = await until(steps, ({ length }) => length > 0)
  if (saved?.date !== late.toLocaleDateString('sv')) throw new Error(`Saved for ${saved?.date}`)
})
