import { equal, ok } from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { allowNotices, until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

type Page = Parameters<Parameters<typeof journey>[1]>[0]['page']

/** As a build with the switch on tells it, or one without. */
const withFaith = (page: Page, faith = '1') =>
  page.addInitScript((own) => {
    let told: object = {}
    Object.defineProperty(window, 'WENDLOW', { get: () => told, set: (next) => (told = { ...next, faith: own }) })
  }, faith)

journey('Prayers are turned on, have the times of a city, and are marked for oneself alone', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await withFaith(page)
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

  await press(/^Asr$/)
  await press("Don't allow")
  await see(/^Notifications are off for Wendlow/)
  await press(/^Asr$/)

  // The line drops the first reminder, both times. The next one takes it along.
  await page.evaluate(allowNotices)
  await settled(page)
  let dropped = 0
  await page.route(/rest\/v1\/faith_settings/, (route) => {
    dropped += 1
    return dropped > 2 ? route.fallback() : route.abort()
  })
  await press(/^Fajr$/)
  await press(/^Isha$/)
  const reminders = async () => (await person.client.from('faith_settings').select('remind').single()).data?.remind
  await until(reminders, (remind) => remind?.join() === 'fajr,isha')
  await press("Keep a list of prayers I'd like to make up")
  await press('Open my list')
  await press('Add one')
  await press('Witr')
  await press('Add a date')
  // Held down it goes on, to a day that lies further away.
  await page.getByRole('button', { name: 'Day before' }).click({ delay: 1_800 })
  // The page's own button lies below the sheet.
  await page.getByRole('button', { name: 'Add one' }).last().click()
  await see('Made up')
  const { data: added } = await person.client.from('prayer_qaza').select('owed_on').single()
  const fiveDaysAgo = new Date(Date.now() - 5 * 86_400_000).toISOString().slice(0, 10)
  ok(added?.owed_on && added.owed_on < fiveDaysAgo, `it went back to ${added?.owed_on}`)
  // The bin lies beside "Made up".
  const madeUpAt = async () =>
    (await person.client.from('prayer_qaza').select('made_up_at').maybeSingle()).data?.made_up_at
  await press('Witr made up')
  const at = await until(madeUpAt, Boolean)
  await settled(page)
  await press('Delete Witr')
  await see('Nothing on your list.')
  await press('Undo')
  await see('Made up')
  equal(await madeUpAt(), at)

  await open('/')
  await press('Fajr')
  // Two presses at once: the second takes back the first.
  await press(/^Asr/)
  await press(/^Asr/)
  await settled(page)
  equal(await page.getByText("Didn't save. Try again").count(), 0)
  const marks = await person.client.from('prayer_log').select('prayer, state')
  equal(JSON.stringify(marks.data), '[{"prayer":"fajr","state":"prayed"}]')

  // All that couldn't be saved is tried again.
  await offline()
  await press(/^Maghrib/)
  await press(/^Isha/)
  await see("Didn't save. Try again")
  await online()
  await press("Didn't save. Try again")
  await atRest(page)
  const all = await person.client.from('prayer_log').select('prayer').order('prayer')
  equal(all.data?.map(({ prayer }) => prayer).join(), 'fajr,isha,maghrib')
})

journey('A day of Ramadan is marked, and its question answered for oneself', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await withFaith(page)
  const day = (ago: number) => new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10)
  await person.client.from('faith_settings').insert({ ramadan_on: true, hijri_on: true })
  await person.client.from('ramadan_years').insert({ hijri_year: 1448, first_fast_on: day(2) })
  await open('/')
  await see('Ramadan, day 3')
  await press('Fasted')
  await press('A question for tonight')
  await settled(page)
  // The evening's own page counts on from what is on its way.
  const release = await holdAnswer(stage, /rest\/v1\/ramadan_days/)
  await press('One page more')
  await press('One page more')
  await press(/^Write$/)
  await see('Only you can read this.')
  await press('One page more')
  await release()
  await write('What was quiet today?', 'The stairs at noon')
  await untilKept(page, 'The stairs at noon')
  // Meanwhile another phone answers.
  await person.client.from('ramadan_answers').insert({ written_on: day(0), question_id: 4, body: 'The street' })
  await open('/ramadan-night')
  await see('The street')
  await press('Keep mine')
  await press('Save')
  // It leads to the day once it is stored.
  await see('Wrote a Ramadan answer')
  await open(`/day?date=${day(0)}`)
  await see('3 Ramadan 1448')
  await see('Fasted, read 3 pages')
  await see('Wrote a Ramadan answer')
  await open('/your-ramadan')
  await see('The stairs at noon')

  // Corrected by a day, the month still has what was written on its first eve.
  await person.client.from('ramadan_answers').insert({ written_on: day(3), question_id: 1, body: 'A thin moon' })
  await person.client
    .from('ramadan_years')
    .update({ first_fast_on: day(1) })
    .eq('hijri_year', 1448)
  await open('/your-ramadan')
  await see('A thin moon')
})

journey("After a hard mood Today asks for no loss, as the evening's own page does", async (stage) => {
  const { page, person, open, see, press } = stage
  await withFaith(page)
  const today = new Date().toISOString().slice(0, 10)
  const firstFast = new Date(Date.now() - 21 * 86_400_000).toISOString().slice(0, 10)
  await person.client.from('faith_settings').insert({ ramadan_on: true })
  await person.client.from('ramadan_years').insert({ hijri_year: 1448, first_fast_on: firstFast })
  await person.client.from('mood_checkins').insert({ local_date: today, mood: 'down', source: 'today' })
  await open('/')
  await press('A question for tonight')
  await see('Which kind word did you hear or say today?')
})

journey('A Ramadan begins with the new moon, and ends on the morning of Eid', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await withFaith(page)
  await person.client.from('faith_settings').insert({ ramadan_on: true })
  const at = (time: string) => page.clock.setSystemTime(new Date(time))
  await at('2027-02-07T17:00')
  await open('/')
  await press('Yes, Ramadan begins tomorrow')
  await press('Taraweeh')
  await atRest(page)
  await at('2027-02-08T12:00')
  await open('/')
  await see('Ramadan, day 1')
  for (let pages = 0; pages < 3; pages += 1) await press('One page more')
  await press('Not today')
  await atRest(page)
  equal(await page.getByText("Didn't save. Try again").count(), 0)
  const days = await person.client
    .from('ramadan_days')
    .select('on_date, fasting, taraweeh, quran_pages')
    .order('on_date')
  equal(
    JSON.stringify(days.data?.map((day) => Object.values(day))),
    '[["2027-02-07",null,true,null],["2027-02-08","not_today",false,3]]',
  )
  await at('2027-03-08T18:00')
  await open('/')
  await press('Yes, Eid mubarak')
  await see('Your Ramadan so far')
  await at('2027-03-09T08:00')
  await open('/your-ramadan')
  await see("You didn't write this year, and that is fine.")
  await open('/')
  await press('One more, if you like')
  await press(/^Write$/)
  await write('How would you tell this month in one line?', 'Slow, and good')
  await press('Save')
  // It leads back once it is stored.
  await page.waitForURL(({ pathname }) => pathname === '/')
  // What the phone kept from before says nothing about it.
  await offline()
  await open('/your-ramadan')
  await see("Couldn't load this")
  equal(await page.getByText("You didn't write").count(), 0)
  await online()
  await open('/your-ramadan')
  await see('Eid al-Fitr')
  await see('Slow, and good')

  // Written on the last evening, before anybody knew that it was, it is this morning's answer, too.
  await person.client.from('ramadan_answers').update({ written_on: '2027-03-08' }).eq('written_on', '2027-03-09')
  await open('/your-ramadan')
  await see('Night 30')
  await open('/')
  await press('One more, if you like')
  await see('Slow, and good')
})

journey('What is pressed last counts, also for who has left meanwhile and come back', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await withFaith(page)
  await person.client.from('faith_settings').insert({ hijri_on: true, prayer_on: true, ramadan_on: true })
  await open('/settings')
  await press('Ramadan and prayer')
  const chosen = (label: string) => page.getByRole('button', { name: label, pressed: true }).waitFor()
  await chosen('Same')
  const save = await holdRequests(stage, /rest\/v1\/faith_settings/)
  await press('Plus 1 day')
  await press('Minus 1 day')
  await back(stage)
  await press('Ramadan and prayer')
  await chosen('Minus 1 day')
  await press('Same')
  save()
  await atRest(page)
  await chosen('Same')
  const { data } = await person.client.from('faith_settings').select('moon_shift').single()
  equal(data?.moon_shift, 0)

  const saveCity = await holdRequests(stage, /rest\/v1\/faith_settings/)
  await press('Choose my city')
  await write('Type a city', 'karachi')
  await press(/^Karachi/)
  await press('Change my city')
  await write('Type a city', 'lahore')
  await press(/^Lahore/)
  await see('Lahore')
  saveCity()
  await atRest(page)
  await see('Lahore')
  equal((await person.client.from('faith_settings').select('city_key').single()).data?.city_key, 'pk-lahore')

  // Today has the city that was chosen last, too, before it is stored and after.
  const prayers = async () => {
    await page.getByRole('checkbox', { name: 'Fajr' }).waitFor()
    return (await page.getByText(/^\d+:\d\d/).allInnerTexts()).join()
  }
  const saveLondon = await holdRequests(stage, /rest\/v1\/faith_settings/)
  await press('Change my city')
  await write('Type a city', 'london')
  await press(/^London/)
  await see('London')
  await press('Back')
  await page.waitForURL(({ pathname }) => pathname === '/settings')
  await press('Back')
  const inLondon = await prayers()
  saveLondon()
  await atRest(page)
  equal(await prayers(), inLondon)

  await open('/settings')
  await press('Ramadan and prayer')
  await press('Change my city')
  await press("My city isn't here")
  await write('Latitude', '51.5')
  await write('Longitude', '-0.13')
  await press(/^Save$/)
  await see('51.5, -0.13')
  await atRest(page)
  await press('Change my city')
  await press("My city isn't here")
  equal(await page.getByLabel('Latitude').inputValue(), '')
  await press('Not now')
  // What fails once its page was left says of which city it speaks.
  const cities = /rest\/v1\/faith_settings/
  await page.route(cities, (route) => route.fulfill({ status: 400, json: {} }))
  const refuse = await holdRequests(stage, cities)
  await write('Type a city', 'lahore')
  await press(/^Lahore/)
  await press('Back')
  refuse()
  await see(/^Lahore wasn't saved as your city/)
  await page.unroute(cities)
  await press('Ramadan and prayer')

  const times = (checked: boolean) =>
    page.getByRole('switch', { name: 'Also remind me at my Ramadan times', checked }).click()
  const saveTimes = await holdRequests(stage, /rest\/v1\/routine_away/)
  await times(false)
  await back(stage)
  await press('Ramadan and prayer')
  await times(true)
  saveTimes()
  await atRest(page)
  await page.getByRole('switch', { name: 'Also remind me at my Ramadan times', checked: false }).waitFor()
  // In the middle of a Ramadan they ended yesterday.
  const today = new Date().toISOString().slice(0, 10)
  equal((await person.client.from('routine_away').select('id').gte('ends_on', today)).data?.length, 0)
})

journey('A prayer stays marked while another day is looked at', async (stage) => {
  const { page, person, open, press } = stage
  await withFaith(page)
  await person.client.from('faith_settings').insert({ prayer_on: true })
  const date = new Date(Date.now() - 3 * 86_400_000).toISOString().slice(0, 10)
  await person.client.from('journal_entries').insert({ date, content: 'Snow' })
  await open('/day')
  const fajr = (checked: boolean) => page.getByRole('checkbox', { name: 'Fajr', checked }).waitFor()
  await fajr(false)
  const save = await holdRequests(stage, /rest\/v1\/prayer_log/)
  await press('Fajr')
  await press('The day before')
  await press('The day after')
  await fajr(true)
  await press('Fajr')
  save()
  await atRest(page)
  await fajr(false)
  equal((await person.client.from('prayer_log').select('prayer')).data?.length, 0)
})

journey('A build without faith asks the server for none of it', async ({ page, person, open, see }) => {
  await withFaith(page, '0')
  await person.client.from('faith_settings').insert({ prayer_on: true, ramadan_on: true, hijri_on: true })
  const asked: string[] = []
  page.on('request', (request) => {
    const words = `${request.url()} ${request.postData() ?? ''}`
    if (/faith_settings|ramadan_(years|days|answers)|prayer_(log|qaza)/.test(words)) asked.push(words)
  })
  for (const path of ['/', '/day', '/year', '/your-ramadan', '/ramadan-night', '/prayer-qaza', '/routines', '/faith']) {
    await open(path)
    await settled(page)
  }
  await see('Settings')
  equal(asked.join(), '')
})
